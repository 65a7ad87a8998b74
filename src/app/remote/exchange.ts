/** A question from a phone, or the answer given to one. */
export interface Entry {
  seq: number
  role: 'u' | 'a'
  text: string
  html: string
}

const KEPT = 60
const POLL_LIMIT = 20000

interface Poll {
  since: number
  send: (list: Entry[]) => void
  timer: NodeJS.Timeout
}

export type Exchange = ReturnType<typeof createExchange>

/** What phones and computer said, for every phone that listens. Numbers go on over restarts. */
export function createExchange() {
  let seq = 0
  let entries: Entry[] = []
  let polls: Poll[] = []

  const after = (since: number) => entries.filter((entry) => entry.seq > since)

  function finish(poll: Poll, list: Entry[]) {
    clearTimeout(poll.timer)
    polls = polls.filter((other) => other !== poll)
    poll.send(list)
  }

  return {
    push(entry: Omit<Entry, 'seq'>): Entry {
      const added = { seq: ++seq, ...entry }
      entries = [...entries, added].slice(-KEPT)
      for (const poll of polls) finish(poll, after(poll.since))
      return added
    },

    /** Sends what came after `since`, as soon as there is something. The answer abandons it. */
    wait(since: number, send: (list: Entry[]) => void): () => void {
      const known = after(since)
      if (known.length) {
        send(known)
        return () => {}
      }
      const timer = setTimeout(() => finish(poll, []), POLL_LIMIT)
      const poll: Poll = { since, send, timer }
      polls.push(poll)
      return () => {
        clearTimeout(timer)
        polls = polls.filter((other) => other !== poll)
      }
    },

    clear() {
      entries = []
      for (const poll of polls) finish(poll, [])
    },
  }
}

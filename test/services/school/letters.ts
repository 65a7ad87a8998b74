/*
 * Handles a user's notes and the feedback they send in. Both are filtered by the signed-in owner
 * before anything is read or marked, and the owner is dropped from the answer. Replies to feedback
 * are notes of the kind reply, so the feedback routes read and mark the same list as the mailbox.
 */
import { byId, Download, Refusal, type Routes, signedIn } from './route'
import { timeOf } from './values'
import { type Feedback, type Note, newId, type World } from './world'

const notesOf = ({ notes }: World, id: number) => notes.filter(({ owner }) => owner === id)
const unread = (notes: Note[]) => notes.filter(({ read }) => !read).length
const withoutOwner = <T extends { owner: number }>({ owner: _owner, ...record }: T) => record

const feedbackOf = ({ feedback }: World, id: number) => feedback.filter(({ owner }) => owner === id)

function levelOf(text: string): Pick<Feedback, 'level' | 'reason'> {
  // One of these words is enough for high: lost, will not open, or crashed. All other text is mid.
  if (/丢|打不开|崩/.test(text)) return { level: 'high', reason: '说到内容丢失或打不开' }
  return { level: 'mid', reason: '没有提到紧急的情况' }
}

/** The mailbox, and the reports of users with what came of them. */
export const letters: Routes = {
  'GET /notes': (call) => {
    const notes = notesOf(call.world, signedIn(call).id)
    return { items: notes.map(withoutOwner), unread: unread(notes) }
  },

  'POST /notes/read': (call) => {
    for (const note of notesOf(call.world, signedIn(call).id)) note.read = true
  },

  /** Each notice pops up once. */
  'GET /notes/popup': (call) => {
    const { popped } = call.world
    const notes = notesOf(call.world, signedIn(call).id)
    // popped is kept apart from read, so a note that has popped up still counts as unread in the
    // mailbox.
    const items = notes.filter(({ id, popup, read }) => popup && !read && !popped.has(id))
    for (const { id } of items) popped.add(id)
    return { items: items.map(withoutOwner) }
  },

  'POST /feedback/polish': (call) => {
    signedIn(call)
    // Runs of blanks and line breaks become one space. A full stop is added below unless the text
    // already ends in 。, ！ or ？.
    const text = String(call.body.text).trim().replace(/\s+/g, ' ')
    return {
      text: /[。！？]$/.test(text) ? text : `${text}。`,
      ai: false,
      note: '整理了空白和标点',
    }
  },

  'POST /feedback': (call) => {
    const { id: owner } = signedIn(call)
    const { text, images = [] } = call.body
    const answer = { reply: '', reply_at: '' }
    const about = { owner, text, images, status: 'open' as const, created_at: timeOf() }
    const item: Feedback = { id: newId(call.world), ...about, ...answer, ...levelOf(text) }
    call.world.feedback.unshift(item)
    return { id: item.id, level: item.level }
  },

  'GET /feedback/mine': (call) => {
    const { id } = signedIn(call)
    // The pictures are replaced by their number; the page fetches each one by its position.
    const items = feedbackOf(call.world, id).map(({ images, ...item }) => ({
      ...withoutOwner(item),
      imgs: images.length,
    }))
    const replies = notesOf(call.world, id).filter(({ kind }) => kind === 'reply')
    return { items, notes: replies.map(withoutOwner) }
  },

  'POST /feedback/read': (call) => {
    // Marks replies only. ||= keeps other notes that were read before as read, where a plain =
    // would reset them.
    for (const note of notesOf(call.world, signedIn(call).id)) note.read ||= note.kind === 'reply'
  },

  'GET /feedback/unread': (call) => {
    const { id } = signedIn(call)
    const replies = notesOf(call.world, id).filter(({ kind }) => kind === 'reply')
    const open = feedbackOf(call.world, id).filter(({ status }) => status === 'open').length
    return { notes: unread(replies), open }
  },

  'GET /feedback/:id/img/:id': (call) => {
    // The search covers the caller's own feedback, so the id of another user's report does not
    // lead to its pictures.
    const { images } = byId(feedbackOf(call.world, signedIn(call).id), call.ids[0])
    const image = images[call.ids[1]]
    if (!image) throw new Refusal(404, 'NOT_FOUND')
    return Download.fromAddress(image)
  },
}

/**
 * What a state of a project was made from: each opening that edited it has a mark, and the state has so many of
 * its edits. Times can't tell that: clocks are wrong, and people go on with one lesson at the same time.
 */
export type Lineage = Record<string, number>

/** A state of a project as files and records tell it. Those of older programs have no marks. */
export interface State {
  ts: number
  madeFrom?: Lineage
}

/** Stands for a state without marks: the time when it was taken. */
const markOfTime = (ts: number) => `t${ts}`

export const newMark = () => Math.random().toString(36).slice(2, 10)

/** How marks of coursewares begin. */
const ISSUE = 'issue '

/** For the state in a courseware: what is written there is told by it from what became of the lesson itself. */
export const newIssue = () => ISSUE + newMark()

/** Whether a state was made in a later courseware than this one. */
export const isOfLaterIssue = ({ madeFrom = {} }: State, { madeFrom: known = {} }: State) =>
  Object.keys(madeFrom).some((mark) => mark.startsWith(ISSUE) && !(mark in known))

const isMarked = ({ madeFrom = {} }: State) => Object.keys(madeFrom).length > 0

/** What is made from a state. One without marks is known by its time, and by those of its other copies. */
export const lineageOf = (state: State, copies: number[] = []): Lineage =>
  isMarked(state)
    ? state.madeFrom!
    : Object.fromEntries([state.ts, ...copies].map((ts) => [markOfTime(ts), 1]))

/** Whether one state is the other one or was made from it. */
export function goesOn(state: State, from: State): boolean {
  const { madeFrom = {} } = state
  // An older program may have gone on with it in between, which left only its time.
  if (markOfTime(from.ts) in madeFrom) return true
  if (!isMarked(state) || !isMarked(from)) return state.ts > 0 && state.ts === from.ts
  return Object.entries(from.madeFrom!).every(([mark, edits]) => madeFrom[mark] >= edits)
}

export const isSameState = (a: State, b: State) => goesOn(a, b) && goesOn(b, a)

/** Whether both go back to one beginning, whatever became of it. */
export const isKin = (a: State, b: State) =>
  goesOn(a, b) ||
  goesOn(b, a) ||
  Object.keys(a.madeFrom ?? {}).some((mark) => mark in (b.madeFrom ?? {}))

/**
 * Where the lesson of a record lives, seen from a file that names the same one: in this file, also when it was
 * moved, or in another one. `unclear` when nobody can look.
 */
export type Home = 'here' | 'elsewhere' | 'unclear'

/**
 * What happens when a file is opened whose lesson the library knows. `own`: it is another lesson. `ask`: the
 * library has gone on with it. `open`: it takes the record; what it wasn't made from stays beside it.
 */
export function meet(file: State, record: State, home: Home): 'own' | 'ask' | 'open' {
  if (home === 'elsewhere') return 'own'
  if (goesOn(file, record)) return 'open'
  if (goesOn(record, file)) return 'ask'
  // What older programs made from what is anybody's guess.
  const isGuess = !isMarked(file) || !isMarked(record)
  return isGuess && record.ts > file.ts ? 'ask' : 'open'
}

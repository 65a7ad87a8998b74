import { announce } from '../../core/joints/announce'
import { settleSingle } from '../../mapview/undo/history'
import { goesOn, type Lineage, lineageOf, newMark, type State } from '../records/lineage'
import { projFile } from './current'

/*
 * Which state of the project lies where; saving, opening and closing ask this list. No clock says which
 * state was made from which, `records/lineage.ts` does: a record of the library only gives way to what was
 * made from it, and else stays beside that.
 */

/**
 * Where copies of the workspace lie. The project lives in its file, or without one in the library; what a
 * pupil handed in lies with the class.
 */
export type Place = 'autosave' | 'library' | 'file' | 'class'

/** A copy as the autosave remembers it. */
export interface KeptCopy {
  /**
   * Which state of the project lies there, by its time in ms, as this workspace last read or wrote it.
   * Absent when an older program kept it: then whatever lies there counts as known. Nobody asks a class.
   */
  ts?: number
  /** It has every edit. */
  isWhole: boolean
}

export type KeptCopies = Partial<Record<Place, KeptCopy>>

interface Copy extends Pick<KeptCopy, 'ts'> {
  /** How many of the edits it has. */
  edits: number
}

/** Edits of the workspace, counted since the start. */
let edits = 0
/** How many there were when it was opened. */
let opened = 0
/** Stands for this opening in all that is made from it. */
let mark = newMark()
/** What the state that was opened is made from. */
let from: Lineage = {}

/**
 * What lies where. Whoever saves, opens or closes asks this list and nothing else. The empty workspace of
 * a start needs no copy.
 */
let copies: Partial<Record<Place, Copy>> = { autosave: { edits: 0 }, library: { edits: 0 } }

/** Ask when a copy of the workspace is taken, and hand the answer on when it was written. */
export function editCount(): number {
  settleSingle()
  return edits
}

export function countEdit() {
  edits++
  announce('saved')
}

/** Whether anybody has edited what was opened. */
export const isEdited = () => edits > opened

const editsIn = (place: Place) => copies[place]?.edits ?? -1

/** Whether a copy has all that was edited. */
export const isIn = (place: Place) => editsIn(place) >= edits

/** Where the project lives. */
const home = (): Place => (projFile ? 'file' : 'library')

/** Whether the project has every edit where it lives. */
export const isAtHome = () => isIn(home())

/** Whether the autosave has gone on from there. It follows the edits within seconds. */
export const isFollowed = () => editsIn('autosave') > editsIn(home())

/** Whether the workspace would be found again, in whatever place. */
export const isKept = () => isIn('file') || isIn('library') || isIn('autosave')

/** A state of the project was written. What was edited since it was taken is not in it. */
export function noteWritten(place: Place, ts: number | undefined, upTo: number) {
  copies[place] = { ts, edits: upTo }
  announce('saved')
}

/** All is again as it was with so many edits: copies that had these have all. */
export function noteReturn(since: number) {
  for (const copy of Object.values(copies)) if (copy.edits === since) copy.edits = edits
  announce('saved')
}

/** A write failed: nobody knows whether an older copy is still there. */
export function noteFailed(place: Place) {
  const copy = copies[place]
  if (copy) copies[place] = { ...copy, edits: -1 }
  announce('saved')
}

/** A copy is gone, or another place takes its part. */
export function forgetCopy(place: Place) {
  delete copies[place]
  announce('saved')
}

/** What a state that is taken now is made from. As long as nobody edits, it is the one that was opened. */
export function madeFrom(): Lineage {
  const isOpened = edits === opened && Object.keys(from).length > 0
  return isOpened ? from : { ...from, [mark]: edits - opened }
}

/** Whether the workspace was made from a state: it has read or written that one, or a later one. */
export const isMadeFrom = (state: State) =>
  states().includes(state.ts) || goesOn({ ts: 0, madeFrom: madeFrom() }, state)

/** Another workspace is open, in this state, if it isn't new, and of which there are these copies. */
export function noteOpened(kept: KeptCopies, state?: State) {
  opened = ++edits
  mark = newMark()
  const times = Object.values(kept).flatMap(({ ts }) => ts ?? [])
  from = state ? lineageOf(state, times) : {}
  copies = {}
  for (const [place, { ts, isWhole }] of Object.entries(kept)) {
    copies[place as Place] = { ts, edits: isWhole ? edits : -1 }
  }
  announce('opened')
  announce('saved')
}

/** The list as it is kept with a state that has so many edits. */
export function copiesOf(upTo: number): KeptCopies {
  const kept = (copy: Copy): KeptCopy => ({ ts: copy.ts, isWhole: copy.edits >= upTo })
  const places = (['library', 'file', 'class'] as const).filter((place) => copies[place])
  return Object.fromEntries(places.map((place) => [place, kept(copies[place]!)]))
}

const states = () =>
  [copies.file?.ts, copies.library?.ts].filter((ts): ts is number => ts !== undefined)

/** The state of the project that the workspace was opened or last saved as. */
export const lastState = (): number | undefined => states()[0]

/** Whether a state that lies there is one that this workspace has read or written. */
export function isKnown(place: 'library' | 'file', ts: number | undefined): boolean {
  return ts === undefined || copies[place]?.ts === undefined || states().includes(ts)
}

/**
 * The states that a write to the file may replace; nothing when any may go. What went to the library
 * can be in the file, too: a save that was cut off didn't get to note it.
 */
export const knownStates = () => (copies.file?.ts === undefined ? undefined : states())

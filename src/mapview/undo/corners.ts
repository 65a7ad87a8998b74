import { isPulling } from '../../core/input/held'
import { announce, on } from '../../core/joints/announce'
import type { Wrapper } from '../../core/joints/operation'
import type { Corners } from '../../core/state/records'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { requestView } from '../view/frame'
import { canRedo, canUndo, HIST, settleEdit } from './history'

declare module '../../core/joints/announce' {
  interface Facts {
    /** A corner of what is being drawn was set or taken back. */
    corners: []
  }
}

/**
 * Each answers the corners of one kind of drawing that isn't finished. Where that is seen, undo takes back
 * its last corner; on other pages it waits.
 */
export const cornerLists: (() => Corners | undefined)[] = []

const begun = () => cornerLists.flatMap((list) => list() ?? [])
const isHere = ({ page }: Corners) => !page || page === S.layers
const drawn = () => begun().find((corners) => isHere(corners) && corners.pts.length)

/**
 * What was done since the first corner was set, newest last: a corner of a drawing, or an edit beside it,
 * which the history has. And what of that was undone.
 */
let done: (Corners | 'edit')[] = []
let undone: (Corners | 'edit')[] = []

/** Forgets the corners of what was finished or given up, and with the last of them the edits. */
function tidy() {
  const now = begun()
  const isThere = (one: Corners | 'edit') => one === 'edit' || now.includes(one)
  ;[done, undone] = [done.filter(isThere), undone.filter(isThere)]
  if ([...done, ...undone].every((one) => one === 'edit')) done = undone = []
}

function show() {
  announce('corners')
  requestView()
}

export function setCorner<Corner>(corners: Corners<Corner>, corner: Corner) {
  settleEdit()
  corners.pts.push(corner)
  corners.undone.length = 0
  tidy()
  done.push(corners as Corners)
  undone = []
  show()
}

/** False when nothing is drawn there. */
export function takeBackCorner(corners: Corners | undefined): boolean {
  if (!corners?.pts.length) return false
  corners.undone.push(corners.pts.pop())
  const at = done.lastIndexOf(corners)
  if (at >= 0) done.splice(at, 1)
  undone.push(corners)
  show()
  return true
}

let isStepping = false

/** Takes a step of the history, and notes it if corners are to be undone or redone beside it. */
function step(below: () => boolean, from: typeof done, to: typeof done): boolean {
  isStepping = true
  try {
    const isDone = below()
    // What waits on another page stays where it is.
    if (isDone && from.at(-1) === 'edit') from.pop()
    if (isDone && begun().some(({ pts, undone }) => pts.length || undone.length)) {
      to.push('edit')
      // Only now the other step can be taken.
      announce('corners')
    }
    return isDone
  } finally {
    isStepping = false
  }
}

/** The wrappers by which undo and redo are for what is being drawn. What is drawn in one pull has no steps. */
export const cornersBefore: Wrapper<[], boolean> = (below) => () => {
  if (isPulling()) return false
  settleEdit()
  tidy()
  const last = done.at(-1) ?? drawn()
  if (last === 'edit' || (last && !isHere(last)) || !takeBackCorner(last)) {
    return step(below, done, undone)
  }
  toast('已撤销', 1200)
  return true
}

export const cornersAfter: Wrapper<[], boolean> = (below) => () => {
  if (isPulling()) return false
  settleEdit()
  tidy()
  const next = undone.at(-1)
  if (!next && drawn()) return false
  if (!next || next === 'edit' || !isHere(next)) return step(below, undone, done)
  next.pts.push(next.undone.pop())
  done.push(undone.pop()!)
  show()
  toast('已恢复', 1200)
  return true
}

export const canStepBack = () => !!drawn() || canUndo()

export function canStepForward(): boolean {
  const next = undone.at(-1)
  if (next && next !== 'edit' && isHere(next)) {
    return next.undone.length > 0 && begun().includes(next)
  }
  return (!!next || !drawn()) && canRedo()
}

export function startCorners() {
  let newest = HIST.u.at(-1)
  on('history', () => {
    const before = newest
    newest = HIST.u.at(-1)
    if (isStepping || newest === before) return
    tidy()
    // An edit that came to nothing has no step any more.
    if (before && !HIST.u.includes(before)) return void (done.at(-1) === 'edit' && done.pop())
    if (begun().some(({ pts }) => pts.length)) done.push('edit')
    undone = []
    for (const corners of begun()) corners.undone.length = 0
  })
}

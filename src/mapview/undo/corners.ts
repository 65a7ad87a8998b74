import { isPulling } from '../../core/input/held'
import { announce, on } from '../../core/joints/announce'
import type { OperationLayer } from '../../core/joints/operation'
import type { Corners } from '../../core/state/records'
import { toast } from '../../core/windows/messages'
import { requestView } from '../view/frame'
import { canRedo, canUndo } from './history'

declare module '../../core/joints/announce' {
  interface Facts {
    /** A corner of what is being drawn was set or taken back. */
    corners: []
  }
}

/**
 * Each answers the corners of one kind of drawing, if it is drawn on the page shown. Until it is finished,
 * undo takes back its last corner.
 */
export const cornerLists: (() => Corners | undefined)[] = []

const begun = () => cornerLists.flatMap((list) => list() ?? [])
const drawn = () => begun().find(({ pts }) => pts.length)

/** What redo goes on with: nothing else while something stands there. */
const undrawn = () => {
  const now = drawn()
  return now ? (now.undone.length ? now : undefined) : begun().find(({ undone }) => undone.length)
}

/** Edits that were undone after the last corner: redo brings them back before it. */
let editsSince = 0
let isStepping = false

function show() {
  announce('corners')
  requestView()
}

export function setCorner<Corner>({ pts, undone }: Corners<Corner>, corner: Corner) {
  pts.push(corner)
  undone.length = 0
  show()
}

/** False when nothing is being drawn. */
export function takeBackCorner(): boolean {
  const corners = drawn()
  if (!corners) return false
  corners.undone.push(corners.pts.pop())
  editsSince = 0
  show()
  return true
}

function setAgain(): boolean {
  const corners = editsSince ? undefined : undrawn()
  if (!corners) return false
  corners.pts.push(corners.undone.pop())
  show()
  return true
}

/** Takes a step of the history. */
function step(below: () => boolean, way: 1 | -1): boolean {
  isStepping = true
  try {
    const isDone = below()
    if (isDone) editsSince = Math.max(0, editsSince + way)
    return isDone
  } finally {
    isStepping = false
  }
}

/** The layers by which undo and redo are for what is being drawn. What is drawn in one pull has no steps. */
export const cornersBefore: OperationLayer<[], boolean> = (below) => () => {
  if (isPulling()) return false
  if (!takeBackCorner()) return step(below, 1)
  toast('已撤销', 1200)
  return true
}
export const cornersAfter: OperationLayer<[], boolean> = (below) => () => {
  if (isPulling()) return false
  if (!setAgain()) return !drawn() && step(below, -1)
  toast('已恢复', 1200)
  return true
}

export const canStepBack = () => !!drawn() || canUndo()
export const canStepForward = () => (!editsSince && !!undrawn()) || (!drawn() && canRedo())

export function startCorners() {
  // Another edit leaves nothing to bring back.
  on('history', () => {
    if (isStepping) return
    editsSince = 0
    for (const { undone } of begun()) undone.length = 0
  })
}

import type { KeyHandler } from '../core/input/input'
import { afterClick, followPress, holdPointer, holdsCtrl } from '../core/input/input'
import { on } from '../core/joints/announce'
import { $ } from '../core/markup/element'
import { toast } from '../core/windows/messages'
import { deckBefore, recordDeckEdit } from '../lesson/deck/deck-history'
import { redrawObjects } from '../lesson/page/draw-objects'
import { boxOf, type Corner, isShown, type ObjectBox, putBox } from '../lesson/page/object-box'
import { selectedObjects } from '../lesson/page/selection'
import { kindOf, type PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W, pageScale, screenToPage } from '../lesson/records/page-scale'
import { slideObjects } from '../lesson/records/state'
import type { MapSnapshot } from '../mapview/undo/undo-map'
import { plainAngle } from './fields/place'
import { heightOf } from './fields/room'
import { setGuides } from './marks'
import { blockOf, moveBox, resizeBox, type SnapLines, snapLines } from './moves'

type Place = Pick<PageObject, 'x' | 'y' | 'w' | 'h' | 'rot'>

/** What the pointer moves: all selected objects, or a corner of the leading one. */
interface Drag {
  corner?: Corner
  /** The press, in page pixels. */
  px: number
  py: number
  /** Where the objects lay at the press, in page fractions. */
  starts: Map<PageObject, Place>
  /** The box around all of them then, in page pixels. */
  block: ObjectBox
  /** The lines that what is moved snaps to. */
  lines: SnapLines
  keepsRatio: boolean
  /** What a press does that moves nothing. */
  tap?: () => void
  /** The state before the first change. A press that only selects has none. */
  before?: MapSnapshot
}

let drag: Drag | undefined

/** Whether a pointer holds an object, moved or not. */
export const isObjectHeld = () => !!drag

/** Whether an object is being moved or resized; heavy work waits until that is over. */
export function isObjectDragged(): boolean {
  return !!drag?.before
}

const placeOf = ({ x, y, w, h, rot }: PageObject): Place => ({ x, y, w, h, rot })

interface Hold {
  corner?: Corner
  tap?: () => void
}

/** Takes hold of the selected objects, or of a corner of this one, until the release. */
export function startDrag(event: PointerEvent, object: PageObject, { corner, tap }: Hold = {}) {
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const objects = corner ? [object] : selectedObjects().filter(({ locked }) => !locked)
  const starts = new Map(objects.map((moved) => [moved, placeOf(moved)]))
  const isFlat = kindOf(object)?.canBeFlat?.(object)
  const whole = blockOf([...starts.values()])
  const turn = object.rot ?? 0
  const block = corner ? (isFlat ? { ...whole, turn } : boxOf(object)) : whole
  const others = slideObjects().filter((other) => isShown(other) && !starts.has(other))
  const lines = snapLines(others.map((other) => blockOf([other])))
  const keepsRatio = !!kindOf(object)?.keepsRatio?.(object) || holdsCtrl(event)
  drag = { corner, tap, px, py, starts, block, lines, keepsRatio }
  holdPointer($('desk'), event)
  followPress(event, followPointer, ({ type }) => (type === 'pointerup' ? release() : dropDrag()))
}

/** Screen pixels that the pointer may stray before a press becomes a drag. */
const SLACK = 3
/** Screen pixels from which lines draw what is moved. */
const SNAP = 6

function moveObjects({ starts, block, lines }: Drag, dx: number, dy: number) {
  const reach = SNAP / pageScale()
  const { across, down } = moveBox(block, [dx, dy], starts.size > 1, lines, reach)
  for (const [object, { x, y }] of starts) {
    object.x = x + (across.at - block.x) / PAGE_W
    object.y = y + (down.at - block.y) / PAGE_H
  }
  setGuides(across.guide, down.guide)
}

function followPointer(event: PointerEvent) {
  if (!drag) return
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const [dx, dy] = [px - drag.px, py - drag.py]
  if (!drag.before && Math.hypot(dx, dy) * pageScale() < SLACK) return
  drag.before ??= deckBefore()
  const { corner, block, starts } = drag
  if (corner) {
    const [object] = starts.keys()
    const keepsRatio = drag.keepsRatio || holdsCtrl(event)
    const canBeFlat = kindOf(object)?.canBeFlat?.(object)
    const heightAt = (w: number) => heightOf({ ...object, w: w / PAGE_W })
    const box = resizeBox(block, corner, dx, dy, { keepsRatio, canBeFlat, heightAt })
    putBox(object, box)
    // A line that is pulled past its other end turns round.
    if (box.turn !== (object.rot ?? 0)) object.rot = plainAngle(box.turn)
  } else moveObjects(drag, dx, dy)
  redrawObjects()
}

/** A change in page fractions too small to be one. */
const NO_CHANGE = 0.0008

function isChanged([object, start]: [PageObject, Place]): boolean {
  const sides = ['x', 'y', 'w', 'h'] as const
  return sides.some((side) => Math.abs(object[side] - start[side]) > NO_CHANGE)
}

function endDrag() {
  if (!drag) return
  const { starts, before } = drag
  forgetDrag()
  if (before && [...starts].some(isChanged) && recordDeckEdit(before) && starts.size > 1) {
    toast('整组已移动（Ctrl+Z 可撤销）', 1800)
  }
  redrawObjects()
}

function release() {
  const { tap, before } = drag ?? {}
  endDrag()
  if (tap && !before) afterClick(tap)
}

/** Puts the objects back to where they were taken. */
function dropDrag() {
  for (const [object, start] of drag?.starts ?? []) {
    Object.assign(object, start)
    // Absent and undefined are two things to whoever compares or copies it.
    if (start.rot === undefined) delete object.rot
  }
  endDrag()
}

function forgetDrag() {
  drag = undefined
  setGuides()
}

/** While objects are dragged, Escape puts them back and no other key does anything. */
export const dragKeys: KeyHandler = {
  inFields: true,
  key(event) {
    if (!isObjectDragged()) return false
    if (event.key === 'Escape') dropDrag()
    return true
  },
}

export function startObjectDrag() {
  // The objects of another page, or those that an undo brought back, are others.
  for (const fact of ['page', 'mode'] as const) on(fact, forgetDrag)
}

import { holdsCtrl, type KeyLayer } from '../core/input'
import { clamp } from '../core/numbers'
import { continueRun } from '../lesson/deck-history'
import { duplicateObjects, removeObjects } from '../lesson/deco-edit'
import { decoRedraw } from '../lesson/deco-layer'
import type { PageObject } from '../lesson/objects'
import { PAGE_H, PAGE_W } from '../lesson/page-scale'
import { selectedObjects } from '../lesson/selection'
import { LESSON } from '../lesson/state'

const ARROWS: Record<string, [across: number, down: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** A nudge never takes the whole object off the page, nor moves one that already hangs over it. */
function nudged(from: number, way: number): number {
  return clamp(from + way, Math.min(0, from), Math.max(0.99, from))
}

/** Moves objects by page pixels. A row of nudges is one undo step. */
function nudge(objects: readonly PageObject[], [across, down]: [number, number], step: number) {
  continueRun()
  for (const object of objects) {
    object.x = nudged(object.x, (across * step) / PAGE_W)
    object.y = nudged(object.y, (down * step) / PAGE_H)
  }
  decoRedraw()
}

/** The keys of the selected objects while preparing. */
export const decoKeys: KeyLayer = {
  key(event) {
    const { key, shiftKey, altKey } = event
    const objects = LESSON.mode === 'prep' ? selectedObjects() : []
    if (!objects.length || altKey) return false
    const isCommand = holdsCtrl(event)
    if (isCommand && key.toLowerCase() === 'd') duplicateObjects(objects)
    else if (isCommand) return false
    else if (ARROWS[key]) nudge(objects, ARROWS[key], shiftKey ? 10 : 1)
    else if (key === 'Delete' || key === 'Backspace') removeObjects(objects)
    else return false
    return true
  },
}

import { clamp } from '../core/basics/numbers'
import type { CopyHandler, PasteHandler } from '../core/input/incoming'
import { take } from '../core/input/input'
import type { Wrapper } from '../core/joints/operation'
import type { Layer } from '../core/state/state'
import { tip, toast } from '../core/windows/messages'
import { layersOf } from '../lesson/deck/deck-history'
import { followPages } from '../lesson/deck/page-links'
import {
  addObjects,
  copyObjects,
  inPageOrder,
  moveBeside,
  refusesPages,
} from '../lesson/page/edit-objects'
import { lessonSel, selectedObjects } from '../lesson/page/selection'
import { nameOf, type PageObject } from '../lesson/records/objects'
import { allObjects, LESSON, type Page } from '../lesson/records/state'

/** The copied objects, as they were then. They serve all pages until the next copy. */
let copied: PageObject[] = []

/** The deck that their links are numbered by. */
let pages: readonly Page[] = []

export const hasCopied = () => copied.length > 0

/** The wrapper by which copied pages inside a page keep their terrain. */
export const withCopied: Wrapper<[], Layer[]> = (below) => () => [
  ...below(),
  ...layersOf([{ deco: copied }]),
]

function keepCopy() {
  copied = copyObjects(inPageOrder(selectedObjects()))
  // Only links need it, and it holds the terrain of all pages.
  pages = allObjects(copied).some(({ link }) => link) ? [...LESSON.slides] : []
  const name = copied.length > 1 ? `${copied.length} 个对象` : nameOf(copied[0])
  toast(`已复制「${name}」—— 到其他页右键粘贴，或 Ctrl+V`, 2600)
}

/** What stands for the copied objects on the system's clipboard: the id of the first. */
const MARK = 'application/x-tolvane-object'

/**
 * Copies the selected objects. That also replaces what lies on the system's clipboard, so that a
 * paste finds there only what was copied later.
 */
export const objectCopy: CopyHandler = (data) => {
  const isTaken = LESSON.mode === 'prep' && !!lessonSel()
  if (isTaken) {
    keepCopy()
    data.setData(MARK, copied[0].id)
  }
  return isTaken
}

/** Copies the selected objects, as Ctrl+C does. */
export function copySelected() {
  // Cells that are marked in them come first with Ctrl+C, but not here.
  const copy = (event: ClipboardEvent) =>
    take(event, !!event.clipboardData && objectCopy(event.clipboardData))
  window.addEventListener('copy', copy, { capture: true, once: true })
  if (!document.execCommand('copy')) keepCopy()
  window.removeEventListener('copy', copy, true)
}

/** Moves copies so that they lie around a place in page fractions. */
function putAround(copies: PageObject[], place: { x: number; y: number }) {
  for (const [side, size] of [
    ['x', 'w'],
    ['y', 'h'],
  ] as const) {
    const from = Math.min(...copies.map((copy) => copy[side]))
    const to = Math.max(...copies.map((copy) => copy[side] + copy[size]))
    const way = clamp(place[side] - (to - from) / 2, 0, 0.9) - from
    for (const copy of copies) copy[side] += way
  }
}

/**
 * Adds the copied objects to the page being edited: around a place in page fractions, else beside
 * where they were copied.
 */
export function pasteCopied(at?: { x: number; y: number }) {
  if (!hasCopied() || refusesPages(copied)) return
  const copies = copyObjects(copied)
  followPages(allObjects(copies), pages)
  if (at) putAround(copies, at)
  else moveBeside(copies, 0.03, 0.9)
  addObjects(copies)
  toast('已粘贴', 1600)
}

/** Comes after those who take tables and pictures, and leaves alone what was copied later elsewhere. */
export const objectPaste: PasteHandler = (data) => {
  if (LESSON.mode !== 'prep' || !hasCopied()) return false
  const isNewest = !data.types.length || data.getData(MARK) === copied[0].id
  if (isNewest) pasteCopied()
  else tip('剪贴板里是别的内容。要再贴一次刚才复制的对象，请右键点「粘贴」', 3600)
  return isNewest
}

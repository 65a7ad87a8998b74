import { announce, on } from '../core/announce'
import { type Layer, S } from '../core/state'
import { LESSON } from '../lesson/state'
import { HIST } from '../mapview/history'
import { isKeptControl } from './controls'
import { innerPages } from './lesson-record'

/** Edits of the workspace, counted since the start. */
let changes = 0

/** Where a copy of the workspace can be: in the autosave, and in the project's record or file. */
export type Copy = 'autosave' | 'project'

/** How many of the edits each copy has. */
const written: Record<Copy, number> = { autosave: 0, project: 0 }

/** Whether a copy has all that was edited. */
export function isIn(copy: Copy): boolean {
  return written[copy] >= changes
}

/** Ask when a copy of the workspace is taken, and hand the answer to `markWritten`. */
export function changeCount(): number {
  return changes
}

/** A copy was written. What was edited since it was taken is not in it. */
export function markWritten(copy: Copy, upTo: number) {
  written[copy] = Math.max(written[copy], upTo)
  announce('saved')
}

/** The project has no record or file any more. */
export function markUnkept() {
  written.project = -1
}

/** Another workspace is open, which only these copies have. */
export function markOnly(...copies: Copy[]) {
  changes++
  for (const copy of ['autosave', 'project'] as const) {
    written[copy] = copies.includes(copy) ? changes : -1
  }
  announce('saved')
}

function count() {
  changes++
  announce('saved')
}

export function startChanges() {
  on('history', () => {
    if (HIST.u.length || HIST.r.length) count()
  })
  on('terrain', count)
  window.addEventListener('change', ({ target }) => {
    if (isKeptControl((target as Element).id)) count()
  })
}

function hasContent({ dem, isFeat, annotations, symbols, elevMarks, routes = [] }: Layer): boolean {
  return !!dem || !!isFeat || [annotations, symbols, elevMarks, routes].some(({ length }) => length)
}

/** Whether the workspace has anything that somebody made or loaded, on any page. */
function projHasContent(): boolean {
  const pages = LESSON.slides.flatMap((page) => [page, ...innerPages(page.deco)])
  const layers = [...S.layers, ...pages.flatMap(({ env }) => env?.layers ?? [])]
  return layers.some(hasContent) || pages.some(({ deco }) => deco.length)
}

/** Whether there is anything to lose: several pages show several places, also without objects. */
export function hasWork(): boolean {
  return LESSON.slides.length > 1 || projHasContent()
}

/** Whether closing the program now would lose work. */
export function hasUnsavedWork(): boolean {
  return !isIn('project') && !isIn('autosave') && hasWork()
}

/** Whether the next start should find the workspace again: a chosen blank page is enough. */
export function isWorthKeeping(): boolean {
  return hasWork() || LESSON.slides.some(({ bg, type }) => bg === 'blank' || type === 'model')
}

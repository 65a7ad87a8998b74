import { type Layer, S } from '../core/state'
import { LESSON } from '../lesson/state'
import { isIn } from './changes'
import { innerPages } from './lesson-record'

function hasContent({ dem, isFeat, annotations, symbols, elevMarks, routes = [] }: Layer): boolean {
  return !!dem || !!isFeat || [annotations, symbols, elevMarks, routes].some(({ length }) => length)
}

/** Whether the workspace has anything that somebody made or loaded, on any page. */
export function projHasContent(): boolean {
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

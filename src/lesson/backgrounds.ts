import { activePage, LESSON, type PageState } from './state'

/** Whether a page shows its map or is a blank sheet. */
export function slideBgOf(page?: PageState): 'blank' | 'map' {
  return page?.bg === 'blank' ? 'blank' : 'map'
}

/** Shows or hides the map, as the page being edited has it. */
export function applySlideBg() {
  const isBlank = !!LESSON.mode && !LESSON.mapEntry && slideBgOf(activePage()) === 'blank'
  document.body.classList.toggle('page-blank', isBlank)
}

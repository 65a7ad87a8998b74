import { S } from '../../core/state/state'
import { showPageView } from './page-state'

/** Commands that have nothing to do with the page, besides those of views and projects. */
const BESIDE_PAGE = [
  ...['fullScreen', 'home', 'about', 'site', 'world', 'exportPNG'],
  ...['tTimer', 'tPicker', 'tAi', 'remote'],
]

/** The layer by which a command that works on the map or the page brings them back from the atlas. */
export const pageFirst = (below: (act: string) => void) => (act: string) => {
  const isBeside = BESIDE_PAGE.includes(act) || /^(view|proj)/.test(act)
  if (S.shown === 'atlas' && !isBeside) showPageView()
  below(act)
}

/** The layer by which the atlas gives way to what it hides. */
export const revealPage = (below: (element: Element) => void) => (element: Element) => {
  if (S.shown === 'atlas' && element.closest('#main')) showPageView()
  below(element)
}

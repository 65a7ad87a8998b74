import { findCommand } from '../../core/joints/commands'
import { S, type ViewName } from '../../core/state/state'
import { showPageView } from './page-state'

/** The ways to see a page, by the commands that choose them. */
const PAGE_VIEWS: Record<string, ViewName> = { view2d: '2d', view3d: '3d', viewMap: 'map' }

/** The wrapper by which a command that works on the map or the page brings them back from the atlas. */
export const pageFirst = (below: (act: string) => void) => (act: string) => {
  if (S.shown === 'atlas' && !findCommand(act)?.keepsAtlas) {
    showPageView()
    // It is seen as it was left, with its section or camera.
    if (PAGE_VIEWS[act] === S.shown) return
  }
  below(act)
}

/** The wrapper by which the atlas gives way to what it hides. */
export const revealPage = (below: (element: Element) => void) => (element: Element) => {
  if (S.shown === 'atlas' && element.closest('#main')) showPageView()
  below(element)
}

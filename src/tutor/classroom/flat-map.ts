import { redraw } from '../../core/joints/redraw'
import type { ViewPlace } from '../../core/state/records'
import { S } from '../../core/state/state'
import { setView, switchView } from '../../mapview/hand/tools'
import { snapView, viewOf } from '../../mapview/view/ground'

/** The tools that have a 3D page flat, and where its map was before. */
let lent: { tools: Set<string>; place: ViewPlace } | undefined

/**
 * Shows the map of a 3D page for a tool that needs it flat. The page is seen as before when the tool gives it
 * back, or when it is turned to again.
 */
export function borrowFlatMap(tool: string) {
  if (S.view3d) {
    lent = { tools: new Set(), place: snapView(S.view) }
    setView('flat')
  }
  if (S.shown === 'flat') lent?.tools.add(tool)
}

/** The tool has ended. The last one gives the page back. */
export function returnFlatMap(tool: string) {
  if (!lent?.tools.delete(tool) || lent.tools.size || S.shown !== 'flat') return
  switchView('3d')
  S.view = viewOf(lent.place)
  redraw()
}

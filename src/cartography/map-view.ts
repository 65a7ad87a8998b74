import { on } from '../core/joints/announce'
import { openDataWindow } from '../core/joints/data-window'
import { redraw } from '../core/joints/redraw'
import { isInClass } from '../core/state/mode'
import type { ViewPlace } from '../core/state/records'
import { type Layer, S, type ViewName } from '../core/state/state'
import { dropTip, tip } from '../core/windows/messages'
import { fitMapFrame } from '../mapview/hand/fits'
import { setView } from '../mapview/hand/tools'
import { snapView, viewOf } from '../mapview/view/ground'

/** What the user saw of these layers before the cartography view fitted them into its frame. */
let before: { layers: Layer[]; view: ViewPlace } | undefined

function fitPage() {
  before = { layers: S.layers, view: snapView(S.view) }
  fitMapFrame({ silent: true })
}

/** Brings back what the user saw. Terrain that has come since is shown whole. */
function leaveFrame() {
  const seen = before
  before = undefined
  if (seen?.layers !== S.layers) return
  const isSame = seen.view.cells?.grid === snapView(S.view).cells?.grid
  if (isSame) S.view = viewOf(seen.view)
  else fitMapFrame({ silent: true })
  redraw()
}

/** The layer by which the cartography view shows the map whole, and gives the page its own place back. */
export const fitIntoFrame = (below: (view: ViewName) => void) => (view: ViewName) => {
  const isComing = view === 'map' && !S.mapMode
  // The hint speaks of this view.
  if (S.mapMode && view !== 'map') dropTip()
  below(view)
  if (view === '2d' || view === '3d') leaveFrame()
  if (!isComing) return
  if (!before) {
    fitPage()
    redraw()
  }
  if (isInClass()) return
  openDataWindow('map')
  tip('制图模式：图幅已自动贴合画幅；双击图名就能改字，导出即为所见', 4600)
}

/** Opens the settings of the finished map, which belong to its view. */
export function openMapPanel() {
  if (S.mapMode) openDataWindow('map')
  else setView('map')
}

export function startMapView() {
  // Another page, or another project.
  on('layers', () => {
    if (!S.mapMode || before?.layers === S.layers) return
    fitPage()
    redraw()
  })
}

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

/** What the user saw of each page, by its layers, before its map was fitted into the frame. */
const before = new WeakMap<Layer[], ViewPlace>()

function fitPage() {
  before.set(S.layers, snapView(S.view))
  fitMapFrame()
}

/** Brings back what the user saw. Terrain that has come since is shown whole. */
function leaveFrame() {
  const seen = before.get(S.layers)
  if (!seen) return
  const isSame = seen.cells?.grid === snapView(S.view).cells?.grid
  if (isSame) S.view = viewOf(seen)
  else fitMapFrame({ silent: true })
  redraw()
}

/**
 * The wrapper by which whoever asks for the finished map sees it whole, and gets the place from before back
 * with the plain map. Pages that are turned to are seen as they were left.
 */
export const fitIntoFrame = (below: (view: ViewName) => void) => (view: ViewName) => {
  const wasShown = S.mapMode
  below(view)
  if (wasShown && (view === '2d' || view === '3d')) leaveFrame()
  if (wasShown || view !== 'map') return
  fitPage()
  if (isInClass()) return
  openDataWindow('map')
  if (S.mapHidden) return
  tip('制图模式：图幅已自动贴合画幅；双击图名就能改字，导出即为所见', 4600)
  isTold = true
}

/** Whether that hint may still be there. */
let isTold = false

/** Opens the settings of the finished map, which belong to its view. */
export function openMapPanel() {
  if (S.mapMode) openDataWindow('map')
  else setView('map')
}

export function startMapView() {
  on('view', () => {
    if (isTold && !S.mapMode) dropTip()
    isTold &&= S.mapMode
  })
}

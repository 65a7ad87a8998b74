import './app/app.css'
import './mapview/stage.css'
import { startBusy } from './core/busy'
import { closeTopmost } from './core/escape'
import { startFailures } from './core/failures'
import { keyLayers, pointerLayers, startInput } from './core/input'
import { syncLayerDom } from './core/layers'
import { redraw } from './core/redraw'
import { S } from './core/state'
import { renderBasemap } from './mapview/basemap'
import { renderLabels } from './mapview/contour-labels'
import { drawContours } from './mapview/contour-lines'
import { draw2d, draw3d, framePainters, startFrames } from './mapview/frame'
import { placeDemRasters } from './mapview/rasters'
import { renderScreenLayer } from './mapview/screen-layer'

/** What starts, in this order. Each module starts in its own guard. */
const modules: [name: string, start: () => void][] = [
  ['failures', startFailures],
  ['busy overlay', startBusy],
  ['layers', syncLayerDom],
  ['input', startInput],
  ['map frames', startFrames],
]

redraw.extend(() => () => (S.view3d ? draw3d() : draw2d()))

/** What draws an exact frame of the map, in this order. */
framePainters.push(
  { name: 'terrain rasters', paint: placeDemRasters },
  { name: 'basemap', paint: renderBasemap },
  { name: 'contour lines', paint: drawContours, rests: true },
  { name: 'screen layer', paint: renderScreenLayer },
  { name: 'elevation labels', paint: renderLabels, rests: true },
)

/** Who hears a press on the stage first. */
pointerLayers.push()

/** Who hears a key first. */
keyLayers.push({
  name: 'escape',
  inFields: true,
  key: (event) => event.key === 'Escape' && closeTopmost(),
})

export function start() {
  for (const [name, startModule] of modules) {
    try {
      startModule()
    } catch (error) {
      console.error(`"${name}" did not start`, error)
    }
  }
}

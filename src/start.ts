import './app/app.css'
import './mapview/stage.css'
import { startBusy } from './core/busy'
import { closeTopmost } from './core/escape'
import { startFailures } from './core/failures'
import { keyLayers, pointerLayers, startInput } from './core/input'
import { syncLayerDom } from './core/layers'

/** What starts, in this order. Each module starts in its own guard. */
const modules: [name: string, start: () => void][] = [
  ['failures', startFailures],
  ['busy overlay', startBusy],
  ['layers', syncLayerDom],
  ['input', startInput],
]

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

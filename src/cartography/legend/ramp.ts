import { middleHeights } from '../../core/contours'
import { $, setText } from '../../core/element'
import { layerValues } from '../../core/layer-ui'
import { inMetres } from '../../core/numbers'
import { knownScheme, SCHEMES } from '../../core/schemes'
import { viewLayer } from '../../mapview/view'

/** The colours of the heights on the map. Without terrain there are none. */
export function renderRamp() {
  const layer = viewLayer()
  $('lfRamp').hidden = !layer?.work?.data
  if (!layer?.work?.data) return
  const stops = SCHEMES[knownScheme(String(layerValues(layer).colorScheme))].map(
    ([position, color]) => `${color} ${Math.round(position * 100)}%`,
  )
  $('rampBar').style.background = `linear-gradient(90deg, ${stops.join(', ')})`
  const [low, high] = middleHeights(layer.work)
  setText($('rampMin'), inMetres(low))
  setText($('rampMid'), inMetres((low + high) / 2))
  setText($('rampMax'), inMetres(high))
}

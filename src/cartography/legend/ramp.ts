import { $, setText } from '../../core/element'
import { groundKey } from '../../mapview/ground-key'
import { viewLayer } from '../../mapview/view'

/** What the colours of the ground mean, while it has any. */
export function renderRamp() {
  const layer = viewLayer()
  const key = layer && groundKey(layer)
  $('lfRamp').hidden = !key
  if (!key) return
  const stops = key.ramp.map(([position, color]) => `rgb(${color}) ${Math.round(position * 100)}%`)
  $('rampBar').style.background = `linear-gradient(90deg, ${stops.join(', ')})`
  setText($('rampTitle'), key.title)
  for (const [n, id] of ['rampMin', 'rampMid', 'rampMax'].entries()) setText($(id), key.marks[n])
}

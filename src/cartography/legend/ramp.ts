import { $, setText } from '../../core/markup/element'
import { keyOfMap } from '../../mapview/view/ground-key'

/** What the colours of the ground mean, while it has any. */
export function renderRamp() {
  const key = keyOfMap()
  $('lfRamp').hidden = !key
  if (!key) return
  const stops = key.ramp.map(([position, color]) => `rgb(${color}) ${Math.round(position * 100)}%`)
  $('rampBar').style.background = `linear-gradient(90deg, ${stops.join(', ')})`
  setText($('rampTitle'), key.title)
  for (const [n, id] of ['rampMin', 'rampMid', 'rampMax'].entries()) setText($(id), key.marks[n])
}

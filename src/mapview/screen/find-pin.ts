import { clamp } from '../../core/basics/numbers'
import { mk } from '../../core/markup/element'
import { S, type State } from '../../core/state/state'
import { demToScreen, lonLatToView } from '../view/view'
import type { ScreenPainter } from './screen-layer'
import { markText } from './screen-marks'

/** Milliseconds after which the pin begins to fade, and is gone. */
const FADES = 2800
const GONE = 3600

/** How much of the pin can still be seen, up to 1. */
export function pinStrength(pin: State['findPin']): number {
  const age = pin ? performance.now() - pin.t : GONE
  return clamp(1 - (age - FADES) / (GONE - FADES), 0, 1)
}

/** The pin that shows a place just found. Not part of the cartography view. */
export const findPin: ScreenPainter = {
  name: 'found place',
  ofStage: true,
  paint(group) {
    const pin = S.findPin
    const opacity = pinStrength(pin)
    const place = pin && !S.mapMode && opacity && lonLatToView(pin.lon, pin.lat)
    if (!place) return
    const [x, y] = demToScreen(...place)
    const host = mk('g', { opacity, 'pointer-events': 'none' }, group)
    const accent = '#e0553c'
    const line = { fill: 'none', stroke: accent }
    mk('circle', { cx: x, cy: y, r: 15, ...line, 'stroke-width': 2, 'stroke-opacity': 0.55 }, host)
    const arms = `M${x - 11} ${y}H${x + 11}M${x} ${y - 11}V${y + 11}`
    mk('path', { d: arms, ...line, 'stroke-width': 1.6, 'stroke-opacity': 0.8 }, host)
    mk('circle', { cx: x, cy: y, r: 4.6, fill: accent, stroke: '#fff', 'stroke-width': 2 }, host)
    const text = pin.name || `${pin.lon.toFixed(4)}, ${pin.lat.toFixed(4)}`
    markText(host, x + 13, y - 12, text, '#23364d', { size: 13.5, weight: 700, edge: 3.4 })
  },
}

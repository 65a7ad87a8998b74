/*
 * Moves a scan line and its dots across the map and the profile of the home page with the pointer,
 * and writes the height under it as text.
 */
import { clamp, lerp } from '../core/basics/numbers'
import { $, setText } from '../core/markup/element'
import { GROUND_Y, profile, SECTION_Y, STEPS, WIDTH } from './home-drawing'

/** A height of the profile in metres, with a blank between the thousands. */
function metres(y: number): string {
  const height = Math.round(620 + (GROUND_Y - y) * 42)
  // The pattern needs at least four digits: 1234 becomes "1 234", while 980 stays as it is.
  return String(height).replace(/(\d)(\d{3})$/, '$1 $2')
}

function scan({ clientX }: PointerEvent) {
  const { left, width } = $('hmMap').getBoundingClientRect()
  const t = clamp((clientX - left) / width, 0, 1)
  // At the right edge t is 1 and the floor would be STEPS; the last step is used instead, so that
  // step + 1 goes no further than STEPS.
  const step = Math.min(Math.floor(t * STEPS), STEPS - 1)
  const x = WIDTH * t
  const y = lerp(profile[step], profile[step + 1], t * STEPS - step)
  const mapY = SECTION_Y + 62 * Math.sin(5.4 * t + 0.6)
  for (const id of ['hmScan', 'hmPScan']) $(id).setAttribute('transform', `translate(${x} 0)`)
  for (const [id, cy] of [
    ['hmRing', mapY],
    ['hmDot', mapY],
    ['hmPDot', y],
  ] as const) {
    $(id).setAttribute('cx', String(x))
    $(id).setAttribute('cy', String(cy))
  }
  setText($('hmEle'), metres(y))
}

export function startHomeTerrain() {
  $('hmTerrain').addEventListener('pointermove', scan)
  $('hmTerrain').addEventListener('pointerleave', () => setText($('hmEle'), '—'))
}

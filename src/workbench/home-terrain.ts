import { $, mk, setText } from '../core/element'
import { clamp, lerp } from '../core/numbers'
import { cornerPath } from '../mapview/path-text'

/** The drawing's box is 560 units wide; the section A—B runs at this height of the map. */
const WIDTH = 560
const SECTION_Y = 168
const CENTRE_X = 280
const RINGS = 12
/** The ground line of the profile, and its number of samples less one. */
const GROUND_Y = 88
const STEPS = 96

/** The outline turns a little from ring to ring, and never so much that two of them cross. */
function ringPath(ring: number): string {
  const points: [number, number][] = []
  for (let a = 0; a <= 140; a++) {
    const angle = (a / 140) * 2 * Math.PI
    const waves =
      0.2 * Math.sin(3 * angle + 0.14 * ring) +
      0.11 * Math.sin(5 * angle + 0.06 * ring) +
      0.055 * Math.sin(8 * angle - 0.1 * ring)
    const r = (28 + 14.2 * ring) * (1 + waves)
    const x = CENTRE_X + 1.3 * r * Math.cos(angle)
    const y = SECTION_Y + 0.9 * r * Math.sin(angle)
    points.push([x, y])
  }
  return `${cornerPath(points)}Z`
}

function profileY(t: number): number {
  const peak = 52 * Math.exp(-(((t - 0.5) / 0.16) ** 2))
  const shoulder = 18 * Math.exp(-(((t - 0.72) / 0.11) ** 2))
  return GROUND_Y - Math.max(3, peak + shoulder + 1.6 * Math.sin(9 * t))
}

const profile = Array.from({ length: STEPS + 1 }, (_, i) => profileY(i / STEPS))

function draw() {
  const rings = $('hmRings')
  for (let ring = 0; ring < RINGS; ring++) {
    mk('path', { d: ringPath(ring), class: ring % 3 ? '' : 'index' }, rings)
  }
  mk('path', { d: 'M280 161L285.5 170.5H274.5Z', class: 'summit' }, rings)
  const line = cornerPath(profile.map((y, i) => [(i / STEPS) * WIDTH, y]))
  $('hmPLine').setAttribute('d', line)
  $('hmPFill').setAttribute('d', `${line}L${WIDTH} ${GROUND_Y}L0 ${GROUND_Y}Z`)
}

/** A height of the profile in metres, with a blank between the thousands. */
function metres(y: number): string {
  const height = Math.round(620 + (GROUND_Y - y) * 42)
  return String(height).replace(/(\d)(\d{3})$/, '$1 $2')
}

function scan({ clientX }: PointerEvent) {
  const { left, width } = $('hmMap').getBoundingClientRect()
  const t = clamp((clientX - left) / width, 0, 1)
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
  draw()
  $('hmTerrain').addEventListener('pointermove', scan)
  $('hmTerrain').addEventListener('pointerleave', () => setText($('hmEle'), '—'))
}

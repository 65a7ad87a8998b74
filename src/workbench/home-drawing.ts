import { cornerPath } from '../mapview/marks/path-text.ts'

/*
 * The terrain on the home page. Its lines are put into the markup when the document is built, so that
 * they are there before the program runs.
 */

/** The drawing's box is 560 units wide; the section A—B runs at this height of the map. */
export const WIDTH = 560
export const SECTION_Y = 168
const CENTRE_X = 280
const RINGS = 12
/** The ground line of the profile, and its number of samples less one. */
export const GROUND_Y = 88
export const STEPS = 96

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

/** The height of the profile at each of its samples. */
export const profile = Array.from({ length: STEPS + 1 }, (_, i) => profileY(i / STEPS))

const ring = (n: number) => `<path d="${ringPath(n)}"${n % 3 ? '' : ' class="index"'}/>`
const line = cornerPath(profile.map((y, i) => [(i / STEPS) * WIDTH, y]))

/** The lines as markup, by the name that stands there: `<!-- draw contours -->`. */
export const drawings: Record<string, () => string> = {
  contours: () =>
    `${Array.from({ length: RINGS }, (_, n) => ring(n)).join('')}<path d="M280 161L285.5 170.5H274.5Z" class="summit"/>`,
  profile: () =>
    `<path id="hmPFill" d="${line}L${WIDTH} ${GROUND_Y}L0 ${GROUND_Y}Z"/><path id="hmPLine" d="${line}"/>`,
}

/*
 * Compares the summed length of a sample terrain's contour segments with that of the path text
 * made from them, so lost or doubled segments show.
 */
import { expect, test } from 'vitest'
import { trace } from '../../terrain/contours/trace'
import { genTerrain } from '../../terrain/files/sample-terrain'
import { cutIntoTiles, partsToPath } from './contour-tiles'
import { joinSegments } from './joined-lines'

const { cols, rows, data } = genTerrain('mountain', 200)
const { segments } = trace({ cols, rows, data, smooth: 1, base: 500, interval: 200, kMax: 2 })

/** Length of a path of relative lines, in its own units. */
function pathLength(text: string): number {
  const ways = text.split('M').flatMap((line) => line.split('l').slice(1))
  const steps = ways.flatMap((way) => way.trim().split(' ').map(Number))
  // Even places hold dx and the place after each its dy, so odd ones add nothing.
  return steps.reduce((sum, dx, n) => (n % 2 ? sum : sum + Math.hypot(dx, steps[n + 1])), 0)
}

test.each([0, 1, 2])('lines of level %i hold every segment once, also cut into tiles', (level) => {
  const seg = segments[level]
  let length = 0
  for (let n = 0; n < seg.length; n += 4) {
    length += Math.hypot(seg[n + 2] - seg[n], seg[n + 3] - seg[n + 1])
  }
  const lines = joinSegments(seg)
  // Holds only if lines average more than ten segments.
  expect(lines.starts.length).toBeLessThan(seg.length / 4 / 10)
  // With a least step of 0 no point is left out, and 1000 units a cell keep rounding small.
  const texts = cutIntoTiles(lines, cols, rows).map((parts) =>
    partsToPath(lines.points, parts, 1000, 0),
  )
  expect(pathLength(texts.join('')) / 1000 / length).toBeCloseTo(1, 3)
})

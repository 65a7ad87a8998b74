/*
 * Checks the colours at the lowest and highest ground of made-up slopes, telling sea from land by
 * whether blue outweighs red and green.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { buildWorkGrid } from '../grid/work-grid'
import { colourAt, schemeColours } from './height-colours'

function slope(low: number, high: number) {
  const heights = Float32Array.from({ length: 400 }, (_, n) => low + ((high - low) * n) / 399)
  // The side limit is far above 20, so the heights arrive unreduced.
  return buildWorkGrid(new DEM(20, 20, heights), 1024)
}

test.each([
  ['land', 100, 300, ['land', 'land']],
  ['level land', 50, 50, ['land', 'land']],
  ['land down to the sea', 0, 200, ['sea', 'land']],
  ['a coast', -100, 200, ['sea', 'land']],
  ['a bay without its shore', -300, -100, ['sea', 'sea']],
  ['a bay up to its shore', -300, 0, ['sea', 'sea']],
])('%s is blue where it lies in the sea', (_, low, high, seen) => {
  const colours = schemeColours(slope(low, high), 'ocean')
  const ends = [low, high].map((height) => colourAt(colours, height))
  expect(ends.map(([red, green, blue]) => (blue > Math.max(red, green) ? 'sea' : 'land'))).toEqual(
    seen,
  )
  const [lowest, highest] = ends.map(([red, green, blue]) => red + green + blue)
  // Level ground is left out, as both of its ends are one height with one colour.
  if (low < high) expect(highest).toBeGreaterThan(lowest)
})

test('a scheme that is not known any more gives way to the first', () => {
  const land = slope(100, 300)
  // `constructor` is a name that plain objects inherit, so a bare lookup by name would find
  // something for it.
  for (const name of ['rainbow', 'constructor'])
    expect(schemeColours(land, name)).toEqual(schemeColours(land, 'standard'))
})

test('a bay without its shore has all blues, from the deepest to the lightest', () => {
  // Neither slope rises above 0 m, so both spread the whole sea ramp over their own heights.
  const [bay, sea] = [slope(-300, -100), slope(-300, 0)].map((land) => schemeColours(land, 'ocean'))
  const ends = [colourAt(bay, -300), colourAt(bay, -100)]
  expect(ends).toEqual([colourAt(sea, -300), colourAt(sea, 0)])
})

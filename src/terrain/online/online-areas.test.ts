/*
 * Feeds small made-up geometries to the functions that take boundaries apart, and checks both
 * which rings come out and that correcting the datum moves them by a plausible distance.
 */
import { expect, test } from 'vitest'
import type { LonLat } from '../../core/basics/geodesy'
import { boundaryRings, geomRings, outlinesOf } from './online-areas'

const ring = (lon: number): LonLat[] => [[lon, 31], [lon + 1, 31], [lon, 32]] // biome-ignore format: pairs
const [land, lake, island] = [110, 110.2, 115].map(ring)

test.each([
  ['an area with a lake', { type: 'Polygon', coordinates: [land, lake] }, [land, lake], [land]],
  ['one with an island', { type: 'MultiPolygon', coordinates: [[land, lake], [island]] }, [land, lake, island], [land, island]], // biome-ignore format: one line
  ['a mere line', { type: 'LineString', coordinates: land }, [], []],
  ['nothing', null, [], []],
])(
  'the borders of %s are all its rings, its outlines those around it',
  (_, geom, rings, outlines) => {
    expect([boundaryRings(geom), outlinesOf(geom, false)]).toEqual([rings, outlines])
    // Maps of China are some hundred metres off the globe.
    const ways = [geomRings(geom), outlinesOf(geom, true)].map((moved, n) =>
      moved.map(([[lon]], at) => Math.round(1000 * ([rings, outlines][n][at][0][0] - lon))),
    )
    // Each number is how far west the correction moves a ring's first point, in thousandths of a
    // degree. The accepted 3 to 8 are roughly 290 to 760 m at 31° north.
    expect(ways.flat().every((way) => way > 2 && way < 9)).toBe(true)
    // `every` also holds for an empty list, so the counts are compared as well.
    expect(ways.map(({ length }) => length)).toEqual([rings.length, outlines.length])
  },
)

/*
 * Checks the atlas's data and the calculations behind it without drawing anything. Path data is
 * parsed into rings of points, from which the tests tell who owns a place and whether borders
 * meet. Further tests cover the projection, the search for room for names, and the rules by which
 * topics and ticks decide what is seen. The last one works on the shared `ST`, and its steps build
 * on each other.
 */
import { expect, test } from 'vitest'
import { inRing } from '../../core/basics/corners'
import { CN_ATLAS } from './base-data'
import { boxAt, findRoom, isFree, isWithin } from './label-box'
import { albers, lonLatAt } from './projection'
import { labelPoint, type Point } from './rings'
import { chooseTopic, isSeen, ST, tickLayer } from './state'

/**
 * Understands only absolute M, L and Z: "M0,0L4,0L4,3L0,0Z" gives one ring of four points, the
 * last equal to the first. The empty text before the first M is dropped.
 */
function ringsOf(path: string): Point[][] {
  return path
    .split('M')
    .slice(1)
    .map((ring) => {
      const points = ring.replace('Z', '').split('L')
      return points.map((point) => point.split(',').map(Number) as Point)
    })
}

const isInside = ([x, y]: Point, rings: Point[][]) => {
  // An odd number of rings means inside. A point in a hole lies in two rings, the outer and the
  // hole's, and so is outside.
  return rings.filter((ring) => inRing(x, y, ring)).length % 2 === 1
}

const provinces = CN_ATLAS.provinces.map(({ n, d }) => ({ n, rings: ringsOf(d) }))
/**
 * Returns a list, so that an overlap shows as two owners and a gap as none.
 */
const owners = (point: Point) => provinces.filter(({ rings }) => isInside(point, rings))

test('the projection keeps its places, both ways', () => {
  const [x, y] = albers(116.4, 39.9)
  expect([x.toFixed(2), y.toFixed(2)]).toEqual(['953.98', '-609.66'])
  const [lon, lat] = lonLatAt(x, y)
  expect([lon.toFixed(6), lat.toFixed(6)]).toEqual(['116.400000', '39.900000'])
})

/** How many of the rings have each edge, by its two ends. */
function edgeCounts(rings: Point[][]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const ring of rings) {
    for (let n = 1; n < ring.length; n++) {
      // Neighbours may run along their common border in opposite directions. Sorting the two ends
      // makes both the same edge.
      const edge = [String(ring[n - 1]), String(ring[n])].sort()
      if (edge[0] !== edge[1]) counts.set(edge.join(' '), (counts.get(edge.join(' ')) ?? 0) + 1)
    }
  }
  return counts
}

test('provinces share their borders exactly, and the rest is the outline', () => {
  // The last ten subpaths are the dashes at sea, which border no province.
  const outline = edgeCounts(ringsOf(CN_ATLAS.outline).slice(0, -10))
  const edges = edgeCounts(provinces.flatMap(({ rings }) => rings))
  // Each edge must occur twice: in two provinces, or in one province and the outline. A count of 1
  // betrays a gap.
  const loose = [...edges].filter(([edge, count]) => count + (outline.get(edge) ?? 0) !== 2)
  expect(loose).toEqual([])
})

test.each([
  ['西藏自治区', 93.6, 27.5],
  ['新疆维吾尔自治区', 79.5, 35.3],
  ['黑龙江省', 134.7, 48.3],
  ['台湾省', 121, 23.8],
  ['台湾省', 123.48, 25.74],
  ['香港特别行政区', 114.15, 22.4],
  ['澳门特别行政区', 113.57, 22.15],
])('%s reaches %f° E, %f° N', (name, lon, lat) => {
  expect(owners(albers(lon, lat)).map((province) => province.n)).toEqual([name])
})

test('the islands of the South China Sea belong to Hainan, within the ten dashes', () => {
  const hainan = provinces.find((province) => province.n === '海南省')!.rings.flat()
  // Latitudes are negated, so the greatest value is the southernmost point; the next line turns
  // the sign back.
  const south = Math.max(...hainan.map(([x, y]) => -lonLatAt(x, y)[1]))
  expect(-south).toBeLessThan(4)
  const dashes = ringsOf(CN_ATLAS.outline).slice(-10)
  const southernmost = Math.min(...dashes.flat().map(([x, y]) => lonLatAt(x, y)[1]))
  expect(southernmost).toBeCloseTo(3.37, 1)
})

test('a name stands inside its area, also in a crescent', () => {
  const crescent: Point[] = [
    [0, 0],
    [90, 0],
    [90, 90],
    [0, 90],
    [0, 80],
    [80, 80],
    [80, 10],
    [0, 10],
    [0, 0],
  ]
  // The larger ring decides, not the first. The crescent's area is 90 × 90 - 80 × 70 = 2500, and
  // its centre of gravity, about (56, 45), lies in its opening, where no name may stand.
  const [x, y, area] = labelPoint([
    [
      [0, 0],
      [1, 0],
      [1, 1],
      [0, 0],
    ],
    crescent,
  ])!
  expect(inRing(x, y, crescent)).toBe(true)
  expect(area).toBe(2500)
  expect(labelPoint([])).toBeNull()
})

test('a name goes no farther from its home than it must, and leaves its area only when that is full', () => {
  const square = (from: number, to: number): Point[] => [
    [from, from],
    [to, from],
    [to, to],
    [from, to],
    [from, from],
  ]
  const rings = [square(0, 40)]
  const home: Point = [35, 20]
  const find = (at: Point, taken: ReturnType<typeof boxAt>[]) => {
    const place = findRoom(at, [8, 4], rings, taken)
    const way = Math.round(Math.hypot(place[0] - at[0], place[1] - at[1]))
    return [isFree(boxAt(place, 8, 4), taken), isWithin(place, rings), way]
  }
  const beside = boxAt([39, 20], 16, 12)
  // The second box begins exactly one name's width to the right. The two only touch, which counts
  // as free, so the name stays at home.
  expect([find(home, []), find(home, [boxAt([43, 20], 8, 4)])]).toEqual([
    [true, true, 0],
    [true, true, 0],
  ])
  expect(find(home, [beside])).toEqual([true, true, expect.toSatisfy((way) => way < 12)])
  // This home lies outside the square already. The name moves just far enough to be free, instead
  // of being drawn into the area.
  expect(find([50, 20], [boxAt([50, 20], 4, 4)])).toEqual([
    true,
    false,
    expect.toSatisfy((way) => way < 6),
  ])
  // The taken box is larger than the whole square, so the name has to leave it.
  expect(find(home, [boxAt([20, 20], 44, 48)])).toEqual([
    true,
    false,
    expect.toSatisfy((way) => way < 30),
  ])
})

test('a tick set by hand outlives other topics, and of several colours the right ones are seen', () => {
  const colours = () => (['popOn', 'elev', 'band'] as const).filter(isSeen).join()
  const ticks = () => [ST.name, ST.band]
  chooseTopic('climate')
  expect([colours(), ticks()]).toEqual(['band', [true, true]])
  chooseTopic('relief')
  // `band` stays ticked on the relief map but isn't seen, as its topic is off.
  expect([colours(), ticks()]).toEqual(['elev', [false, true]])
  ST.topicOn.climate = true
  expect(colours()).toBe('elev')
  ST.topicOn.pop = true
  expect(colours()).toBe('popOn')
  ST.topicOn.relief = false
  // Population hides elevation, and elevation hides precipitation, but population and
  // precipitation are seen together once the relief is off.
  expect(colours()).toBe('popOn,band')
  tickLayer('name', true)
  tickLayer('band', false)
  chooseTopic('relief')
  chooseTopic('climate')
  expect(ticks()).toEqual([true, false])
  tickLayer('name', false)
  chooseTopic('pop')
  expect(ticks()).toEqual([false, false])
})

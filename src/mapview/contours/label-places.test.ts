/*
 * Checks how height numbers are placed along contour lines, on small made-up data whose results
 * can be worked out by hand. The first tests pass in finished places, the later ones raw
 * coordinates, so that angle and fit are measured on the line itself. No test leaves state behind
 * for another.
 */
import { expect, test } from 'vitest'
import {
  choosePlaces,
  type LabelPlace,
  placesOnLevel,
  replacesAny,
  stretches,
} from './label-places'

const place = (e: number, x: number, fit = 1): LabelPlace => ({ x, y: 0, e, angle: 0, fit })

/** Numbers stand 10 cells apart, equal ones 25. Cells 0 to 100 are in view. */
test.each<[string, levels: LabelPlace[][], most: number, chosen: string]>([
  [
    'every line has one before any has two, the shortest first',
    [
      [place(100, 0), place(100, 30), place(100, 60)],
      [place(200, 15), place(200, 45)],
    ],
    3,
    '200@15 100@0 200@45',
  ],
  ['equal ones stand apart', [[place(100, 0), place(100, 24), place(100, 25)]], 9, '100@0 100@25'],
  ['others may be nearer', [[place(100, 0)], [place(200, 9), place(200, 10)]], 9, '100@0 200@10'],
  ['those in view come first', [[place(100, 200), place(100, 50, 0.5)]], 1, '100@50'],
  ['a second one must sit well', [[place(100, 0, 0.5), place(100, 50, 0.4)]], 9, '100@0'],
])('of the numbers on contour lines %s', (_, levels, most, chosen) => {
  // A place in this box ranks 10 higher: x = 50 with fit 0.5 gets 10.5 and beats x = 200 with fit
  // 1.
  const view = { x0: 0, y0: -1, x1: 100, y1: 1 }
  const places = choosePlaces(levels, view, 10, most)
  expect(places.map(({ e, x }) => `${e}@${x}`).join(' ')).toBe(chosen)
  // Those that stand there already stay.
  expect(choosePlaces(levels, view, 10, most + 1, [place(300, 400)])).toEqual([
    place(300, 400),
    ...places,
  ])
})

test('no number comes near a deleted one that was equal', () => {
  const deleted = [{ e: 100, x: 0, y: 0 }]
  // Equal numbers clash below 10 × 2.5 − 4.3 = 20.7 cells, so 15 is too near and 30 is not.
  const near = [place(100, 15), place(200, 15), place(100, 30)]
  expect(near.map((number) => replacesAny(number, deleted, 10))).toEqual([true, false, false])
})

test('a text on a line reads from left to right, whichever way that runs, and needs its width', () => {
  const angles = [1, -1].map((way) => {
    // A diagonal of 41 points, √2 apart. With way = -1 it runs at 135°, which is turned by half a
    // circle to -45°.
    const points = Float32Array.from({ length: 82 }, (_, n) => (n % 2 ? -way : way) * (n >> 1))
    const at = (point: number): [number, number] => [points[2 * point], points[2 * point + 1]]
    const found = stretches({ points, starts: [0, 41] }, 41, 10, at)
    // At the line's end only one half is found: four steps, 5.66 of 10.
    expect(found[0].fit).toBeLessThan(0.7)
    expect(found[20].fit).toBeGreaterThanOrEqual(1)
    return found[20].angle
  })
  expect(angles).toEqual([expect.closeTo(-Math.PI / 4), expect.closeTo(-Math.PI / 4)])
})

test('numbers keep off the edge of their terrain, and small terrain has none', () => {
  const grid = { cols: 40, rows: 30, cellSize: 30 }
  /** How well a text sits on the middle of a line that runs to the east. */
  const fitOn = (row: number, width: number) => {
    // Segments of four numbers, x and y of both ends: (0, row) to (1, row), up to x = 39.
    const seg = Float32Array.from({ length: 4 * 39 }, (_, n) => (n % 2 ? row : (n + 2) >> 2))
    const places = placesOnLevel({ elev: 100, isIndex: false, seg }, grid, width)
    return places.find(({ x }) => x === 20)?.fit
  }
  expect([fitOn(15, 10), fitOn(5, 10)]).toEqual([expect.closeTo(1), expect.closeTo(1)])
  // For width 10 the middle must lie in rows 5 to 25; beyond them fit falls to 0.3.
  expect([fitOn(4, 10)! < 0.5, fitOn(26, 10)! < 0.5]).toEqual([true, true])
  // Width 30 just equals the 30 rows and leaves row 15 alone; 31 gives no places.
  expect([fitOn(15, 30)! > 0, fitOn(15, 31)]).toEqual([true, undefined])
})

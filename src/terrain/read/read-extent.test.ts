/*
 * Tries isInDegrees on outer edges from maps, oceans, projections and hand-numbered points, with
 * square cells.
 */
import { expect, test } from 'vitest'
import { isInDegrees } from './read-extent'

type Edges = [xll: number, yll: number, xur: number, yur: number]

// A start at 0 on one axis alone is no reason to refuse: Africa begins at 0 in x, but neither -35
// nor 37 looks unplaced. The points from 0 on fail because -0.5 + 1 / 2 = 0 on both axes, the
// picture from above because its west and north edges are both 1.
test.each<[boolean, string, Edges, number]>([
  [true, 'the world in cells of 1°', [-180, -90, 180, 90], 1],
  [true, 'the world in nodes of 1°, edges half a cell beyond it', [-180.5, -90.5, 180.5, 90.5], 1],
  [true, 'the world in cells of 5°', [-180, -90, 180, 90], 5],
  [true, 'Africa from the meridian of Greenwich on', [0, -35, 50, 37], 0.5],
  [true, 'the world with the Pacific in the middle', [0, -90, 360, 90], 0.5],
  [true, 'an ocean counted on beyond 180°', [100, -60, 290, 65], 0.5],
  [true, 'a strait counted on beyond -180°', [-190, -25, -170, -5], 0.05],
  [false, 'more than a globe', [-180, -90, 200, 90], 1],
  [false, 'the world in cells of 10', [-180, -90, 180, 90], 10],
  [false, 'points typed from 0 on', [-0.5, -0.5, 9.5, 9.5], 1],
  [false, 'points typed from 1 on, a picture from above', [1, -79, 101, 1], 1],
  [false, 'a picture without a place', [0, -60, 80, 0], 1],
  [true, 'one degree beside the meridian of Greenwich', [0, 51, 1, 52], 0.01],
  [false, 'metres of a projection', [500_000, 3_400_000, 500_600, 3_400_600], 1],
])('%s: %s', (expected, _, [xll, yll, xur, yur], step) => {
  expect(isInDegrees({ xll, yll, xur, yur }, step, step)).toBe(expected)
})

/*
 * Checks which pairs of grids have a known relation between their cells, and whether drawings may
 * follow from one to the other. The places are spread from one `cells` record and vary in number,
 * georeference, size or shift. The table is asked both ways round, as the answer must not depend
 * on the order; the second test adds the `over` grid that drawings can fall back on.
 */
import { expect, test } from 'vitest'
import type { GridPlace } from '../../core/state/records'
import { canFollow, isPlaceKnown } from './known-ground'

const geo = { xll: 110, yll: 30, xur: 111, yur: 31 }
const cells = { cols: 10, rows: 10, x: 0, y: 0, width: 10, height: 10 }
const [one, other] = [1, 2].map((grid): GridPlace => ({ ...cells, grid }))
const basemap = undefined

test.each<[string, GridPlace | undefined, GridPlace | undefined, boolean]>([
  ['terrains on the globe', { ...one, geo }, { ...other, geo }, true],
  ['terrain on the globe and the basemap', { ...one, geo }, basemap, true],
  ['terrain without a place and the basemap', one, basemap, false],
  ['terrain without a place and itself', one, { ...one, cols: 5 }, true],
  ['terrain and itself with a place', one, { ...one, geo }, true],
  ['one on the globe and another without a place', { ...one, geo }, other, false],
  ['the same from files', { ...cells, geo }, cells, false],
  ['strangers without a place', one, other, false],
  ['strangers that somebody has put together', one, { ...other, align: { dx: 0, dy: 3 } }, true],
  ['strangers that were put back', one, { ...other, align: { dx: 0, dy: 0 } }, false],
  ['terrain of a file and its copy', cells, one, true],
  ['terrain of a file and a wider one', cells, { ...one, width: 11 }, false],
  ['terrain of a file and a higher one', cells, { ...one, height: 11 }, false],
])('whether anybody knows how they lie on each other: %s', (_, from, to, isKnown) => {
  expect([isPlaceKnown(from, to), isPlaceKnown(to, from)]).toEqual([isKnown, isKnown])
  const ground = { view: { x: 0, y: 0, k: 1 }, cells: from }
  // Without `over` there is nothing to fall back on, so the answer has to equal that of
  // `isPlaceKnown`.
  expect(canFollow(ground, to)).toBe(isKnown)
})

test('drawings that were begun on the basemap stay where they were seen', () => {
  const view = { x: 0, y: 0, k: 1 }
  expect([one, basemap].map((to) => canFollow({ view }, to))).toEqual([true, true])
  const ground = { view, cells: { ...one, geo }, over: { cells: one, here: view, map: view } }
  const third = { ...cells, grid: 3 }
  // `one` passes by its number and the basemap by the georeference of the ground's cells. The
  // other two fail twice, as `over.cells` has number 1 too.
  expect([one, other, third, basemap].map((to) => canFollow(ground, to))).toEqual([
    ...[true, false, false, true],
  ])
})

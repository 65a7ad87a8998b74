/*
 * Parses small text grids that differ only in their header lines, and checks the west edge, north
 * edge, cell size and heights that come out.
 */
import { expect, test } from 'vitest'
import { parseASC } from './read-asc'
import { Reading } from './read-progress'

const none = Number.NaN

/** What the header of 3 × 2 cells says beside its size; the west edge, the north edge, and cells in metres. */
test.each<[string, header: string, place: unknown[], last: number]>([
  ['corners', 'xllcorner 118\nyllcorner 31\ncellsize 0.01', [118, 31.02, 1113.2], 0],
  ['middles', 'XLLCENTER 118\nYLLCENTER 31\ncellsize 0.01', [117.995, 31.015, 1113.2], 0],
  [
    'cells that are higher than wide',
    'xllcorner 118\nyllcorner 31\ndx 0.01\ndy 0.02',
    [118, 31.04, 2226.4],
    0,
  ],
  ['metres', 'xllcorner 500000\nyllcorner 3500000\ncellsize 25', [undefined, undefined, 25], 0],
  ['no place', 'cellsize 25', [undefined, undefined, 25], 0],
  ['its own mark', 'cellsize 25\nNODATA_value 0', [undefined, undefined, 25], none],
])('a text grid with %s', async (_, header, place, last) => {
  const text = `ncols 3\nnrows 2\n${header}\n1 2 3\n4 -9999 0\n`
  const dem = await parseASC(new Blob([text]), '', new Reading())
  // For `middles`, the west edge is 118 - 0.005 = 117.995 and the north edge 31 - 0.005 + 2 × 0.01
  // = 31.015.
  const near = place.map((value) =>
    value === undefined ? value : expect.closeTo(value as number, 4),
  )
  expect([dem.xll, dem.yur, dem.cellSize]).toEqual(near)
  // The -9999 must lack in every case, even where the header names 0 as its mark.
  expect([...dem.data]).toEqual([1, 2, 3, 4, none, last])
})

/*
 * Loads small files with `loadDEMFile` and compares the terrain that lands in the shared `S.dem`
 * with `heights`. The files come from three sources: stored TIFFs, a list of points made here, and
 * what the program's own writers give for the same heights. The workbench has to be open first,
 * and each test loads its own file before it looks at `S`.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../test/workbench'
import { DEM, type DemOptions } from './dem'
import { $ } from './element'
import { loadDEMFile } from './read-dem'
import { ReadGrid } from './read-grid'
import { S } from './state'
import { demToASCBlob, demToGeoTIFF } from './write-dem'

beforeAll(openWorkbench)

// The fixtures were written by GDAL from the terrain below.
const fixtures = import.meta.glob<string>('./fixtures/*.tif', {
  query: '?url',
  import: 'default',
  eager: true,
})

async function fixture(name: string): Promise<File> {
  const answer = await fetch(fixtures[`./fixtures/${name}`])
  return new File([await answer.arrayBuffer()], name)
}

const COLS = 20
const ROWS = 17
const EXTENT = { xll: 104, yll: 29.9, xur: 104.02, yur: 29.917 }

/**
 * Runs row by row, 20 values to a row: n = 24 is i = 4, j = 1 and gives (148 + 91) % 500 - 60 =
 * 179. The holes are n = 3 and n = 23.
 */
const heights = Float32Array.from({ length: COLS * ROWS }, (_, n) => {
  const [i, j] = [n % COLS, Math.floor(n / COLS)]
  return i === 3 && j < 2 ? Number.NaN : ((i * 37 + j * 91) % 500) - 60
})

const textFile = (name: string, lines: string[]) => new File([lines.join('\n')], name)

/** A list of points from the south up, without those that lack a height. */
const points = [...heights.keys()]
  .filter((n) => !Number.isNaN(heights[n]))
  .reverse()
  .map((n) => `${500000 + 30 * (n % COLS)},${-30 * Math.floor(n / COLS)},${heights[n]}`)

const told = () => $('toast').textContent

test.each([
  ['int16-lzw-big-endian.tif', 'GeoTIFF · LZW'],
  ['float32-deflate-tiles.tif', 'GeoTIFF · Deflate'],
  ['float32-lzw-bigtiff.tif', 'GeoTIFF · LZW'],
  ['uint16-packbits.tif', 'GeoTIFF · PackBits'],
])('%s gives the terrain it was made of', async (name, source) => {
  await loadDEMFile(await fixture(name))
  expect(told()).toBe(`已载入 ${name}（20 × 17）`)
  const dem = S.dem!
  // `toEqual` takes NaN as equal to NaN, so the two holes are compared as well.
  expect(dem.data).toEqual(heights)
  expect(dem).toMatchObject({ name, source })
  // An extent of 0.02 degrees over 20 columns is 0.001 a cell, which at 111,320 metres a degree is
  // 111.32.
  expect(dem.cellSize).toBeCloseTo(111.32, 6)
  for (const [edge, degrees] of Object.entries(EXTENT)) {
    expect(dem[edge as keyof typeof EXTENT]).toBeCloseTo(degrees, 9)
  }
})

test('a list of points gives a grid, with holes where points lack', async () => {
  await loadDEMFile(textFile('points.csv', ['x,y,z', ...points]))
  // The lines run from the last cell to the first, so only their coordinates can have put the
  // heights in this order.
  expect(S.dem?.data).toEqual(heights)
  expect(S.dem).toMatchObject({ name: 'points', cellSize: 30, xll: undefined })
})

/**
 * Cells are square here, 0.001 degrees each way; with `xur` at 104.01 they are 0.0005 wide and
 * still 0.001 high.
 */
const placed = { ...EXTENT, cellSize: 111.32 }
test.each<[string, DemOptions]>([
  ['in degrees', placed],
  ['whose cells are longer than wide', { ...placed, xur: 104.01 }],
  ['without a place', { cellSize: 30 }],
  ['without a place, of small cells', { cellSize: 0.25 }],
])('a saved terrain %s opens as it was', async (_, options) => {
  const dem = new DEM(COLS, ROWS, heights, options)
  for (const file of [
    new File([await demToGeoTIFF(dem)], 'saved.tif'),
    new File([await demToASCBlob(dem)], 'saved.asc'),
  ]) {
    await loadDEMFile(file)
    expect(S.dem!.data).toEqual(heights)
    expect(S.dem!.cellSize).toBeCloseTo(dem.cellSize, 4)
    for (const edge of Object.keys(EXTENT) as (keyof typeof EXTENT)[]) {
      // `toBeCloseTo` needs numbers, and a terrain saved without a place must not come back with
      // one.
      if (dem[edge] === undefined) expect(S.dem![edge]).toBeUndefined()
      else expect(S.dem![edge]).toBeCloseTo(dem[edge], 8)
    }
  }
})

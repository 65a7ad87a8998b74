/*
 * Checks that terrain, points, fetched features and cuts keep their places where longitudes jump
 * from 180° to -180°. The same ground can be given as 170° to 190° or as -190° to -170°, and
 * files, layers and readings have to agree on it. All tests use one workbench, so those that load
 * terrain empty it first; which layer is current depends on the order of loading.
 */
import { beforeAll, expect, test } from 'vitest'
import type { LonLat } from '../src/core/basics/geodesy'
import { openDataWindow } from '../src/core/joints/data-window'
import { DEM } from '../src/core/state/dem'
import { layerG } from '../src/core/state/layers'
import { S } from '../src/core/state/state'
import { addFeatureLayer, featureLayers } from '../src/geodata/features/feature-layer'
import { featureRows } from '../src/geodata/features/legend'
import { setCurLayer } from '../src/mapview/hand/current-layer'
import { setTool } from '../src/mapview/hand/tools'
import { draw2d } from '../src/mapview/view/frame'
import { lonLatToView, viewAffine, viewLayer } from '../src/mapview/view/view'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { clipDEMByRings } from '../src/terrain/cut/clip'
import { loadDEMFile } from '../src/terrain/files/read-dem'
import { demToASCBlob, demToGeoTIFF } from '../src/terrain/files/write-dem'
import { affineBetween } from '../src/terrain/grid/affine'
import { cell, load } from './ridge'
import { enter, idle, openWorkbench, press } from './workbench'

beforeAll(openWorkbench)

/** Ground of 20° by 10° about the 180th meridian, that rises to the east. */
function strait(xll: number): DEM {
  // Cells are 0.1° wide and height is ten times the column, so a reading tells its column: 1500 m
  // is column 150, 15° from the west edge.
  const data = Float32Array.from({ length: 200 * 100 }, (_, n) => 10 * (n % 200))
  const extent = { xll, xur: xll + 20, yll: -20, yur: -10 }
  return new DEM(200, 100, data, { ...extent, inDegrees: true, cellSize: 11132 })
}

/** Where ground lies on the screen that is so many degrees from its west and north edge. */
const at = (east: number, south: number) =>
  cell((east / 20) * S.work!.cols, (south / 10) * S.work!.rows)

const text = (id: string) => document.getElementById(id)!.textContent

test.each([
  ['tif', 170, demToGeoTIFF],
  ['asc', 170, demToASCBlob],
  ['tif', -190, demToGeoTIFF],
  ['asc', -190, demToASCBlob],
])('a .%s file from %d° on lies across the 180th meridian', async (ending, west, write) => {
  projWipeAll()
  await loadDEMFile(new File([await write(strait(west))], `strait.${ending}`))
  await idle()
  setTool('query')
  // The extra 0.05° hits the middle of a cell. From 170° it is 185.05°, which has to be told as
  // 174.95° W, and -10° - 5.05° gives 15.05° S.
  press(at(15.05, 5.05))
  const told = ['ptElev', 'ptLon', 'ptLat'].map((id) => text(id))
  expect(told).toEqual(['1,500.0 m', expect.stringMatching(/^174.9\d*°W$/), '15.0500°S'])

  // Both points are 5° from the meridian, thus 5° and 15° from the west edge. If one were not
  // brought to the side of the ground, they would lie 350° apart instead of 10°.
  const point = (lon: number) => ({
    kind: 'school',
    t: 'point' as const,
    name: '',
    coords: [lon, -15],
  })
  const points = addFeatureLayer('两侧', [point(175), point(-175)])!
  draw2d()
  const { left, right } = layerG(points, 'feat')!.getBoundingClientRect()
  expect((left + right) / 2).toBeCloseTo(at(10, 5).x, 0)
  // A precision of -2 accepts anything less than 50 pixels off, while the middle above must be
  // right to half a pixel.
  expect(right - left).toBeCloseTo(at(15, 5).x - at(5, 5).x, -2)

  // -20 - 170 is -190, and the other way round: the same ground with its longitudes counted the
  // other way. No offset and a scale of 1 mean that both grids coincide.
  await loadDEMFile(new File([await demToASCBlob(strait(-20 - west))], 'same.asc'))
  await idle()
  const [one, other] = S.layers.filter(({ work }) => work)
  expect(affineBetween(one, other)).toMatchObject({ ox: expect.closeTo(0), sx: expect.closeTo(1) })
})

test('on a map of the world everything lies at its place, whichever country is current', async () => {
  projWipeAll()
  const land = (west: number, width: number, height: number) =>
    new DEM(width, height, new Float32Array(width * height).fill(100), {
      xll: west,
      xur: west + width,
      yll: -height / 2,
      yur: height / 2,
      inDegrees: true,
      cellSize: 111320,
    })
  // The last one loaded becomes current, so the view counts from its west edge at 80°.
  for (const dem of [land(-180, 360, 180), land(-120, 50, 40), land(80, 50, 40)]) await load(dem)
  const [world, west, east] = S.layers
  expect(viewLayer()).toBe(east)
  // Cells are 1° wide, so offsets are degrees: -180 - 80 = -260 and -120 - 80 = -200. A place at
  // -110° comes to -190, on the western land; taking the shorter way round would put it at 170.
  expect(viewAffine(world)).toMatchObject({ ox: -260 })
  expect(viewAffine(west)).toMatchObject({ ox: -200 })
  expect(lonLatToView(-110, 0)![0]).toBeCloseTo(-190)

  // Of an ocean beside the world all places lie on the ocean.
  await load(land(110, 180, 40))
  // This ground reaches from 110° to 290°. 115° and 285° keep their numbers, and 0° is taken as
  // 360°: 360 - 110 = 250.
  expect([115, 285, 0].map((lon) => lonLatToView(lon, 0)![0])).toEqual([5, 175, 250])
})

test('points on an ocean are on the map of the world, too, when that is current', async () => {
  projWipeAll()
  const land = (xll: number, width: number) =>
    new DEM(width, 100, new Float32Array(width * 100), {
      ...{ xll, xur: xll + width, yll: -50, yur: 50 },
      ...{ inDegrees: true, cellSize: 111320 },
    })
  for (const dem of [land(-180, 360), land(100, 190)]) await load(dem)
  // On the ocean, from 100° to 290°, the second point counts as 200°. On the world, which ends at
  // 180°, it has to be -160° again, or the legend would count one point.
  const items = [160, -160].map((lon) => ({
    ...{ kind: 'school', t: 'point' as const, name: '' },
    coords: [lon, 0],
  }))
  addFeatureLayer('两侧', items)
  const seen = () => featureRows().map(({ count }) => count)
  expect(seen()).toEqual([2])
  setCurLayer(0)
  expect(seen()).toEqual([2])
})

test('features are fetched on both sides', async () => {
  projWipeAll()
  await load(strait(170))
  openDataWindow('online')
  enter('olRiver', true)
  press('btnOlFetch')
  await expect.poll(() => text('olStat'), { timeout: 9000 }).toContain('已新建图层')
  const { items } = featureLayers().at(-1)!.feat
  // `coords` holds longitude and latitude in turn, so even places are longitudes. Both signs must
  // occur, as the ground covers 170° to 180° and -180° to -170°.
  const sides = items.flatMap(({ coords }) => coords.filter((_, n) => n % 2 === 0).map(Math.sign))
  expect(new Set(sides)).toEqual(new Set([1, -1]))
  // No feature may begin farther than 1° from the meridian.
  expect(items.some(({ coords }) => Math.abs(coords[0]) < 179)).toBe(false)
})

test('an area in two pieces, as files have it, is cut out as one', () => {
  const piece = (west: number, east: number): LonLat[] => [
    [west, -18],
    [east, -18],
    [east, -12],
    [west, -12],
  ]
  const { dem } = clipDEMByRings(strait(170), [piece(176, 180), piece(-180, -176)])
  // 176° to 184° is 8°, or 80 columns. All cells being valid shows that no gap is left where the
  // pieces meet.
  expect([dem.cols, dem.xll, dem.valid]).toEqual([80, expect.closeTo(176), dem.cols * dem.rows])
})

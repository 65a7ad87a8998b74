/*
 * Checks that drawings keep their place while the terrain under them is coarsened, cropped,
 * loaded, undone or restored. Points are stored in cells of a grid that changes, so the tests turn
 * them into degrees, or into screen pixels where the terrain has no place on the globe, and
 * compare before and after. Where a change is announced as 'terrain', after() waits for that
 * before anything is measured.
 */
import { beforeAll, expect, test } from 'vitest'
import type { AreaItem } from '../src/cartography/symbols/item'
import { on } from '../src/core/joints/announce'
import { redraw } from '../src/core/joints/redraw'
import { $ } from '../src/core/markup/element'
import { DEM } from '../src/core/state/dem'
import { S } from '../src/core/state/state'
import { outlineRegions } from '../src/geodata/region'
import { addLayer, setCurLayer, takeOut } from '../src/mapview/hand/current-layer'
import { setTool } from '../src/mapview/hand/tools'
import { addAnnotation, newAnnotation } from '../src/mapview/tools/annotate'
import { pushUndo, undoStep } from '../src/mapview/undo/history'
import {
  demToScreen,
  lonLatToView,
  screenToDem,
  viewAffine,
  viewToLonLat,
} from '../src/mapview/view/view'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { cropToSelection, showWholeTerrain } from '../src/terrain/cut/crop'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { setDEM } from '../src/terrain/layer/set-dem'
import { load } from './ridge'
import { enter, key, openWorkbench, press } from './workbench'

beforeAll(openWorkbench)

const terrain = () => new Promise<void>((resolve) => on('terrain', () => resolve()))

/**
 * Listening starts before act runs, since act may announce the terrain at once. A listener added
 * afterwards would miss that, and the test would wait until it times out.
 */
async function after(act: () => unknown) {
  const done = terrain()
  act()
  await done
}

/** Longitude and latitude of a place in the cells of the current layer. */
function onGlobe({ x, y }: { x?: number; y?: number }): [number, number] {
  // Rows are counted from the north, so y is taken off the upper latitude while x is added to the
  // western longitude. Column 160 of 640 lies a quarter of the way from xll to xur.
  const { cols, rows, geo } = S.work!
  return [
    geo!.xll + (x! / cols) * (geo!.xur - geo!.xll),
    geo!.yur - (y! / rows) * (geo!.yur - geo!.yll),
  ]
}

/**
 * The order has to be the same at each call, because stay() compares the places by index.
 */
const places = () => [
  ...S.annotations.flatMap(({ pts }) => pts.map(onGlobe)),
  ...S.symbols.map(onGlobe),
  ...S.layers[0].routes!.flatMap(({ pts }) => pts.map(([x, y]) => onGlobe({ x, y }))),
]

/** Deletes a number on a contour line, as a user does. The answer tells whether one like it stands there again. */
function deleteNumber() {
  const numbers = () => [...$('lgCtLab').querySelectorAll('text')]
  const map = $('cv2d').getBoundingClientRect()
  const middleOf = (number: Element) => {
    const { x, y, width, height } = number.getBoundingClientRect()
    return [x + width / 2 - map.x, y + height / 2 - map.y] as const
  }
  const [number] = numbers()
  const { textContent: deleted } = number
  // Taken before the deletion, as the element cannot be measured afterwards, and kept in degrees,
  // as cells change with the grid.
  const place = viewToLonLat(...screenToDem(...middleOf(number)))!
  setTool('sel')
  press(number)
  key('Delete')
  const isBack = () => {
    redraw()
    const [left, top] = demToScreen(...lonLatToView(...place)!)
    // With no numbers drawn at all, the deleted one would be missing too, and the check would pass
    // for nothing.
    expect(numbers().length).toBeGreaterThan(5)
    return numbers().some((other) => {
      const [x, y] = middleOf(other)
      return other.textContent === deleted && Math.hypot(x - left, y - top) < 50
    })
  }
  return { deleted, isBack }
}

test('what is drawn keeps its place on the ground when the grid below it changes', async () => {
  await after(() => setDEM(genTerrain('mountain', 640)))
  const tip = { x: 250, y: 260 }
  S.annotations.push({ type: 'arrow', pts: [{ x: 200, y: 200 }, tip], color: '#d92b2b', w: 3 })
  S.symbols.push({ sym: 'peak', name: '主峰', x: 255, y: 262 })
  S.layers[0].routes = [{ pts: [[120, 130]], color: '#d94f2b', name: '' }]
  enter('ctInterval', '100')
  // The contours follow some time after the interval is typed, and the number to delete must be
  // one of the new ones.
  await expect.poll(() => S.contours?.interval).toBe(100)
  const { deleted, isBack } = deleteNumber()
  const before = places()
  const stay = () => {
    expect(isBack(), `${deleted} m`).toBe(false)
    for (const [n, [longitude, latitude]] of places().entries()) {
      expect(longitude).toBeCloseTo(before[n][0], 9)
      expect(latitude).toBeCloseTo(before[n][1], 9)
    }
  }

  const view = onGlobe(S.view)
  await after(() => enter('workRes', '512'))
  // 640 columns exceed the limit of 512, so the grid is halved to 320, and a drawing measured in
  // its cells gets half the scale.
  expect(S.work!.cols).toBe(320)
  expect(S.annotations[0].scale).toBe(0.5)
  stay()
  await after(undoStep)
  expect(S.work!.cols).toBe(640)
  stay()
  expect(onGlobe(S.view)[0]).toBeCloseTo(view[0], 9)

  // The box runs from its lower right corner to its upper left. Rounded outward it spans columns
  // 101 to 401 and rows 90 to 350, hence 300 by 260 cells.
  S.boxSel = { x0: 400.2, y0: 350, x1: 101, y1: 90.5 }
  await after(cropToSelection)
  expect([S.work!.cols, S.work!.rows]).toEqual([300, 260])
  stay()
  await after(showWholeTerrain)
  expect(S.work!.cols).toBe(640)
  stay()
})

/** Where the tips of the arrows point, by the names of their layers: on the globe, as they are seen. */
const tips = () =>
  S.layers
    .filter((layer) => layer.annotations.length)
    .map((layer) => {
      // The second point of an arrow is its tip. It is stored in the cells of its own layer, so
      // the layer's scale and offset must bring it into the view before it can become degrees.
      const { x, y } = layer.annotations[0].pts[1]
      const to = viewAffine(layer)!
      return [layer.name, ...viewToLonLat(to.ox + to.sx * x, to.oy + to.sy * y)!]
    })

function drawArrow(longitude: number, latitude: number) {
  const [x, y] = lonLatToView(longitude, latitude)!
  const width = 40 / S.view.k
  addAnnotation(
    newAnnotation('arrow', [
      { x: x - width, y },
      { x, y },
    ]),
  )
}

test('arrows point to the same summit whatever terrain comes, and on whichever layer they are', async () => {
  projWipeAll()
  const terrain = genTerrain('mountain', 640)
  const { xll, yll, xur, yur } = terrain.geoInfo()!
  const summit = [xll + 0.6 * (xur - xll), yll + 0.6 * (yur - yll)] as const
  S.layers[0].name = '底图上'
  drawArrow(...summit)
  await load(terrain)
  drawArrow(...summit)
  addLayer('另一层')
  redraw()
  drawArrow(...summit)

  const names = ['底图上', terrain.name, '另一层']
  const stay = () => {
    const seen = tips()
    expect(seen.map(([name]) => name)).toEqual(names)
    for (const [name, longitude, latitude] of seen) {
      expect(longitude, `${name}`).toBeCloseTo(summit[0], 9)
      expect(latitude, `${name}`).toBeCloseTo(summit[1], 9)
    }
  }
  stay()
  setCurLayer(1)
  S.boxSel = { x0: 20, y0: 30, x1: 620, y1: 590 }
  await after(cropToSelection)
  stay()
  await after(() => enter('workRes', '512'))
  // The crop left 620 - 20 = 600 columns, still more than 512, so every second cell is used.
  expect(S.work!.step).toBe(2)
  stay()
  const { x, y } = S.layers[2].annotations[0].pts[1]
  const extent = { xll: xll - 0.2, yll, xur, yur: yur + 0.2 }
  await load(new DEM(50, 50, new Float32Array(2500).fill(7), { ...extent, cellSize: 900 }))
  // The new extent reaches 0.2 degrees further west and north. The stored numbers must therefore
  // change for the tip to stay on the summit.
  expect(S.layers[2].annotations[0].pts[1]).not.toEqual({ x, y })
  stay()

  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  setCurLayer(1)
  await after(showWholeTerrain)
  stay()
  undoStep()
  stay()
  await projRestore(saved)
  stay()
  setCurLayer(1)
  stay()
  pushUndo()
  // The layers with terrain go, and with them one of the three arrows, so its name leaves the list
  // until the undo brings it back.
  takeOut(S.layers.filter((layer) => layer.dem))
  names.splice(1, 1)
  stay()
  undoStep()
  names.splice(1, 0, terrain.name)
  stay()
})

test('a drawing stays where it is on the screen when terrain comes that knows no place on the globe', async () => {
  projWipeAll()
  const tip = () =>
    demToScreen(S.layers[0].annotations[0].pts[1].x, S.layers[0].annotations[0].pts[1].y)
  drawArrow(118.8, 32.06)
  const before = tip()
  // A cell size without an extent gives no degrees to compare, so the tip is compared in screen
  // pixels.
  await load(new DEM(300, 200, new Float32Array(60_000).fill(7), { cellSize: 90 }))
  expect(S.layers).toHaveLength(2)
  expect(tip()[0]).toBeCloseTo(before[0], 6)
  expect(tip()[1]).toBeCloseTo(before[1], 6)
})

test('what was begun on the bare basemap goes on over the terrain, at the same places', async () => {
  projWipeAll()
  const terrain = genTerrain('mountain', 200)
  const { xll, yll, xur, yur } = terrain.geoInfo()!
  // The latitudes go with the square of the part (0.04, 0.25, 0.64), so the three corners do not
  // lie on one line and enclose an area.
  const corners = [0.2, 0.5, 0.8].map((part): [number, number] => [
    xll + part * (xur - xll),
    yll + part * part * (yur - yll),
  ])
  const [x, y] = lonLatToView(...corners[1])!
  Object.assign(S.view, { x, y, k: 0.01 })
  // Works out the pixel anew for each press, because the terrain that is loaded before the third
  // corner can change the view and its cells.
  const press2d = (corner: [number, number]) => {
    const { x: left, y: top } = document.getElementById('cv2d')!.getBoundingClientRect()
    const [sx, sy] = demToScreen(...lonLatToView(...corner)!)
    press({ x: left + sx, y: top + sy })
  }
  const forest = {
    id: 'area_forest',
    name: '森林',
    area: true,
    fill: '',
    stroke: '',
    mark: '',
    gap: 7,
  }
  outlineRegions()(forest as AreaItem)()
  press2d(corners[0])
  press2d(corners[1])
  await load(terrain)
  press2d(corners[2])
  key('Enter')
  const places = S.symbols[0].poly!.map((corner) => viewToLonLat(...corner)!)
  places.forEach(([lon, lat], n) => {
    expect(lon).toBeCloseTo(corners[n][0], 6)
    expect(lat).toBeCloseTo(corners[n][1], 6)
  })
})

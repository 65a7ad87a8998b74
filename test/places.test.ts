import { beforeAll, expect, test } from 'vitest'
import { on } from '../src/core/announce'
import { cropToSelection, showWholeTerrain } from '../src/core/crop'
import { setDEM } from '../src/core/pipeline'
import { genTerrain } from '../src/core/sample-terrain'
import { S } from '../src/core/state'
import { undoStep } from '../src/mapview/history'
import { enter, openWorkbench } from './workbench'

beforeAll(openWorkbench)

const terrain = () => new Promise<void>((resolve) => on('terrain', () => resolve()))

async function after(act: () => unknown) {
  const done = terrain()
  act()
  await done
}

/** Longitude and latitude of a place in the cells of the current layer. */
function onGlobe({ x, y }: { x?: number; y?: number }): [number, number] {
  const { cols, rows, geo } = S.work!
  return [
    geo!.xll + (x! / cols) * (geo!.xur - geo!.xll),
    geo!.yur - (y! / rows) * (geo!.yur - geo!.yll),
  ]
}

const places = () => [
  ...S.annotations.flatMap(({ pts }) => pts.map(onGlobe)),
  ...S.symbols.map(onGlobe),
  ...S.layers[0].routes!.flatMap(({ pts }) => pts.map(([x, y]) => onGlobe({ x, y }))),
]

test('what is drawn keeps its place on the ground when the grid below it changes', async () => {
  await after(() => setDEM(genTerrain('mountain', 640)))
  const tip = { x: 250, y: 260 }
  S.annotations.push({ type: 'arrow', pts: [{ x: 200, y: 200 }, tip], color: '#d92b2b', w: 3 })
  S.symbols.push({ sym: 'peak', name: '主峰', x: 255, y: 262 })
  S.layers[0].routes = [{ pts: [[120, 130]], color: '#d94f2b', name: '' }]
  const before = places()
  const stay = () => {
    for (const [n, [longitude, latitude]] of places().entries()) {
      expect(longitude).toBeCloseTo(before[n][0], 9)
      expect(latitude).toBeCloseTo(before[n][1], 9)
    }
  }

  const view = onGlobe(S.view)
  await after(() => enter('workRes', '512'))
  expect(S.work!.cols).toBe(320)
  expect(S.annotations[0].scale).toBe(0.5)
  stay()
  await after(undoStep)
  expect(S.work!.cols).toBe(640)
  stay()
  expect(onGlobe(S.view)[0]).toBeCloseTo(view[0], 9)

  S.boxSel = { x0: 400.2, y0: 350, x1: 101, y1: 90.5 }
  await after(cropToSelection)
  expect([S.work!.cols, S.work!.rows]).toEqual([300, 260])
  stay()
  await after(showWholeTerrain)
  expect(S.work!.cols).toBe(640)
  stay()
})

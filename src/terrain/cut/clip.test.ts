/*
 * Drives clipping and cropping through a real workbench by pressing its buttons and reading its
 * toast, and checks the choice of area labels directly. The tests share the state S and run in
 * order: the first loads the areas that later ones clip by, and the part that the second leaves is
 * the terrain in which the third sets its box. Cuts finish some time after the press, so the tests
 * poll the toast, the loading sign or S.dem before they look at a result. The last two bring their
 * own terrain or table.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench, press } from '../../../test/workbench'
import { fmtInt } from '../../core/basics/numbers'
import { openDataWindow } from '../../core/joints/data-window'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import type { ShapeFeature } from '../../core/state/records'
import { S } from '../../core/state/state'
import { recompute } from '../layer/pipeline'
import { setDEM } from '../layer/set-dem'
import { cropToSelection, syncBoxUI } from './crop'
import table from './fixtures/areas.dbf?url'
import shapes from './fixtures/areas.shp?url'
import { featureLabels } from './shapefile'

const status = () => $('toast').textContent
const isBusy = () => $('loading').classList.contains('show')

/** 100 × 100 cells of a thousandth of a degree. */
function smallTerrain(): DEM {
  // Each height is column plus row, so column 7 of row 4 holds 11, and a part can be matched with
  // the whole by its values.
  const data = new Float32Array(10_000).map((_, n) => (n % 100) + Math.floor(n / 100))
  const extent = { xll: 118, xur: 118.1, yll: 31, yur: 31.1 }
  return new DEM(100, 100, data, { ...extent, cellSize: 111, name: '小地形（选区）' })
}

/** Chooses files as the user does in the system's dialog. */
async function chooseFiles(id: string, urls: string[]) {
  const files = new DataTransfer()
  for (const url of urls) {
    const name = new URL(url, location.href).pathname.split('/').at(-1)!
    files.items.add(new File([await (await fetch(url)).blob()], name))
  }
  const chooser = $<HTMLInputElement>(id)
  // Setting the files from a script fires no event, so the change event has to be sent by hand.
  chooser.files = files.files
  chooser.dispatchEvent(new Event('change', { bubbles: true }))
}

beforeAll(async () => {
  await openWorkbench()
  press('btnStart')
  openDataWindow('shp')
  setDEM(smallTerrain())
  await recompute()
})

test('areas keep their names when records of the table are deleted or without a shape', async () => {
  await chooseFiles('shpInput', [table, shapes])
  await expect.poll(status).toBe('已载入边界：4 个要素')
  const names = [...$<HTMLSelectElement>('shpFeature').options].map((option) => option.text)
  // featureLabels falls back to the number in the list, as in 要素 2, when a record gives no text at
  // all, as a deleted one does.
  expect(names).toEqual(['甲县', '要素 2', '丙县', '0005'])
  expect($('shpStat').textContent).toMatch(/^共 4 个.*范围 118\.\d+~\d+\.\d+°E.*按经纬度对应/)
})

test('the terrain is clipped to an area with a hole, and an area elsewhere is refused', async () => {
  const whole = S.dem!
  S.layers[S.cur].locked = true
  press('btnShpClip')
  expect(status()).toContain('已锁定')
  S.layers[S.cur].locked = false
  press('btnShpClip')
  await expect.poll(status).toMatch(/^已按边界裁剪：\d+ × \d+ 格网/)
  await expect.poll(isBusy).toBe(false)
  const { dem } = S
  // clipDEMByRings takes the bracketed end off the old name before it adds the label, so brackets
  // do not pile up from cut to cut.
  expect(dem!.name).toBe('小地形（甲县）')
  expect(status()).toContain(`界内 ${fmtInt(dem!.valid)} 点`)
  // cropDEM rounds the box outward to whole cells, so a box some 60 cells wide may come out up to
  // two cells wider.
  expect([dem!.cols, dem!.rows].every((side) => side >= 60 && side <= 62)).toBe(true)
  // A cell is 0.1° / 100 = 0.001°, so the shift of an edge divided by that counts the rows or
  // columns cut away. Rounding takes off the float error.
  const north = Math.round((whole.yur! - dem!.yur!) / 0.001)
  const west = Math.round((dem!.xll! - whole.xll!) / 0.001)
  expect(dem!.get(5, 5)).toBe(whole.get(5 + west, 5 + north))
  // This cell lies in the hole of the area and is emptied, while the one eight columns to the west
  // is still inside.
  expect(dem!.get(30, 30)).toBeNaN()
  expect(dem!.get(22, 30)).not.toBeNaN()

  $<HTMLSelectElement>('shpFeature').value = '3'
  press('btnShpClip')
  await expect.poll(status).toBe('边界裁剪失败：边界与 DEM 范围没有交集')
  // The error is thrown before a new DEM is made, so the very same object must still be there.
  expect(S.dem).toBe(dem)
})

test('a frame of a few cells is refused with its size, and a press takes it away', () => {
  const { dem } = S
  // The corners run from right to left and from bottom to top, as a drag may leave them: 20 − 17 =
  // 3 columns and 34 − 32 = 2 rows, both below the least of 4.
  S.boxSel = { x0: 20, y0: 34, x1: 17, y1: 32 }
  cropToSelection()
  expect([S.dem, status()]).toEqual([dem, '选区太小（3×2 个 DEM 格网），请拖一个更大的矩形'])
  syncBoxUI()
  const isOffered = () => ['btnCrop', 'btnClearBox'].map((id) => !$<HTMLButtonElement>(id).disabled)
  expect(isOffered()).toEqual([true, true])
  $('btnClearBox').click()
  expect([S.boxSel, isOffered()]).toEqual([undefined, [false, false]])
})

test('each area is cut from the whole terrain, whatever was cut before', async () => {
  const cut = async (area: string) => {
    const before = S.dem
    $<HTMLSelectElement>('shpFeature').value = area
    press('btnShpClip')
    // A new object in S.dem shows that this cut is done; the toast could still be that of the cut
    // before.
    await expect.poll(() => S.dem !== before && !isBusy()).toBe(true)
    return [...S.dem!.data]
  }
  const first = await cut('0')
  expect(await cut('2')).not.toEqual(first)
  // Had a cut started from the part that the last one left, area 0 would now lack the heights that
  // area 2 had removed.
  expect(await cut('0')).toEqual(first)
  $('btnShpClear').click()
  expect([S.shp, $('shpBox').hidden]).toEqual([undefined, true])
})

test('a frame cuts out what lies in it, also where cells are narrower than high', async () => {
  const heights = Float32Array.from({ length: 20_000 }, (_, n) => n % 200)
  // At 60° north a degree of longitude is half as long as one of latitude, so these cells of
  // 0.001° are twice as high as wide on the ground.
  const extent = { xll: 10, xur: 10.2, yll: 60, yur: 60.1 }
  setDEM(new DEM(200, 100, heights, { ...extent, cellSize: 111.32, inDegrees: true }))
  await recompute()
  const { dem: whole, work } = S
  const [x, y] = [work!.cols, work!.rows]
  // From the west, 0.25 × 0.2° gives the edge 10.05; from the north, 0.3 × 0.1° gives 60.07.
  S.boxSel = { x0: 0.8 * x, y0: 0.3 * y, x1: 0.25 * x, y1: 0.9 * y }
  cropToSelection()
  await expect.poll(() => S.dem !== whole && !isBusy()).toBe(true)
  const { xll, xur, yll, yur } = S.dem!
  // A precision of 2.5 allows 10^-2.5 / 2, or about 0.0016°, which leaves room for the rounding
  // outward by a cell.
  const edges = [10.05, 10.16, 60.01, 60.07].map((edge) => expect.closeTo(edge, 2.5))
  expect([xll, xur, yll, yur]).toEqual(edges)
  expect(status()).toContain(`（${S.dem!.cols}×${S.dem!.rows}）`)
})

test('areas are listed by the field that tells them apart, a name before a code', () => {
  const table = (rows: string[][]) => ({
    fields: ['AREA', '省', 'CODE', 'NAME'].map((name) => ({
      name,
      type: name === 'AREA' ? 'N' : 'C',
      len: 9,
    })),
    recs: rows.map(([province, code, name]) => ({
      ...{ AREA: `1${code}.5`, 省: province },
      ...{ CODE: code, NAME: name },
    })),
  })
  const rows = [
    ['江苏省', '320115', '江宁区'],
    ['江苏省', '320116', '六合区'],
    ['江苏省', '320117', '溧水区'],
  ]
  const feats = rows.map((_, record) => ({ record })) as ShapeFeature[]
  // NAME ranks 3 × 1 = 3, CODE 3 × 0.6 = 1.8 and 省, the same text in all rows, 1. AREA is numeric
  // and does not take part.
  expect(featureLabels(feats, table(rows))).toEqual(['江宁区', '六合区', '溧水区'])
  // Blank names count as no text, so NAME ranks 0 and CODE wins with 1.8 against 1 for 省.
  const unnamed = rows.map(([province, code]) => [province, code, ''])
  expect(featureLabels(feats, table(unnamed))).toEqual(['320115', '320116', '320117'])
})

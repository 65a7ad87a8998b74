/*
 * Drives one open workbench through choosing an area, loading its terrain and stopping a load, and
 * compares the status text and `S.dem` with known borders and land heights. `disturb` makes
 * services fail in chosen ways, and `asked` tells which addresses were requested. The order of the
 * tests matters: the first needs the failure that `beforeAll` provokes, and those that choose only
 * a county rely on the province and city that `chooseCounty` left selected. Tiles cached by one
 * test also stay for the next. The last test calls `cutMosaic` directly, without the page.
 */
import { createStore, set } from 'idb-keyval'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { allAreas, outline } from '../../../test/services/areas'
import { heightAt } from '../../../test/services/land'
import { asked, disturb } from '../../../test/services/own-services'
import { enter, openWorkbench, press } from '../../../test/workbench'
import { lat2ty, latOfPx, lon2tx } from '../../core/basics/geodesy'
import { fmtInt } from '../../core/basics/numbers'
import { openDataWindow } from '../../core/joints/data-window'
import { $ } from '../../core/markup/element'
import type { DEM } from '../../core/state/dem'
import { S } from '../../core/state/state'
import { terrainSize } from '../grid/ground-size'
import { fetchBorders } from './online-areas'
import { cutMosaic } from './online-dem'

const PROVINCE = '江苏省'
const city = allAreas().find((area) => area.parent === 320000)!
/**
 * Three different counties, because a tile that loaded once comes from the cache and no
 * disturbance reaches it any more.
 */
const [county, second, third] = allAreas().filter((area) => area.parent === city.code)

const status = () => $('cnStat').textContent ?? ''
const says = (words: string) =>
  expect.poll(status, { timeout: 30_000, interval: 20 }).toContain(words)

/** Chooses by the name that the list shows. */
function choose(list: string, name: string) {
  // The `!` below makes a name that isn't listed throw, so the list must be filled before this is
  // called.
  const options = [...$<HTMLSelectElement>(list).options]
  enter(list, options.find((option) => option.text === name)!.value)
}

async function chooseCounty() {
  choose('cnProv', PROVINCE)
  // Each wait lets the next list arrive before something is chosen from it.
  await says(`${PROVINCE}：9`)
  expect(status()).toMatch(/全省约 \d+ × \d+ km，每格约 \d+ m；选市县更细$/)
  choose('cnCity', city.name)
  await says(`${city.name}：9`)
  choose('cnCnty', county.name)
}

const isBusy = () => $('loading').classList.contains('show')

/** Presses the button and waits until the new terrain is shown. */
async function load(): Promise<DEM> {
  // A load puts a new DEM object in the state, so identity tells old from new. A load that fails
  // leaves the old one, and the poll then times out.
  const before = S.dem
  press('btnCnLoad')
  await expect.poll(() => S.dem !== before && !isBusy(), { timeout: 30_000 }).toBe(true)
  return S.dem!
}

/** Largest difference to the land, over cells all over the grid that have a height. */
function largestError(dem: DEM): number {
  const { xll, xur, yll, yur } = dem.geoInfo()!
  let largest = 0
  for (let j = 5; j < dem.rows; j += 31) {
    // Row 0 is the northernmost, so latitude falls as `j` grows; the 0.5 aims at the middle of a
    // cell.
    const lat = yur - ((j + 0.5) / dem.rows) * (yur - yll)
    for (let i = 5; i < dem.cols; i += 31) {
      const height = dem.get(i, j)
      const lon = xll + ((i + 0.5) / dem.cols) * (xur - xll)
      if (!Number.isNaN(height)) largest = Math.max(largest, Math.abs(height - heightAt(lon, lat)))
    }
  }
  return largest
}

beforeAll(async () => {
  indexedDB.deleteDatabase('dem-tile-cache-v1')
  // The refusal must be on screen before `beforeEach` lifts it, or the first test would have
  // nothing to recover from.
  await disturb({ only: 'areas_v3', status: 503 })
  await openWorkbench()
  press('btnStart')
  openDataWindow('cn')
  await vi.waitUntil(() => status().includes('行政区划加载失败'), 9000)
})

beforeEach(() => disturb({}))

test('the province list that failed at the start loads when it is opened', async () => {
  press('cnProv')
  await says('已加载 34 个省级行政区')
})

test('the borders of an area are those of its parts, or its own where it has none or nobody wants them', async () => {
  const cities = allAreas().filter(({ parent }) => parent === 320000)
  // `Promise.all` keeps this order: the parts, the province itself, and a county that has no parts
  // and so gives its own border.
  const borders = [
    fetchBorders('320000', true),
    fetchBorders('320000', false),
    fetchBorders(String(county.code), true),
  ]
  const names = (await Promise.all(borders)).map((areas) => areas.map(({ name }) => name))
  expect(names).toEqual([cities.map(({ name }) => name), [PROVINCE], [county.name]])
})

test('a district right below a province has no parts, and nobody is asked for them', async () => {
  choose('cnProv', '北京市')
  await says('北京市：9')
  expect(status()).toMatch(/^北京市：9 个市.*全市约 \d+ × \d+ km，每格约 \d+ m；选区县更细$/)
  // Starts a new record of requests, so that those made for the province's own list don't count
  // below.
  await disturb({})
  enter('cnCity', '0')
  await says('没有下级行政区')
  expect(status()).toMatch(/每格约 \d+ m$/)
  expect(await asked('bound')).toEqual([])
})

/** Leaves half a picture where the cache keeps the tile in the middle of the county. */
async function spoilCache() {
  const { west, east, south, north } = county
  // Zoom 11 has to be the one the load picks, which the test confirms with `z11`; at another zoom
  // the spoilt entry would never be read.
  const [column, row] = [lon2tx((west + east) / 2, 11), lat2ty((south + north) / 2, 11)]
  const store = createStore('dem-tile-cache-v1', 'tiles')
  await set(`11/${column}/${row}`, new Uint8Array([0x89, 0x50, 0x4e, 0x47]), store)
}

test('a county loads with its extent and heights, and a second time from the cache', async () => {
  await spoilCache()
  await chooseCounty()
  // Read before loading, because the load overwrites the status with its progress and result.
  const [, across, down, metres] = /约 (\d+) × (\d+) km，每格约 (\d+) m$/.exec(status())!
  const dem = await load()
  expect(status()).toMatch(new RegExp(`约 ${metres} m/格`))
  expect(status()).toContain(`${dem.cols}×${dem.rows} 格网`)
  expect(status()).toContain(`高程 ${fmtInt(dem.min)} ~ ${fmtInt(dem.max)} m`)
  const size = terrainSize(dem)
  expect(Math.abs(size.width / 1000 - Number(across))).toBeLessThan(1.5)
  expect(Math.abs(size.height / 1000 - Number(down))).toBeLessThan(1.5)
  const [width, height] = [size.width, size.height].map((metres) => fmtInt(metres / 1000))
  expect(status()).toContain(`（${width} × ${height} km`)
  const lons = outline(county).map(([lon]) => lon)
  const cell = (dem.xur! - dem.xll!) / dem.cols
  expect(dem.name).toBe(`${county.name} DEM`)
  // The cut takes whole pixels, rounded outwards, so an edge may lie up to about one cell beyond
  // the outline.
  expect(Math.abs(dem.xll! - Math.min(...lons))).toBeLessThan(2 * cell)
  expect(Math.abs(dem.xur! - Math.max(...lons))).toBeLessThan(2 * cell)
  expect(largestError(dem)).toBeLessThan(12)
  // Clipping to the border is on here, so the cells of the box outside the county have no height.
  expect(dem.invalid).toBeGreaterThan(0)
  expect(dem.source).toContain('z11')
  // The spoilt entry doesn't count as a failure: `cachedTile` drops it and the tile is downloaded.
  expect(status()).not.toContain('失败')

  await disturb({})
  await load()
  expect(await asked('terrarium')).toEqual([])
})

test('tiles that fail are missing and counted; a web page or half a picture is no tile', async () => {
  // The last number of a tile's address is its row, so the even rows get a web page. It arrives
  // with success, and only decoding rejects it.
  await disturb({ only: '/\\d+[02468]\\.png', page: true })
  choose('cnCnty', second.name)
  // Without clipping, a cell without height can only come from a missing tile or from the tile's
  // own data.
  enter('cnClip', false)
  const holed = await load()
  expect(status()).toMatch(/已载入.*，失败 \d+ 张/)
  expect(holed.invalid).toBeGreaterThan(holed.data.length / 5)

  // Failed tiles were not remembered, so they are requested again. A cut answer fails to decode
  // and the next attempt follows after 500 ms, which is why no hole remains.
  await disturb({ body: 'cut', times: 1 })
  const whole = await load()
  expect(whole.invalid).toBe(0)
  expect(largestError(whole)).toBeLessThan(40)
})

test('a service that refuses all tiles is not taken for a broken network', async () => {
  await disturb({ only: 'terrarium', status: 429 })
  choose('cnCnty', third.name)
  // `load` would wait in vain here, since no new terrain appears. The service's reason is told
  // only if every tile failed, so one cached tile would change the outcome.
  press('btnCnLoad')
  await says('请求太频繁')
  expect(status()).not.toContain('检查网络')
})

test('the button on the busy overlay stops the fetch', async () => {
  const before = S.dem
  // Only odd columns stall. The even ones must finish, because `fillMosaic` reports progress only
  // after a tile is done.
  await disturb({ only: '[13579]/\\d+\\.png', body: 'stalled' })
  choose('cnCnty', third.name)
  press('btnCnLoad')
  await says('获取高程瓦片')
  press('loadCancel')
  await says('已中止')
  expect(isBusy()).toBe(false)
  expect(S.dem).toBe(before)
})

test('rows of the terrain are evenly spaced in latitude, even over a province', () => {
  const [z, x0, y0] = [8, 212, 102]
  const world = 256 * 2 ** z
  // Each pixel holds the latitude of its own row, so a value read from the cut tells where it was
  // taken.
  const data = new Float32Array(512 * 1024).map((_, n) =>
    latOfPx(256 * y0 + Math.floor(n / 512) + 0.5, world),
  )
  const mosaic = { z, x0, y0, cols: 512, rows: 1024, data }
  const { cut, width, height, edges } = cutMosaic(mosaic, {
    west: 119,
    east: 120,
    south: 30.5,
    north: 34,
  })
  for (const share of [0.1, 0.5, 0.9]) {
    const row = Math.floor(share * height)
    const lat = edges.yur - ((row + 0.5) / height) * (edges.yur - edges.yll)
    // Three decimals allow 0.0005°, about a tenth of a tile row here. Taking rows evenly from the
    // mosaic would be off by roughly 0.017° in the middle of this box.
    expect(cut[row * width]).toBeCloseTo(lat, 3)
  }
})

/*
 * Turns what is ticked in the online panel, or a chosen file of points, into new layers and tells
 * the user how it went. `fetchTicked` leads a fetch: features of the ticked kinds come first, then
 * borders, and both results go through `landOn` with the page noted before the first request.
 * Waiting happens inside `whileCovered`, so cancelling rejects the step under way and ends up in
 * the `catch` of `fetchTicked`. The status below the button is shared: `tell` replaces it, while
 * the borders add a line to what the features left there.
 */
import { halfWidth } from '../../core/basics/full-width'
import { readNumber } from '../../core/basics/numbers'
import { readText } from '../../core/basics/read-text'
import { $, h } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import type { Feature } from '../../core/state/records'
import { reason, tip, toast } from '../../core/windows/messages'
import { hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { onFilesChosen } from '../../core/work/files'
import { type AskingPage, askingPage, landOn } from '../../core/work/landing'
import { type AreaName, fetchAreaNames, fetchBorders } from '../../terrain/online/online-areas'
import {
  addFeatureLayer,
  type FeatureLayer,
  featureLayers,
  removeAllFeatures,
} from '../features/feature-layer'
import { KINDS, kindName } from '../features/kinds'
import { toggleNaming } from '../features/name-tool'
import { nameAutomatically } from '../features/names'
import { areaChoices, areasNamed, borderFeatures } from './borders'
import { type Fetched, fetchFeatures, tilesOf } from './fetch-features'
import { cancelled } from './mirrors'
import type { Bounds } from './overpass'
import { type Points, pointsFromGeoJson, pointsFromTable } from './points'
import { limitBox, queryBox, reachesBeyondTerrain } from './query-box'
import { bringIntoView } from './show-layer'

const field = (id: string) => $<HTMLInputElement>(id)

type Part = Node | string
const line = (parts: Part[]): HTMLElement => h('div', {}, ...parts)
const bold = (text: string | number) => h('b', {}, text)

/** The lines that stand below the button. */
let told: HTMLElement[] = []

/**
 * Each argument becomes a line of its own. Without arguments it empties the status, as
 * `fetchTicked` does before it asks.
 */
function tell(...lines: Part[][]) {
  told = lines.map(line)
  $('olStat').replaceChildren(...told)
}

/** Layers that lie elsewhere are shown whole: `addFeatureLayer` switches their cut off. */
const isOnTerrain = ({ pinToId, featClip }: FeatureLayer) => !!pinToId && featClip !== false

const fail = (text: string) => tell([h('span', { class: 'failed' }, text)])

/** The names of all areas, for the list below the field. */
async function ensureAreaList(): Promise<AreaName[]> {
  const areas = await fetchAreaNames()
  const list = $('olAreaList')
  // Checked after the wait, not before it: a focus on the field and a fetch by name can both be
  // waiting for the names, and whichever comes second must not add the options again.
  if (!list.childElementCount) {
    // Worked out for the whole list at once, because a label depends on the others: two areas
    // called 鼓楼区 get their codes added, as in 鼓楼区（320106）. Labels and areas are then matched by
    // position.
    const choices = areaChoices(areas)
    list.append(...areas.map(({ adcode }, n) => h('option', { value: choices[n] }, adcode)))
  }
  return areas
}

async function offerAreas() {
  // Every focus on the field comes here. Once the list is filled it must leave the status alone,
  // which may hold the report of a fetch.
  if ($('olAreaList').childElementCount) return
  try {
    const areas = await ensureAreaList()
    tell(['已载入 ', bold(areas.length), ' 个行政区名称，可直接输入名称搜索。'])
  } catch (error) {
    // The list stays empty, so the next focus tries again.
    fail(`行政区列表拉取失败：${reason(error)}`)
  }
}

/** Runs what the user can cancel: the window is free at once, whatever comes later is dropped. */
async function whileCovered<T>(
  text: string,
  run: (signal: AbortSignal, say: (text: string) => void) => Promise<T>,
): Promise<T> {
  const stop = new AbortController()
  const busy = showLoading(text, () => stop.abort())
  try {
    const work = run(stop.signal, (words) => updateLoading(busy, words))
    // The race is what frees the window. `run` may ignore the signal, as the fetching of borders
    // does; its result is then dropped, and the caller gets the abort's reason as an error.
    return await Promise.race([work, cancelled(stop.signal)])
  } finally {
    hideLoading(busy)
  }
}

/** What the layer is called, by whether its kinds are of natural or human geography. */
function layerName(kinds: string[]): string {
  // Rivers with roads span two categories and give 在线要素, rivers alone give 水系. The caller has made
  // sure that `kinds` isn't empty.
  const categories = new Set(kinds.map((kind) => KINDS[kind].cat))
  const group = categories.size > 1 ? '在线要素' : categories.has('nat') ? '水系' : '人文要素'
  return `${group} ${new Date().toLocaleTimeString('zh-CN')}`
}

/** "河流 12 · 铁路 3" */
function countKinds(features: Feature[]): string {
  const counts = new Map<string, number>()
  for (const { kind } of features) counts.set(kind, (counts.get(kind) ?? 0) + 1)
  return [...counts].map(([kind, count]) => `${kindName(kind)} ${count}`).join(' · ')
}

const CUT = '（已按上限裁剪）'

function tellLayer({ name, feat: { items } }: FeatureLayer, fetched: Fetched, isCut: boolean) {
  const { places, failed } = fetched
  // Coordinates lie flat, longitude and latitude by turns, so half their number is the number of
  // places. `places` was counted before thinning: 900 fetched and 400 left read 顶点 900 → 400.
  const left = items.reduce((sum, { coords }) => sum + coords.length / 2, 0)
  const parts: Part[] = [countKinds(items)]
  if (isCut) parts.push(CUT)
  if (left < places) parts.push(`　顶点 ${places} → ${left}（已抽稀）`)
  if (failed) parts.push(h('span', { class: 'lacking' }, `　${failed} 块节点超时，已跳过`))
  tell(['已新建图层：', bold(name)], parts)
}

/**
 * From 104, 30 to 104.6, 30.3 it reads 104.000,30.000 ~ 104.600,30.300.
 */
function tellBox({ w, s, e, n }: Bounds, isCut: boolean, tiles: number) {
  const [from, to] = [
    [w, s],
    [e, n],
  ].map((corner) => corner.map((edge) => edge.toFixed(3)).join())
  const parts = [`查询范围 ${from} ~ ${to}`]
  if (isCut) parts.push(CUT)
  if (tiles > 1) parts.push(`　分 ${tiles} 块拉取`)
  tell(parts)
}

/** Why no features came: there are none, or the servers took too long to say so. */
function tellNothing(failed: number, isCut: boolean) {
  // Comes before the claim that there is nothing, which a gap can't prove. The count stands for
  // answers that were cut off: when a tile failed outright and no features came, `fetchFeatures`
  // has thrown that error instead.
  if (failed) {
    const text = '要素服务器超时，没有拉取到要素。过一会儿再试，或把范围缩小些'
    fail(text)
    return toast(text, 5200, true)
  }
  tell([`该范围内没有匹配的要素。${isCut ? CUT : ''}`])
  toast('该范围内没有匹配的要素，换个范围或类型试试', 3200)
}

/** Fetches features of these kinds into a layer of the page. False when nothing else is to follow. */
async function loadFeatures(page: AskingPage, kinds: string[]): Promise<boolean> {
  const region = queryBox(field('olBBox').value)
  if (!region) {
    toast('当前没有带经纬度配准的图层，无法确定范围', 3000, true)
    return false
  }
  // A limit that reads as 0 or not at all becomes 60 km.
  const { isCut, ...box } = limitBox(region, readNumber(field('olMaxKm').value) || 60)
  // Whoever asks for more than the terrain wants to see it.
  const whole = reachesBeyondTerrain(box)
  // Needed for its number alone; `fetchFeatures` divides the same box again and so reaches the
  // same count. A box of 60 by 60 km gives 3 by 3 tiles, as none may be longer than 28 km.
  const tiles = tilesOf(box).length
  tellBox(box, isCut, tiles)
  const text = '正在从 OpenStreetMap 拉取要素…'
  const fetched = await whileCovered(text, (signal, say) =>
    fetchFeatures(box, kinds, signal, (done, all) => {
      if (all > 1) say(`${text}（${done}/${all} 块完成）`)
    }),
  )
  const { features, failed } = fetched
  if (!features.length) {
    tellNothing(failed, isCut)
    // Finding nothing is no reason to stop: ticked borders still follow.
    return true
  }
  return landOn(page, '拉取到的要素', () => {
    const layer = addFeatureLayer(layerName(kinds), features, { whole })
    if (!layer) return
    tellLayer(layer, fetched, isCut)
    toast(`已拉取 ${features.length} 个要素，放入新图层`)
  })
}

/** The area that the fields mean, by its code or else by its name. */
async function chosenArea(): Promise<AreaName | undefined> {
  // A code wins and needs no list. The name beside it is then used for the title as it was typed,
  // and may be empty.
  const [typed, name] = ['olAdcode', 'olArea'].map((id) => field(id).value.trim())
  const adcode = halfWidth(typed)
  if (adcode) return { adcode, name }
  const found = areasNamed(await whileCovered('正在拉取行政区列表…', ensureAreaList), name)
  // Anything but a single match is left to the user, since a guess could fetch a district of the
  // same name in another province.
  if (found.length === 1) return found[0]
  const several = `有 ${found.length} 个「${name}」，请从下拉里选带编码的那一个`
  const text = found.length ? several : '没找到这个行政区，请从下拉里选一个或直接填行政区划代码'
  toast(text, 3600, true)
  return undefined
}

async function loadBorders(page: AskingPage) {
  const area = await chosenArea()
  if (!area) return
  const { adcode, name } = area
  const isCorrected = $<HTMLInputElement>('olFix').checked
  // No signal is passed on: cancelling ends the wait, but not the request.
  const areas = await whileCovered('正在拉取行政区边界…', () =>
    fetchBorders(adcode, $<HTMLInputElement>('olAreaSub').checked),
  )
  const features = borderFeatures(areas, isCorrected)
  if (!features.length) return toast('该行政区没有可用的边界数据', 3000, true)
  landOn(page, '拉取到的边界', () => {
    const layer = addFeatureLayer(`行政区边界 ${name || adcode}`, features, { srcCRS: 'gcj02' })
    if (!layer) return
    const parts: Part[] = ['已新建图层：', bold(layer.name), `（${features.length} 个面）`]
    if (isCorrected) parts.push('　已做 GCJ-02 → WGS-84 纠偏')
    if (isOnTerrain(layer)) parts.push('　已镶嵌到当前 DEM')
    // Added and not told anew, so that the report of the features fetched just before stays
    // readable.
    $('olStat').append(line(parts))
    bringIntoView(layer, true)
    toast(`已拉取 ${name || adcode} 的边界（${features.length} 个面）`)
  })
}

/** Fetches what is ticked, each into a layer of its own. */
async function fetchTicked() {
  const boxes = [...$('onlineSec').querySelectorAll<HTMLInputElement>('[data-kind]')]
  const kinds = boxes.filter(({ checked }) => checked).map(({ dataset }) => dataset.kind!)
  const withBorders = field('olBound').checked
  if (!kinds.length && !withBorders) return toast('请至少勾选一种数据', 2400)
  if (!window.Tolvane) {
    tip('网页版受浏览器跨域限制，OSM 数据源可能失败；桌面版无此限制', 4200)
  }
  tell()
  // Noted before the first wait, because the user may have moved on by the time the answers are
  // there. Both steps land with this same page.
  const page = askingPage()
  try {
    if (kinds.length && !(await loadFeatures(page, kinds))) return
    if (withBorders) await loadBorders(page)
  } catch (error) {
    // `abort()` without a reason rejects with a `DOMException` of this name, which tells a
    // cancelled fetch from a failed one.
    if (error instanceof DOMException && error.name === 'AbortError') {
      tell(['已取消拉取（已拉到的内容不保留）。'])
      return toast('已取消拉取', 2000)
    }
    const advice = window.Tolvane ? '' : '（网页版受跨域限制，请用桌面版）'
    const text = `拉取失败：${reason(error)}${advice}`
    fail(text)
    toast(text, 5200, true)
  }
}

const NO_COLUMNS = 'CSV 表头里没找到经纬度列（需要 lon / lng / 经度 与 lat / 纬度）'
const SWAPPED = '经度和纬度好像填反了，请核对'

/** Spreadsheets of every program begin in one of two ways. */
const isSpreadsheet = ([first, second]: Uint8Array) =>
  (first === 0x50 && second === 0x4b) || (first === 0xd0 && second === 0xcf)

/** The places of a file, which has at least one. */
async function readPoints(file: File): Promise<Points> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  // Judged by the first two bytes and not by the name, so a workbook that was merely renamed to
  // .csv is turned away too.
  if (isSpreadsheet(bytes)) throw new Error('这是电子表格：请在表格软件里另存为 CSV，再导入')
  const text = readText(bytes)
  // Either sign is enough: GeoJSON saved as .txt is known by its first bracket, and a broken
  // .geojson is still parsed, so that the user hears about the JSON and not about missing columns.
  const isJson = /\.(geo)?json$/i.test(file.name) || /^\s*[{[]/.test(text)
  const points = isJson ? pointsFromGeoJson(JSON.parse(text)) : pointsFromTable(text)
  if (!points) throw new Error(isJson ? '这个 GeoJSON 里没有 Point 要素' : NO_COLUMNS)
  if (points.features.length) return points
  // From here on there isn't one usable place, and the most telling reason goes first: exchanged
  // columns, then no rows with coordinates, then coordinates that can't be read.
  if (points.areSwapped) throw new Error(`没有可用的点：${SWAPPED}`)
  if (!points.leftOut) throw new Error('CSV 里没有可用的经纬度行')
  throw new Error(
    `没有可用的点：${points.leftOut} 处经纬度都无法识别（可写成 116.98 或 116°58′40″）`,
  )
}

/** Adds a layer with the places of a file. */
async function importPoints([file]: File[]) {
  const page = askingPage()
  try {
    const { features, leftOut, areSwapped } = await readPoints(file)
    landOn(page, `「${file.name}」`, () => {
      // Only the last ending goes: shops.csv becomes 点数据 shops.
      const layer = addFeatureLayer(`点数据 ${file.name.replace(/\.[^.]*$/, '')}`, features)
      if (!layer) return
      // Empty when every place was read and the columns look right; the message is then an
      // ordinary one, and its duration is left to `toast`.
      const doubts = [
        ...(leftOut ? [`另有 ${leftOut} 处经纬度无法识别，没有导入`] : []),
        ...(areSwapped ? [SWAPPED] : []),
      ]
      const parts: Part[] = ['已导入 ', bold(features.length), ' 个点，放入新图层']
      if (isOnTerrain(layer)) parts.push('，并已', bold('镶嵌'), '到当前 DEM（随 DEM 同步移动）')
      tell(parts, ...doubts.map((doubt) => [h('span', { class: 'lacking' }, doubt)]))
      bringIntoView(layer)
      const text = [`已导入 ${features.length} 个点，放入新图层`, ...doubts].join('。')
      toast(text, doubts.length ? 5200 : undefined, !!doubts.length)
    })
  } catch (error) {
    // `JSON.parse` throws a `SyntaxError` whose English words would not help the user. The errors
    // of `readPoints` itself are already worded for them.
    const text = error instanceof SyntaxError ? '导入失败：文件不是完整的 JSON' : reason(error)
    fail(text)
    toast(text, 4200, true)
  }
}

/** Names the current layer when it can be named, else the topmost that can. */
function nameNewest() {
  const layers = featureLayers()
  // The current layer counts only if it is among the feature layers. Without any such layer,
  // `undefined` is handed on.
  nameAutomatically(layers.find((layer) => layer === curLayer()) ?? layers.at(-1))
}

export function startOnlinePanel() {
  // Runs on a change of the box, not at the start: until then the markup decides whether the
  // fields are hidden.
  const showBorderFields = () => {
    $('olDatavBox').hidden = !field('olBound').checked
  }
  $('olBound').addEventListener('change', showBorderFields)
  $('olArea').addEventListener('focus', offerAreas)
  $('btnOlFetch').addEventListener('click', fetchTicked)
  $('btnOlClear').addEventListener('click', removeAllFeatures)
  $('btnOlLabel').addEventListener('click', toggleNaming)
  $('btnOlAutoLabel').addEventListener('click', nameNewest)
  $('btnOlPoi').addEventListener('click', () => $('olPoiInput').click())
  onFilesChosen('olPoiInput', importPoints)
}

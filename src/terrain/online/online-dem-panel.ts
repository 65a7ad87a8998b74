/*
 * Lets the user pick a province, city or county from three dependent lists and loads the terrain
 * of the finest area chosen. A choice in one list asks for the parts of that area and fills the
 * list below; the chosen area's boundary then goes to `fetchChinaDEM`, and the DEM to `setDEM`.
 * All list requests share one counter, so an answer counts only while no newer request has begun.
 * `startOnlineDem` connects the controls and must run once they are in the page.
 */
import { fmtInt } from '../../core/basics/numbers'
import { $, h } from '../../core/markup/element'
import type { DEM } from '../../core/state/dem'
import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { askingPage, landOn } from '../../core/work/landing'
import { terrainSize } from '../grid/ground-size'
import { setDEM } from '../layer/set-dem'
import { type Area, cnFetchAreas } from './online-areas'
import { expectTerrain, type FetchInfo, fetchChinaDEM } from './online-dem'

const COUNTRY = '100000'

/** One of the three lists, each of which shows the parts of what is chosen above it. */
interface Level {
  list: string
  /**
   * In the order of the options: an option's value is the index of its area here, so both have to
   * be replaced together, as `fillLevel` does.
   */
  areas: Area[]
  /** Stands for the whole area above. */
  whole?: string
}

/**
 * Without `whole` there is no blank entry, so a filled list has its first province chosen from the
 * start.
 */
const provinces: Level = { list: 'cnProv', areas: [] }
const cities: Level = { list: 'cnCity', areas: [], whole: '—（用省域范围）' }
const counties: Level = { list: 'cnCnty', areas: [], whole: '—（用市域范围）' }

/**
 * The value is empty for the entry that means the whole area above, and also for a list without
 * options. Either way the caller falls back to the level above.
 */
function chosen({ list, areas }: Level): Area | undefined {
  const { value } = $<HTMLSelectElement>(list)
  return value === '' ? undefined : areas[Number(value)]
}

function fillLevel(level: Level, areas: Area[]) {
  level.areas = areas
  const list = $<HTMLSelectElement>(level.list)
  const options = areas.map(({ name }, n) => h('option', { value: n }, name))
  list.replaceChildren(
    ...(level.whole ? [h('option', { value: '' }, level.whole)] : []),
    ...options,
  )
  list.disabled = !areas.length
}

function tell(...parts: (Node | string)[]) {
  $('cnStat').replaceChildren(...parts)
}

const failure = (text: string) => h('span', { class: 'failed' }, text)
const count = (areas: Area[]) => h('b', {}, areas.length)

/** The area that is chosen, and how fine its terrain is wanted. */
const chosenArea = () => chosen(counties) ?? chosen(cities) ?? chosen(provinces)
const fineness = () => ({
  zoomOpt: $<HTMLSelectElement>('cnZoom').value,
  budget: Number($<HTMLSelectElement>('cnSpeed').value),
})

/** What would be loaded now: "全省约 1,008 × 1,827 km，每格约 1,200 m；选市县更细". */
function sizeText(): string {
  const { name = '', geom, isLowest } = chosenArea() ?? {}
  if (!geom) return ''
  const { width, height, cellSize, isCoarse } = expectTerrain({ geom, ...fineness() })
  const [across, down] = [width, height].map((metres) => fmtInt(metres / 1000))
  // The last character of the name gives the unit, so 广东省 becomes 全省. The cell size is rounded to
  // two digits: 1234 turns into "1.2e+3", and the plus sign makes that 1200 again.
  const size = `全${name.at(-1)}约 ${across} × ${down} km，每格约 ${fmtInt(+cellSize.toPrecision(2))} m`
  // Smaller areas are suggested only where there are some to choose: not below a county, nor where
  // the service has no parts.
  const hasParts = isCoarse && !isLowest && !chosen(counties)
  return size + (hasParts ? `；选${/(市|特别行政区)$/.test(name) ? '区县' : '市县'}更细` : '')
}

/** Tells of the lists, and below that how large and how fine the terrain of the chosen area is. */
const tellChosen = (...parts: (Node | string)[]) => tell(...parts, h('br'), sizeText())

function tellSize() {
  const area = chosenArea()
  if (area) tell(area.name, sizeText())
}

/** The newest request for a list; the answer to an older one comes too late. */
let newest = 0

/** Loads the province list. A failure is told, and a click on the list tries again. */
async function cnInitProvinces() {
  const request = ++newest
  tell('正在加载省级行政区划…')
  try {
    const areas = await cnFetchAreas(COUNTRY)
    if (request !== newest) return
    fillLevel(provinces, areas)
    $('cnBadge').textContent = `${areas.length} 省`
    // The browser has chosen the first option by now, so `sizeText` speaks of this same province.
    const first = areas[0]?.name ?? ''
    tell('已加载 ', count(areas), ' 个省级行政区，请选择省份', h('br'), first, sizeText())
  } catch (error) {
    if (request !== newest) return
    tell(failure(`行政区划加载失败：${reason(error)}`), h('br'), '该功能需要联网。')
  }
}

/** Shows the parts of an area in the list below it. */
async function openArea(area: Area | undefined, level: Level, unit: string) {
  // Counted up even when no area is given, so that an answer still on its way for the former
  // choice can't fill the list.
  const request = ++newest
  // Emptied before the waiting: meanwhile `chosenArea` falls back to the area above instead of a
  // part of the former one.
  fillLevel(level, [])
  if (!area) return
  if (area.isLowest) return tellChosen(`${area.name}没有下级行政区，可以直接获取`)
  tellChosen(`正在加载 ${area.name} 的下级行政区…`)
  try {
    const parts = await cnFetchAreas(area.adcode)
    if (request !== newest) return
    // An area with the code of the opened one is no part of it. If nothing else came, the list
    // stays empty and disabled.
    const areas = parts.filter(({ adcode }) => adcode !== area.adcode)
    fillLevel(level, areas)
    tellChosen(`${area.name}：`, count(areas), unit)
  } catch (error) {
    if (request !== newest) return
    tellChosen(failure(reason(error)))
    // `fillLevel` disabled the empty list, and a disabled one takes no presses. Enabled again, it
    // loads anew when it is opened.
    $<HTMLSelectElement>(level.list).disabled = false
  }
}

function provinceChosen() {
  // The counties belong to a city of the former province. They go first, because `chosenArea`
  // prefers a county and the size told next would be that of the old one.
  fillLevel(counties, [])
  openArea(chosen(provinces), cities, ' 个市 / 直辖单位')
}

function cityChosen() {
  const city = chosen(cities)
  openArea(city, counties, ' 个区县')
  // Without a city `openArea` only empties the counties and tells nothing, so the fallback to the
  // province is told here.
  if (!city) tellChosen('将使用省域范围')
}

function cnSelected(): Area | undefined {
  const area = chosenArea()
  if (!area) toast('请先选择省份', 2600)
  return area
}

function tellLoaded(name: string, dem: DEM, { tiles, failed }: FetchInfo) {
  const size = terrainSize(dem)
  const [width, height] = [size.width, size.height].map((metres) => fmtInt(metres / 1000))
  const cell = Math.round(dem.cellSize)
  const [low, high] = [dem.min, dem.max].map(fmtInt)
  const missing = failed ? `，缺 ${failed} 块（共 ${tiles} 块），再点一次「获取」可补齐` : ''
  $('cnBadge').textContent = name
  tell(
    h('b', {}, name),
    ` 已载入：${dem.cols}×${dem.rows} 格网（${width} × ${height} km，约 ${cell} m/格）`,
    h('br'),
    `瓦片 ${tiles} 张${failed ? `，失败 ${failed} 张` : ''} · 高程 ${low} ~ ${high} m`,
  )
  toast(`已载入 ${name} DEM：${low}~${high} m${missing}`, failed ? 6000 : 2400)
}

async function loadArea() {
  const area = cnSelected()
  if (!area) return
  const { name, geom } = area
  if (!geom) return toast('该行政区缺少边界几何数据', 3000, true)
  const button = $<HTMLButtonElement>('btnCnLoad')
  button.disabled = true
  // Noted before the download, during which the user may turn to another page; `landOn` takes the
  // terrain back to this one.
  const page = askingPage()
  const abort = new AbortController()
  const busy = showLoading(`获取 ${name} 的高程数据…`, () => abort.abort())
  const onStat = (text: string) => {
    updateLoading(busy, `${name}：${text}`)
    tell(text)
  }
  try {
    const dem = await fetchChinaDEM({
      name,
      geom,
      ...fineness(),
      clipInside: $<HTMLInputElement>('cnClip').checked,
      signal: abort.signal,
      onStat,
    })
    // `setDEM` refuses such a DEM with a mere toast and returns, after which `tellLoaded` would
    // report success. Throwing leads to the failure message instead.
    if (!dem.valid) throw new Error('DEM 中没有有效高程数据')
    const isThere = landOn(page, `${name} DEM `, () => {
      setDEM(dem)
      tellLoaded(name, dem, dem.fetchInfo)
    })
    if (!isThere) tell(`${name} 没有载入：页面已经不在了`)
  } catch (error) {
    // Stopping the download also ends here as an error. The signal tells the two apart, so a stop
    // by the user isn't shown as a failure.
    const text = abort.signal.aborted ? '已中止' : `载入失败：${reason(error)}`
    tell(abort.signal.aborted ? text : failure(text))
    toast(text, 4200, !abort.signal.aborted)
  } finally {
    button.disabled = false
    hideLoading(busy)
  }
}

/** A list that is still empty, as after a start without network, loads when it is opened. */
function loadsWhenOpened(level: Level, load: () => void) {
  const list = $(level.list)
  const open = () => {
    // Once the list has areas, opening it asks for nothing.
    if (!level.areas.length) load()
  }
  list.addEventListener('pointerdown', open)
  list.addEventListener('keydown', open)
}

export function startOnlineDem() {
  loadsWhenOpened(provinces, cnInitProvinces)
  // The first province is chosen by the browser without a change event, so its cities are asked
  // for only when this list is opened.
  loadsWhenOpened(cities, () => chosen(provinces) && provinceChosen())
  loadsWhenOpened(counties, () => chosen(cities) && cityChosen())
  $('cnProv').addEventListener('change', provinceChosen)
  $('cnCity').addEventListener('change', cityChosen)
  // Nothing depends on these three but the size told; no list has to be loaded.
  for (const id of ['cnCnty', 'cnSpeed', 'cnZoom']) {
    $(id).addEventListener('change', tellSize)
  }
  $('btnCnLoad').addEventListener('click', loadArea)
  setTimeout(cnInitProvinces, 400)
}

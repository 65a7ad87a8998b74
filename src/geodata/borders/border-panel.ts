import { isComposed } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $, h, setText } from '../../core/markup/element'
import { reason, toast } from '../../core/windows/messages'
import { actOn, askingPage } from '../../core/work/landing'
import { type Area, cnFetchAreas, fetchBorders } from '../../terrain/online/online-areas'
import { borderLook } from './draw'
import { addBorders, borderSets, fitBorders, setBorders } from './sets'

const COUNTRY = '100000'
const WHOLE_PROVINCE = '全省（地级市界）'
const WHOLE_CITY = '全市（区县界）'

/** One of the three lists, each of which shows the parts of what is chosen above it. */
interface Level {
  id: string
  areas: Area[]
}

const provinces: Level = { id: 'bcProv', areas: [] }
const cities: Level = { id: 'bcCity', areas: [] }
const districts: Level = { id: 'bcDist', areas: [] }

const listOf = ({ id }: Level) => $<HTMLSelectElement>(id)

const chosen = (level: Level): Area | undefined =>
  level.areas.find(({ adcode }) => adcode === listOf(level).value)

/** `head` stands for the whole area above. */
function fill(level: Level, areas: Area[], head?: string) {
  level.areas = areas
  const options = areas.map(({ adcode, name }) => h('option', { value: adcode }, name))
  listOf(level).replaceChildren(...(head ? [h('option', { value: '' }, head)] : []), ...options)
}

/** Every area that the lists have shown, by its name: these can be found. */
const known = new Map<string, Area>()

const tell = (text: string) => setText($('bcBadge'), text)

const tellLoaded = () => tell(borderSets.length ? `${borderSets.length} 层边界` : '未加载')

/** The newest request for a list, and for borders: the answer to an older one comes too late. */
const newest = { list: 0, borders: 0 }

/** Why the last list could not be had. */
let whyNot = ''
/** Asks for it anew, while the one above it is there. */
let askAgain: (() => Promise<void>) | undefined

/** Another list is wanted: nobody waits for the last one any more. */
function dropRequest() {
  newest.list++
  askAgain = undefined
}

/** The areas below one. Nothing when they can't be had, or when nobody waits any more. */
async function partsFor(
  { adcode }: Pick<Area, 'adcode'>,
  failure: string,
  again?: () => Promise<void>,
) {
  dropRequest()
  const request = newest.list
  try {
    const areas = await cnFetchAreas(adcode)
    for (const area of areas) known.set(area.name, area)
    return request === newest.list ? areas : undefined
  } catch (error) {
    whyNot = reason(error)
    if (request !== newest.list) return undefined
    tell(failure)
    askAgain = again
    return undefined
  }
}

async function provinceChosen() {
  fill(cities, [], WHOLE_PROVINCE)
  fill(districts, [], WHOLE_CITY)
  const province = chosen(provinces)
  if (!province) return
  dropRequest()
  const parts = province.isLowest ? [] : await partsFor(province, '省数据不可用', provinceChosen)
  if (!parts) return
  if (parts.some(({ isLowest }) => !isLowest)) fill(cities, parts, WHOLE_PROVINCE)
  else if (parts.length) {
    // No cities stand between a municipality and its districts.
    fill(cities, [], WHOLE_CITY)
    fill(districts, parts, '请选择区县')
  }
  tell(`已选 ${province.name}`)
}

async function cityChosen() {
  fill(districts, [], WHOLE_CITY)
  dropRequest()
  const city = chosen(cities)
  const parts = city && !city.isLowest && (await partsFor(city, '市数据不可用', cityChosen))
  if (parts) fill(districts, parts, WHOLE_CITY)
}

/** Fills the lists that are empty, also after a failure. */
async function loadLists() {
  if (provinces.areas.length) return askAgain?.()
  const areas = await partsFor({ adcode: COUNTRY }, '省数据不可用')
  if (!areas) return
  fill(provinces, areas)
  await provinceChosen()
}

/** Loads an area, divided into its parts when it has any. The page that asked shows it whole. */
async function load({ adcode, name, isLowest }: Area, success: (count: number) => string) {
  const request = ++newest.borders
  const page = askingPage()
  tell('加载中…')
  try {
    const areas = await fetchBorders(adcode, !isLowest)
    if (request !== newest.borders) return
    const set = { key: adcode, label: name, areas, isShown: true }
    // In this order they are laid out once, for the view that they are seen in.
    actOn(page, () => fitBorders(areas))
    addBorders(set, $<HTMLInputElement>('bcStack').checked)
    toast(success(areas.length))
  } catch (error) {
    if (request !== newest.borders) return
    tell('加载失败')
    toast(`边界加载失败：${reason(error)}`, 3600, true)
  }
}

/** Fills empty lists first. False when that failed, which the user is told. */
async function hasLists(): Promise<boolean> {
  if (!provinces.areas.length) tell('加载中…')
  await loadLists()
  if (!provinces.areas.length) toast(`行政区划加载失败：${whyNot}`, 3600, true)
  return provinces.areas.length > 0
}

async function loadChosen() {
  const isThere = !!provinces.areas.length || (await hasLists())
  const area = chosen(districts) ?? chosen(cities) ?? chosen(provinces)
  if (area)
    return load(area, (count) => `已加载 ${area.name}：${count} 块（共 ${borderSets.length} 层）`)
  if (isThere) toast('先选一个省', 2200)
}

/** Finds an area by its name or a part of it. Of a province it opens the lists. */
async function find() {
  const text = $<HTMLInputElement>('bcFind').value.trim()
  if (!text || !(await hasLists())) return
  const area = known.get(text) ?? [...known.values()].find(({ name }) => name.includes(text))
  if (!area) {
    const advice = '先在省级下拉里选一个省，把它的市 / 区县拉进来再检索'
    return toast(`没找到「${text}」—— ${advice}`, 3600)
  }
  if (!provinces.areas.includes(area)) {
    return load(area, (count) => `已定位到 ${area.name}（${count} 块）`)
  }
  listOf(provinces).value = area.adcode
  await provinceChosen()
  if (chosen(provinces) === area) tell(`已定位到 ${area.name}，再点「加载边界」`)
}

/** The layer on data windows by which the lists are filled when theirs opens. */
export const withBorderLists = (below: (key: string) => void) => (key: string) => {
  below(key)
  if (key === 'boundary') loadLists()
}

/** The controls that say how borders look. */
const LOOK = ['bcColor', 'bcFill', 'bcFillOp', 'bcWidth', 'bcDash']

function takeLook() {
  const [stroke, fill, cover, width, dash] = LOOK.map((id) => $<HTMLInputElement>(id).value)
  Object.assign(borderLook, {
    stroke,
    fill,
    dash,
    width: Number(width),
    cover: Number(cover) / 100,
  })
  setText($('bcWidthV'), borderLook.width.toFixed(1))
}

function restyle() {
  takeLook()
  if (borderSets.length) redraw()
}

export function startBorderPanel() {
  fill(cities, [], WHOLE_PROVINCE)
  fill(districts, [], WHOLE_CITY)
  listOf(provinces).addEventListener('pointerdown', loadLists)
  listOf(provinces).addEventListener('change', provinceChosen)
  listOf(cities).addEventListener('change', cityChosen)
  $('bcLoad').addEventListener('click', loadChosen)
  $('bcFindGo').addEventListener('click', find)
  $('bcFind').addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !isComposed(event)) find()
  })
  $('bcClear').addEventListener('click', () => setBorders([]))
  for (const id of LOOK) $(id).addEventListener('input', restyle)
  takeLook()
  on('borders', tellLoaded)
}

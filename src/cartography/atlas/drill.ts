import { $, setText } from '../../core/markup/element'
import { type Area, boundaryRings, cnFetchAreas } from '../../terrain/online/online-areas'
import { type AtlasProvince, type AtlasSubArea, CN_ATLAS } from './base-data'
import { partWord, provBox, provinceOf } from './country'
import { paint } from './paint'
import { albers } from './projection'
import { labelPoint, ringPath } from './rings'
import { V } from './state'
import { applyView, fitBox } from './view-box'

const note = (text: string) => setText($('asNote'), text)

/** Shows the whole country again. */
export function resetView() {
  V.cur = [...CN_ATLAS.viewBox]
  V.drilled = ''
  CN_ATLAS.sub = undefined
  applyView()
  paint()
  note('拖动平移 · 滚轮缩放 · 双击省份下钻')
}

/** Places them as they come: that their datum is another can't be seen at this scale. */
function subAreaOf({ name, adcode, geom }: Area): AtlasSubArea[] {
  const rings = boundaryRings(geom)
    .filter((ring) => ring.length > 3)
    .map((ring) => ring.map(([lon, lat]) => albers(lon, lat)))
  if (!rings.length) return []
  const [x, y, a] = labelPoint(rings) ?? [0, 0, 0]
  return [{ n: name, ad: Number(adcode) || 0, d: ringPath(rings), x, y, a }]
}

/** The parts of each province by its code, for the whole run. */
const drillCache = new Map<number, AtlasSubArea[]>()

async function subAreasOf({ ad }: AtlasProvince): Promise<AtlasSubArea[]> {
  const known = drillCache.get(ad)
  if (known) return known
  const areas = (await cnFetchAreas(String(ad))).flatMap(subAreaOf)
  if (!areas.length) throw new Error('没有下一级行政区')
  drillCache.set(ad, areas)
  return areas
}

/** Raised by each request: only the newest one has its answer shown. */
let cityReq = 0

async function loadCities(province: AtlasProvince) {
  const request = ++cityReq
  const areas = await subAreasOf(province).catch((error) => {
    console.warn(`No parts of ${province.n}`, error)
    return undefined
  })
  if (request !== cityReq || V.drilled !== province.n) return
  CN_ATLAS.sub = areas
  paint()
  const word = partWord(province.n)
  note(
    areas
      ? `已加载「${province.n}」${areas.length} 个${word} · 双击空白处返回`
      : `已放大到「${province.n}」。${word}边界需要联网加载，当前不可用。`,
  )
}

/** Shows a province by itself, given by its full name, and loads its parts. */
export async function drill(name: string) {
  const province = provinceOf(name)
  if (!province) return
  V.cur = fitBox(provBox(province))
  V.drilled = name
  CN_ATLAS.sub = drillCache.get(province.ad)
  applyView()
  paint()
  note(`已下钻到「${name}」，正在加载${partWord(name)}边界…`)
  await loadCities(province)
}

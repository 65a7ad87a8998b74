/*
 * Shows how the current layer lies against the others on its page, and lets the user move, match,
 * correct or pin it. The handlers change the layer and then announce 'layers' or 'terrain'; both
 * lead back to `syncAlignUI`, which writes the panel anew from the layers. The list of bases is
 * itself state: the chosen base is kept nowhere but in its value. Undo has to be recorded before a
 * layer is changed, by the handler or through `editInSeries`.
 */
import checkSvg from 'lucide-static/icons/circle-check.svg?raw'
import { readNumber } from '../core/basics/numbers'
import { deb } from '../core/basics/timing'
import { isBeingTyped } from '../core/input/typing'
import { announce, on } from '../core/joints/announce'
import { redraw } from '../core/joints/redraw'
import { $, h } from '../core/markup/element'
import { icon } from '../core/markup/markup'
import { curLayer, findLayerById, pageLayers } from '../core/state/layers'
import { type Layer, S } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { runBusy } from '../core/work/busy'
import { correctDatum, isDatumCorrected } from '../mapview/tools/datum'
import { editInSeries } from '../mapview/undo/edit-series'
import { pushUndo } from '../mapview/undo/history'
import { autoAlignLayer } from '../terrain/layer/auto-align'
import { type Offset, ownCells } from './layer-places'

const field = (id: string) => $<HTMLInputElement>(id)
const bold = (text: string) => h('b', {}, text)

/** The layers of the page that know their place on the globe. */
function geoRefCandidates(): Layer[] {
  return pageLayers(S.curPage).filter((layer) => layer.work?.geo)
}

/** The layer that another one is matched with: the chosen one, else the lowest. */
function alignBaseLayerFor(layer: Layer | undefined): Layer | undefined {
  const others = geoRefCandidates().filter((other) => layer && other !== layer)
  // The list gives text while ids are numbers; the placeholder's empty value becomes 0. Whatever
  // is found must still be among `others`, so a choice left from another page falls back to the
  // first candidate.
  const chosen = findLayerById(Number(field('alignBaseSel').value))
  return chosen && others.includes(chosen) ? chosen : others[0]
}

function renderBases(layer: Layer | undefined) {
  const list = field('alignBaseSel')
  // Has to be read before the options are replaced, since the choice lives in the list and would
  // be lost with them.
  const base = alignBaseLayerFor(layer)
  const others = geoRefCandidates().filter((other) => other !== layer)
  const options = others.map(({ id, name }) => h('option', { value: id }, name))
  if (!options.length) options.push(h('option', { value: '' }, '（本页暂无可用基准图层）'))
  list.replaceChildren(...options)
  if (base) list.value = String(base.id)
}

/**
 * Rounds to two decimals without trailing zeros: 1.236 gives "1.24", 2.5 gives "2.5", and a
 * missing offset gives "0".
 */
const decimals = (value: number | undefined) => String(Math.round((value ?? 0) * 100) / 100)

/** Shows the offset, but not in a field that somebody is typing into. */
function renderOffset({ align }: Layer) {
  const show = (id: string, value: number | undefined) => {
    if (!isBeingTyped(field(id))) field(id).value = decimals(value)
  }
  show('alignDx', align?.dx)
  show('alignDy', align?.dy)
}

function hintFor(layer: Layer): (Node | string)[] {
  if (!layer.work) return ['当前图层还没有数据。']
  if (!layer.work.geo) {
    return [
      '当前图层',
      bold('没有经纬度配准信息'),
      '（DEM 缺少 xllcorner/yllcorner，或数据本身不含地理坐标），无法与其它图层按地理位置对齐。请改用带经纬度的 DEM。',
    ]
  }
  const base = alignBaseLayerFor(layer)
  if (!base) {
    return ['本页还没有可作基准的图层（需要另一份', bold('带经纬度配准'), '的 DEM）。']
  }
  const advice = '。接缝错位时点「自动配准」，再用偏移量微调（单位：格）。'
  return ['基准图层：', bold(base.name), advice]
}

/** The line of a layer that needs something; nothing for others. */
function needOf(layer: Layer): HTMLElement[] {
  const { name, work, feat } = layer
  const title = h('span', {}, name)
  if (work && !work.geo) return [h('li', {}, title, bold('缺经纬度'))]
  // Terrain that knows its place ends here, as do features already pinned.
  if (!feat || isPinned(layer)) return []
  const pin = { type: 'button', class: 'btn', onclick: () => pinFeatures(layer) }
  return [h('li', {}, title, h('b', { class: 'loose' }, '未镶嵌'), h('button', pin, '镶嵌'))]
}

/** The layers that can't be laid over others by their place, and features that follow no terrain. */
function renderNeeds() {
  const lines = pageLayers(S.curPage).flatMap(needOf)
  const good = h('li', { class: 'good' }, icon(checkSvg), '本页全部图层都已正确配准 / 镶嵌')
  $('alignNeedList').replaceChildren(...(lines.length ? lines : [good]))
}

/** Brings the panel in line with the current layer and its page. */
function syncAlignUI() {
  const layer = curLayer()
  renderBases(layer)
  // Comes before the return below because it concerns the whole page, which may have needs even
  // when no layer is current.
  renderNeeds()
  if (!layer) return
  renderOffset(layer)
  $('alignHint').replaceChildren(...hintFor(layer))
}

/**
 * An id alone isn't enough: the layer it names must still be found and have its geo data.
 * Otherwise the features are listed as loose again.
 */
const isPinned = ({ pinToId }: Layer) => !!findLayerById(pinToId)?.work?.geo

/** Has features follow the current terrain from now on. */
function pinFeatures(layer: Layer) {
  // Read at the press, so the features go to the terrain that is current then, not when the button
  // was drawn.
  const terrain = curLayer()
  if (!terrain?.work?.geo) {
    return toast('请先选中一个带经纬度配准的 DEM 图层，再镶嵌', 3200)
  }
  pushUndo(layer)
  layer.pinToId = terrain.id
  announce('layers')
  redraw()
  toast(`已把「${layer.name}」镶嵌到「${terrain.name}」`, 2800)
}

/**
 * Records no undo step itself; each caller sees to that first.
 */
function moveLayer(layer: Layer, offset: Offset) {
  layer.align = offset
  announce('layers')
  redraw()
}

function matchTerrain(layer: Layer, base: Layer) {
  const found = autoAlignLayer(layer, base)
  if (!found) return toast('自动配准失败：两图层没有足够的重叠区域', 3200, true)
  const offset = ownCells(layer, base, found)
  // Recorded only once a match is found, so a failed attempt leaves no undo step that changes
  // nothing.
  pushUndo(layer)
  moveLayer(layer, offset)
  const way = `偏移 ${decimals(offset.dx)} / ${decimals(offset.dy)} 格`
  const likeness = `相关度 ${found.score.toFixed(3)}`
  toast(`已自动配准「${layer.name}」到「${base.name}」：${way}（${likeness}）`, 4200)
}

function autoAlign() {
  const layer = curLayer()
  if (!layer?.work?.geo) return toast('当前图层没有经纬度配准，无法自动配准', 2600, true)
  const base = alignBaseLayerFor(layer)
  if (!base) return toast('需要一个带经纬度配准的基准图层', 2600)
  // Holds on to this layer and base, so the match keeps to them even if the selection changes
  // before it runs.
  const match = () => matchTerrain(layer, base)
  runBusy('正在用地形相关匹配自动配准…', match, '自动配准出错', 3600)
}

function resetOffset() {
  const layer = curLayer()
  if (!layer) return
  if (layer.align) {
    pushUndo()
    moveLayer(layer, { dx: 0, dy: 0 })
  }
  toast('已重置对齐偏移')
}

function takeOffset() {
  const layer = curLayer()
  const dx = readNumber(field('alignDx').value) ?? 0
  const dy = readNumber(field('alignDy').value) ?? 0
  // One edit can arrive up to three times, from the delayed input, change and focusout. The first
  // call moves the layer; later ones find the same numbers and stop here, without another undo
  // step or redraw.
  if (!layer || (dx === (layer.align?.dx ?? 0) && dy === (layer.align?.dy ?? 0))) return
  editInSeries(() => moveLayer(layer, { dx, dy }))
}

/** Moves a DEM that came in the offset datum of the Chinese map services to its place. */
function demFixGcj02() {
  const layer = curLayer()
  if (!layer?.dem?.geoInfo()) return toast('请先选中一个带经纬度配准的 DEM 图层', 3000)
  if (isDatumCorrected(layer)) {
    return toast('这个图层已经纠偏过了；错了用「撤销」回退，不要重复点', 3200)
  }
  pushUndo()
  // East and north are positive, in metres: -512.4 and 203.7 are reported as 512 m west and 204 m
  // north.
  const [east, north] = correctDatum(layer).map(Math.round)
  // The manual offset belonged to the old position, so the corrected layer starts without one.
  layer.align = undefined
  announce('terrain', layer)
  redraw()
  const way = `${east < 0 ? '西' : '东'}移 ${Math.abs(east)} m、${north < 0 ? '南' : '北'}移 ${Math.abs(north)} m`
  toast(`已按 GCJ-02 → WGS-84 纠偏「${layer.name}」：整体${way}。请对照底图与河流确认`, 5200)
}

export function startAlignPanel() {
  $('btnAutoAlign').addEventListener('click', autoAlign)
  $('btnAlignReset').addEventListener('click', resetOffset)
  $('btnDemGcj').addEventListener('click', demFixGcj02)
  $('alignBaseSel').addEventListener('change', syncAlignUI)
  for (const id of ['alignDx', 'alignDy']) {
    // Waits for a pause of 120 ms in the typing; the events below take the value at once when the
    // field is left.
    field(id).addEventListener('input', deb(takeOffset, 120))
    for (const end of ['change', 'focusout']) field(id).addEventListener(end, takeOffset)
  }
  on('layers', syncAlignUI)
  on('terrain', syncAlignUI)
  syncAlignUI()
}

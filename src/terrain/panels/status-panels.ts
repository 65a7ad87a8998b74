/*
 * Writes the contour, viewshed and terrain texts for the current layer. `updatePanels` fetches
 * that layer once and hands it to three renderers, which also cope with a missing layer or missing
 * results, so it can run at any moment. It runs at the start and whenever layers or terrain are
 * announced; code that changes results without such an announcement has to call it.
 */
import { fmt, fmtInt, fmtStep, inMetres } from '../../core/basics/numbers'
import { on } from '../../core/joints/announce'
import { $, h, setText } from '../../core/markup/element'
import { renderFacts } from '../../core/markup/facts'
import { curLayer, isLayerShown } from '../../core/state/layers'
import type { Contours, Viewshed, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { smoothGrid } from '../contours/contours'
import { syncBoxUI } from '../cut/crop'
import { ifAssumed } from '../grid/ground-size'
import { demFacts, lineCount, terrainFacts } from './terrain-facts'

/** Segments above which a map gets hard to read and slow to move. */
const MANY_SEGMENTS = 120_000

const metres = (interval: number) => `${fmtStep(interval, interval)} m`
const bold = (text: string | number) => h('b', {}, text)

/** Other layers whose contours lie on the same page. */
function neighbours(layer: Layer): Contours[] {
  // A layer counts only if it is shown and its contours are switched on; one without computed
  // contours adds nothing.
  return S.layers
    .filter((other) => other !== layer && isLayerShown(other) && other.sub.ct)
    .flatMap(({ contours }) => contours ?? [])
}

function contourTexts(layer: Layer, contours: Contours): HTMLElement[] {
  const { interval, base, top, count } = contours
  const range = [base, top].map((level) => fmtStep(level, base, interval)).join(' ~ ')
  const size = ` 条等高线，等值线段 ${fmtInt(count)} 个；高程范围 ${range}\u00a0m`
  const texts = [
    h('p', {}, '等高距 ', bold(metres(interval)), ' · 共 ', bold(lineCount(contours)), size),
  ]
  // Exactly 120,000 segments is not yet too many. `renderContours` uses the same limit to show the
  // row `ctDenseRow`, so both must change together.
  if (count > MANY_SEGMENTS) {
    const advice = `（${fmtInt(count)} 条）：图面会非常密，拖动也更容易卡。建议调大等高距。`
    texts.push(h('p', { class: 'too-dense' }, bold('线段过多'), advice))
  } else texts.push(h('p', {}, '等高线为 ', bold('SVG 矢量图形'), '，任意缩放均清晰'))
  const others = neighbours(layer)
  if (others.length) {
    // Equal intervals are named once, while the number of layers counts them all: 10, 10 and 20 m
    // give two intervals for three layers.
    const intervals = [...new Set(others.map((other) => metres(other.interval)))].join(' / ')
    const advice = `个图层也在画等高线（${intervals}）—— 图上会同时出现几套线，看着就会特别密。可在右侧图层栏逐层关掉或统一等高距。`
    texts.push(h('p', {}, '本页另有 ', bold(others.length), ` ${advice}`))
  }
  return texts
}

function renderContours(layer: Layer | undefined) {
  const contours = layer?.contours
  setText($('ctBadge'), contours ? `${lineCount(contours)} 条` : '无')
  $('ctDenseRow').hidden = !contours || contours.count <= MANY_SEGMENTS
  // Three cases: contours to describe, a working grid that gave none, and no terrain yet.
  if (layer && contours) $('ctStat').replaceChildren(...contourTexts(layer, contours))
  else if (layer?.work) setText($('ctStat'), '无可绘制的等高线')
  else setText($('ctStat'), '载入地形后，这里显示等高线的条数和高程范围。')
}

function viewshedTexts({ eObs, hObs, R, visN, hidN }: Viewshed, work: WorkGrid): HTMLElement[] {
  // Shares are of the cells that were judged, so 30 visible and 70 hidden give 30%. With no cells
  // at all the 1 prevents 0 / 0, and both shares are 0.
  const share = (cells: number) => `${fmt((100 * cells) / (visN + hidN || 1))}%`
  // `R` counts cells: 200 of them at 30 m make 6000 m.
  const radius = fmtInt(R * work.cellSize)
  return [
    h(
      'p',
      {},
      '观察点高程 ',
      bold(inMetres(eObs)),
      `（+${inMetres(hObs)}）· 半径 ${radius} m${ifAssumed(work.dem)}`,
    ),
    h('p', {}, '可见 ', bold(share(visN)), `\u3000不可见 ${share(hidN)}`),
  ]
}

function renderViewshed(layer: Layer | undefined) {
  const place = $('vsStat')
  // The radius needs the grid's cell size, so a viewshed without a working grid is not described.
  if (layer?.viewshed && layer.work) {
    place.replaceChildren(...viewshedTexts(layer.viewshed, layer.work))
  } else setText(place, layer?.observer ? '观察点处没有高程数据' : '尚未设置观察点')
}

function renderTerrain(layer: Layer | undefined) {
  const { dem, work, contours } = layer ?? {}
  $('demSec').hidden = $('terrSec').hidden = !dem || !work
  // Both sections are hidden by now, so their old facts may stay in place.
  if (!layer || !dem || !work) return
  renderFacts('demInfo', demFacts(dem))
  // Slopes are taken from the grid the lines were drawn on. Without contours the same smoothing
  // setting is applied here, so the slope still fits the map.
  renderFacts(
    'terrainStat',
    terrainFacts(dem, contours?.grid ?? smoothGrid(work, layer.settings.ctSmooth), contours),
  )
}

/** Brings all status texts in line with the current layer. */
export function updatePanels() {
  const layer = curLayer()
  renderContours(layer)
  renderViewshed(layer)
  renderTerrain(layer)
  syncBoxUI()
}

export function startStatusPanels() {
  // Announcements only cover later changes; the call at the end fills the panels for the state as
  // it is now.
  on('layers', updatePanels)
  on('terrain', updatePanels)
  updatePanels()
}

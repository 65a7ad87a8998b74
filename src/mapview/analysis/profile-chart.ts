import { clamp, fmtInt } from '../../core/basics/numbers'
import { $, mk } from '../../core/markup/element'
import type { Profile, ProfileSample } from '../../core/state/records'
import { S } from '../../core/state/state'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { type Chart, type ChartFrame, chartText, drawGround, heightRange, openChart } from './chart'
import { PF_MAIN, pfDist } from './profile'

/** Above the plot there is room for the name of the summit, and over it for what is shown. */
const MARGINS = { left: 52, right: 16, top: 30, bottom: 26 }

/** Shows the whole line without exaggeration. */
export function pfViewReset() {
  S.pfX0 = 0
  S.pfX1 = 1
  S.pfYExag = 1
}

/** Zooms along the line; the place `fx` of the plot, 0 to 1, stays where it is. */
export function pfZoomAt(fx: number, factor: number) {
  const shown = S.pfX1 - S.pfX0
  const width = clamp(shown / factor, 0.001, 1)
  if (width >= 0.999) return pfViewReset()
  const place = clamp(fx, 0, 1)
  S.pfX0 = clamp(S.pfX0 + place * (shown - width), 0, 1 - width)
  S.pfX1 = S.pfX0 + width
}

/** Stretches the heights. */
export function pfYScale(factor: number) {
  S.pfYExag = clamp((S.pfYExag || 1) * factor, 0.2, 40)
}

/** How far across the plot the pointer is, 0 to 1. */
export function placeInPlot(event: MouseEvent): number {
  const box = $('pfChart').getBoundingClientRect()
  const width = Math.max(10, box.width - MARGINS.left - MARGINS.right)
  return clamp((event.clientX - box.left - MARGINS.left) / width, 0, 1)
}

/** The sample at a place of the plot; they stand at equal distances. */
export function sampleAt({ pts }: Profile, place: number): ProfileSample {
  const fraction = S.pfX0 + place * (S.pfX1 - S.pfX0)
  return pts[clamp(Math.round(fraction * (pts.length - 1)), 0, pts.length - 1)]
}

function shownSamples({ pts }: Profile): ProfileSample[] {
  const last = pts.length - 1
  return pts.slice(Math.floor(S.pfX0 * last), Math.ceil(S.pfX1 * last) + 1)
}

/**
 * Heights at the bottom and top of the plot. What is shown fills it, unless it is exaggerated; below the
 * lowest place there is room for its name.
 */
function shownHeights(profile: Profile): [low: number, high: number] {
  let [low, high] = heightRange(shownSamples(profile))
  if (low > high) [low, high] = [profile.eMin, profile.eMax]
  const middle = (low + high) / 2
  const half = Math.max((high - low) / 2, 0.5) / Math.max(0.1, S.pfYExag)
  return [middle - half * 1.45, middle + half * 1.05]
}

/** Marks the highest or the lowest place of the line, unless it is zoomed out of the plot. */
function drawExtreme(chart: Chart, point: ProfileSample, name: 'hi' | 'lo') {
  const { drawing: host, left, top, width, height } = chart
  const x = chart.x(point.d)
  const y = chart.y(point.e)
  const right = left + width
  const isIn = x > left - 1e-6 && x < right + 1e-6 && y > top - 1e-6 && y < top + height + 1e-6
  if (!isIn) return
  const ring = { fill: '#fff', stroke: 'currentColor', 'stroke-width': 2 }
  mk('circle', { cx: x, cy: y, r: 3.6, class: name, ...ring }, host)
  const anchor = x < left + 40 ? 'start' : x > right - 40 ? 'end' : 'middle'
  const label = `${name === 'hi' ? '最高' : '最低'} ${fmtInt(point.e)} m`
  const isAbove = name === 'hi' || y > top + height - 18
  chartText(host, label, { x, y: isAbove ? y - 8 : y + 16, anchor, class: `mark ${name}` })
}

const HOVER_WIDTH = 96

function drawHover(host: Element, chart: Chart, { d, e }: ProfileSample) {
  const { drawing, left, top, width, height } = chart
  const x = chart.x(d)
  const line = { x1: x, x2: x, y1: top, y2: top + height, stroke: PF_MAIN }
  mk('line', { ...line, 'stroke-dasharray': '4 3' }, host)
  mk('circle', { cx: x, cy: chart.y(e), r: 3.6, fill: PF_MAIN }, host)
  const box = clamp(x - HOVER_WIDTH / 2, left, left + width - HOVER_WIDTH)
  const plate = { x: box, y: top, width: HOVER_WIDTH, height: 18, rx: 4, class: 'hover-plate' }
  mk('rect', plate, drawing)
  const text = `${fmtInt(e)} m · ${pfDist(d)}`
  chartText(drawing, text, { x: box + HOVER_WIDTH / 2, y: top + 13, class: 'hover-text' })
}

/** What lies outside the plot is cut off: a zoomed line runs on beyond it. */
function plotGroup({ drawing, left, top, width, height }: Chart): SVGGElement {
  const clip = mk('clipPath', { id: 'pfClipRect' }, drawing)
  mk('rect', { x: left, y: top, width, height }, clip)
  return mk('g', { 'clip-path': 'url(#pfClipRect)' }, drawing)
}

function drawCaptions({ drawing, left, top, width, height }: Chart, distances: number[]) {
  chartText(drawing, `沿剖面线水平距离${ifAssumed(S.dem)}`, {
    x: left + width / 2,
    y: top + height + 24,
  })
  if (S.pfX1 - S.pfX0 >= 0.999) return
  const text = `显示 ${pfDist(distances[0])} ~ ${pfDist(distances[1])}`
  chartText(drawing, text, { x: left + width, y: 11, anchor: 'end' })
}

/** Draws the current layer's profile as far as it is zoomed in. */
export function drawPfChart() {
  const drawing = $('pfChart') as unknown as SVGSVGElement
  drawing.replaceChildren()
  const profile = S.profileResult
  const { clientWidth: width, clientHeight: height } = drawing
  if (!profile || width < 60 || height < 50) return
  const distances: ChartFrame['distances'] = [S.pfX0 * profile.dist, S.pfX1 * profile.dist]
  const heights = shownHeights(profile)
  const chart = openChart(drawing, { width, height, margins: MARGINS, distances, heights })
  const plot = plotGroup(chart)
  const last = profile.pts.length - 1
  const from = Math.max(0, Math.floor(S.pfX0 * last) - 2)
  drawGround(plot, chart, profile.pts.slice(from, Math.ceil(S.pfX1 * last) + 3), 'profile')
  drawExtreme(chart, profile.hi, 'hi')
  drawExtreme(chart, profile.lo, 'lo')
  const hover = S.pfHover as ProfileSample | undefined
  if (hover && Number.isFinite(hover.e)) drawHover(plot, chart, hover)
  drawCaptions(chart, distances)
}

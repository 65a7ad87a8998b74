import { fmt } from '../../core/basics/numbers'
import { on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $, h, mk, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import type { LineOfSight, SightLine, SightSample, WorkGrid } from '../../core/state/records'
import { isMadeOf } from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { globeOf } from '../../terrain/ground/round-earth'
import { computeLOS } from '../../terrain/ground/sight-line'
import { BLOCKED, CLEAR, TOOL_BLUE } from '../marks/style'
import { type Chart, chartText, drawGround, heightRange, openChart } from './chart'
import { type ChartWindow, chartWindow } from './chart-window'

/** Part of the height range that stays free above and below. */
const HEADROOM = 0.08

function heightsOf(sight: LineOfSight): [low: number, high: number] {
  const [ground, top] = heightRange(sight.pts)
  const low = Math.min(ground, ...sight.pts.map(({ line }) => line))
  const high = Math.max(top, sight.zA, sight.zB)
  const room = (high - low) * HEADROOM || 1
  return [low - room, high + room]
}

function drawSightLine(chart: Chart, { dist, zA, zB, blocked, worst, pts }: LineOfSight) {
  const { drawing, left, top, height } = chart
  const stroke = blocked ? BLOCKED : CLEAR
  if (worst) {
    const width = chart.x(worst.d) - left
    mk('rect', { x: left, y: top, width, height, fill: BLOCKED, opacity: 0.08 }, drawing)
  }
  const points = pts.map(({ d, line }) => `${chart.x(d).toFixed(1)},${chart.y(line).toFixed(1)}`)
  const look = { stroke, fill: 'none', 'stroke-width': 1.8, 'stroke-dasharray': '6 4' }
  mk('polyline', { points: points.join(' '), ...look }, drawing)
  mk('circle', { cx: chart.x(0), cy: chart.y(zA), r: 3.2, fill: TOOL_BLUE }, drawing)
  mk('circle', { cx: chart.x(dist), cy: chart.y(zB), r: 3.2, fill: TOOL_BLUE }, drawing)
  if (!worst) return
  const ring = { r: 4.5, fill: 'none', stroke: BLOCKED, 'stroke-width': 2 }
  mk('circle', { cx: chart.x(worst.d), cy: chart.y(worst.e), ...ring }, drawing)
}

/** Draws the ground between the two points and the line between their eyes. */
function drawLosProfile(sight: LineOfSight) {
  const drawing = $('losProfile') as unknown as SVGSVGElement
  const heights = heightsOf(sight)
  const chart = openChart(drawing, {
    width: drawing.clientWidth,
    height: drawing.clientHeight,
    margins: { left: 46, right: 12, top: 8, bottom: 28 },
    distances: [0, sight.dist || 1],
    heights,
  })
  drawGround(drawing, chart, sight.pts, 'sight')
  drawSightLine(chart, sight)
  const { left, top, width, height } = chart
  chartText(drawing, `水平距离${ifAssumed(S.dem)}`, { x: left + width / 2, y: top + height + 25 })
  const side = chartText(drawing, '高程 (m)', { x: 0, y: 0 })
  side.setAttribute('transform', `translate(10 ${top + height / 2}) rotate(-90)`)
}

const metres = (value: number, digits = 1) => `${fmt(value, digits)} m`

/** Metres by which a look lies below the straight line between its ends in the chart. */
const sagAt = ({ zA, zB, dist }: LineOfSight, { d, line }: SightSample) =>
  zA + (zB - zA) * (d / dist) - line

/** What blocks a line most: ground that a straight line would pass over only does so since the earth is round. */
export const obstacleOf = (sight: LineOfSight) =>
  sight.worst && sight.worst.over <= sagAt(sight, sight.worst) ? '地球的弯曲' : '地形'

/** What a height is of. Looks go over the sea, whether its floor is known or nothing at all. */
function groundAt(height: number, land: string): string {
  const isSea = height === 0 && S.work && S.work.dem.min !== 0 && globeOf(S.work).water === 0
  return `${isSea ? '海面' : land}高程 ${metres(height)}`
}

/** From so many metres on the chart shows that the look sinks. */
const LEAST_SAG = 10

function details(sight: LineOfSight): [label: string, text: string][] {
  const { worst, eA, eB, hA, hB, zA, zB, pts } = sight
  const sag = sagAt(sight, pts[pts.length >> 1])
  const curve = `海面是弯的，视线中段比两端连线低 ${metres(sag)}（已计大气折光）`
  return [
    ['A 点', `${groundAt(eA, '地面')}，观测高度 ${metres(hA)}，视线起点 ${metres(zA)}`],
    ['B 点', `${groundAt(eB, '地面')}，目标高度 ${metres(hB)}，视线终点 ${metres(zB)}`],
    worst
      ? [
          '最大遮挡点',
          `距 A ${metres(worst.d, 0)}${ifAssumed(S.dem) || ' '}处，${groundAt(worst.e, '地形')}，超出视线 ${metres(worst.over)}`,
        ]
      : ['结论', '全程地形均低于视线，可通视'],
    // Between two ends that lie on each other there is none.
    ...(sag >= LEAST_SAG ? ([['地球曲率', curve]] as [string, string][]) : []),
  ]
}

export let sightWindow: ChartWindow

function writeSight(sight?: LineOfSight) {
  if (!sight) return
  const { blocked, eA, eB, dist } = sight
  $('losVerdict').classList.toggle('blocked', blocked)
  const verdict = blocked
    ? `不通视 —— 视线被${obstacleOf(sight)}阻挡`
    : '通视 —— 两点之间无地形遮挡'
  setText($('losVerdictTxt'), verdict)
  const ends = `A(${metres(eA, 0)}) → B(${metres(eB, 0)})`
  setText($('losHead'), `${ends} · 水平距离 ${fmt(dist / 1000, 2)} km${ifAssumed(S.dem)}`)
  const lines = details(sight).map(([label, text]) => h('div', {}, h('b', {}, label), `　${text}`))
  $('losDetail').replaceChildren(...lines)
  drawLosProfile(sight)
}

/** Where a line of sight runs, and how high the eyes at its ends are. */
type Eyes = Omit<SightLine, 'blocked' | 'worst'>

/** Gives a layer this line of sight. Fails with a message for the user where an end has no height. */
export function reckonSight(layer: Layer, grid: WorkGrid, eyes: Eyes): LineOfSight {
  const { ax, ay, bx, by, hA, hB } = eyes
  const sight = computeLOS(grid, ax, ay, bx, by, hA, hB)
  const { blocked, worst } = sight
  layer.los = sight
  layer.losLine = { ...eyes, blocked, worst: worst && { ...worst } }
  return sight
}

/** Projects and undo steps bring the line alone. */
function bringSight(layer: Layer): LineOfSight | undefined {
  const { losLine, los, work } = layer
  if (!losLine || los || !work?.data) return losLine && los
  try {
    return reckonSight(layer, work, losLine)
  } catch {
    // The ground of an end is gone: the line stays without its panel.
    return undefined
  }
}

/** New heights of the eyes hold for the line that is there, too. A closed panel stays closed. */
function raiseEyes() {
  const layer = curLayer()
  if (!layer?.losLine || !layer.los || !layer.work?.data) return
  const { vsObsH: hA, vsTgtH: hB } = layer.settings
  reckonSight(layer, layer.work, { ...layer.losLine, hA, hB })
  sightWindow.follow()
  redraw()
}

export function startSightPanel() {
  sightWindow = chartWindow($('losPanel'), {
    name: 'sight',
    tool: 'los',
    line: 'losLine',
    closed: 'losClosed',
    resultOf: bringSight,
    write: writeSight,
  })
  on('settings', (ids, isMade) => {
    if (isMade && isMadeOf(ids, 'sight')) raiseEyes()
  })
  new ResizeObserver(() => S.los && drawLosProfile(S.los)).observe($('losProfile'))
}

import { inMetres } from '../../core/basics/numbers'
import { closesOnEscape } from '../../core/input/escape'
import type { PointerHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { renderFacts } from '../../core/markup/facts'
import type { DEM } from '../../core/state/dem'
import { curLayer } from '../../core/state/layers'
import type { Cell, Corners, Profile, ProfileSample } from '../../core/state/records'
import { S } from '../../core/state/state'
import { dropTip, tip, toast } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { chartText, drawGround, openChart } from '../../mapview/analysis/chart'
import { computeProfile, profileGrid, slopeText } from '../../mapview/analysis/profile'
import { pointOf, pointTool, startGesture, takesMap } from '../../mapview/hand/pointer'
import { fingersBefore } from '../../mapview/hand/touch'
import { cornerLists, setCorner } from '../../mapview/undo/corners'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { borrowFlatMap, returnFlatMap } from './flat-map'

let panel: FloatingWindow | undefined

/** The start of the line, once it is pressed; `undefined` while nobody is asked for points. */
let asked: (Corners<Cell> & { forget: () => void }) | undefined

const SIZE = { width: 560, height: 220, margins: { left: 52, right: 16, top: 16, bottom: 36 } }

/** Metres up to 2 km, then kilometres. */
const lengthText = (metres: number) =>
  metres > 2000 ? `${(metres / 1000).toFixed(2)} km` : `${Math.round(metres)} m`

function drawChart({ eMin, eMax }: Profile, known: ProfileSample[], length: number) {
  const pad = 0.08 * (eMax - eMin) || 10
  const heights: [number, number] = [eMin - pad, eMax + pad]
  const drawing = $('profChart') as unknown as SVGSVGElement
  const chart = openChart(drawing, { ...SIZE, distances: [0, length], heights })
  drawGround(drawing, chart, known, 'between')
  chartText(drawing, '高程 (m)', { x: 4, y: 10, anchor: 'start' })
  chartText(drawing, `距离${ifAssumed(S.dem)}`, {
    x: chart.left + chart.width / 2,
    y: SIZE.height - 6,
  })
}

function show(profile: Profile) {
  const known = profile.pts.filter(({ e }) => Number.isFinite(e))
  const length = known.at(-1)!.d
  const { eMin, eMax, climb, drop, slopeAvg } = profile
  drawChart(profile, profile.pts.slice(0, profile.pts.indexOf(known.at(-1)!) + 1), length)
  renderFacts('profFacts', [
    ['全长', lengthText(length) + ifAssumed(S.dem)],
    ['最高', inMetres(eMax)],
    ['最低', inMetres(eMin)],
    ['爬升', inMetres(climb)],
    ['下降', inMetres(drop)],
    ['平均坡度', slopeText(slopeAvg) + ifAssumed(S.dem)],
  ])
  panel?.open()
}

function stopAsking() {
  if (!asked) return
  asked.forget()
  asked = undefined
  dropTip()
  $('stage').classList.remove('picks-points')
}

/** The map is compared with the chart as long as that is open. */
function returnMap() {
  if (!asked && !panel?.isOpen()) returnFlatMap('profile')
}

/** Gives up asking for points. */
function cancel() {
  stopAsking()
  returnMap()
}

function closeChart() {
  panel?.close()
  returnMap()
}

/** Asks for two points on the map, and shows the ground between them. */
export function tolProfileStart() {
  if (!S.work?.data) return toast('先载入 DEM 数据', 2400)
  stopAsking()
  borrowFlatMap('profile')
  const forget = closesOnEscape($('stage'), () => {
    cancel()
    toast('已取消剖面工具', 1500)
  })
  asked = { pts: [], undone: [], forget }
  $('stage').classList.add('picks-points')
  tip('在地图上点击两点，生成地形剖面', 3000)
}

function takePoint({ x, y }: Cell) {
  if (!asked) return
  const [start] = asked.pts
  if (!start) {
    setCorner(asked, { x, y })
    return tip('起点已标记，点击终点', 2000)
  }
  const layer = curLayer()
  const grid = layer && profileGrid(layer)
  const profile = grid && computeProfile(grid, { ax: start.x, ay: start.y, bx: x, by: y })
  if (!profile) {
    asked.pts = []
    return toast('这两点之间没有高程，请重新点击起点', 3000)
  }
  stopAsking()
  show(profile)
}

/** The terrain that the points and figures belong to. */
let terrain: DEM | undefined

/** They don't hold for another one. */
function followTerrain() {
  if (S.dem === terrain) return
  terrain = S.dem
  if (asked) Object.assign(asked, { pts: [], undone: [] })
  closeChart()
}

/**
 * Another page is asked for its points anew. The chart goes with the map: a page that has none, or is seen in 3D,
 * has nothing to compare.
 */
function followPage() {
  cancel()
  if (S.mapHidden || S.view3d) closeChart()
}

/** Takes the two presses on the map; nobody else hears them. Two fingers zoom it, to find the place. */
export const profilePoints: PointerHandler = {
  press(event) {
    if (!asked || event.button !== 0 || fingersBefore(event).length || !takesMap(event))
      return false
    startGesture({ ...pointOf(event), event }, pointTool(takePoint))
    return true
  },
}

export function startClassProfile() {
  cornerLists.push(() => asked)
  panel = floatingWindow($('profPanel'), { name: 'class-profile', closed: returnMap })
  on('pupil gone', closeChart)
  for (const fact of ['layers', 'terrain'] as const) on(fact, followTerrain)
  // Whoever takes up another tool has given this one up.
  on('tool', cancel)
  on('page', followPage)
  // Nor are there points to press on a page that is turned to and seen in 3D.
  on('view', () => S.view3d && cancel())
}

import { plainLon } from '../../core/basics/geodesy'
import { fmt } from '../../core/basics/numbers'
import { on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import type { QueryPoint, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { keepBarFree } from '../../core/windows/bars'
import { tip } from '../../core/windows/messages'
import { pointTool } from '../hand/pointer'
import { draw2d, requestView } from '../view/frame'

const heightText = (e: number | undefined) => (e === undefined ? '无数据' : `${fmt(e, 1)} m`)

/** Degrees with the letter of their side of the globe: 120.1234°E. */
function degrees(value: number, [positive, negative]: string): string {
  return `${Math.abs(value).toFixed(4)}°${value >= 0 ? positive : negative}`
}

/** Longitude and latitude of a place in a grid. */
export function placeText(
  { geo, cols, rows }: WorkGrid,
  x: number,
  y: number,
): [lon: string, lat: string] {
  if (!geo) return ['—', '—']
  const lon = geo.xll + (x * (geo.xur - geo.xll)) / cols
  const lat = geo.yur - (y * (geo.yur - geo.yll)) / rows
  return [degrees(plainLon(lon), 'EW'), degrees(lat, 'NS')]
}

/** Shows the height and the place of a point of the current layer. */
function showPtBar({ x, y, e }: QueryPoint) {
  if (!S.work) return
  const [lon, lat] = placeText(S.work, x, y)
  setText($('ptElev'), heightText(e))
  setText($('ptLon'), lon)
  setText($('ptLat'), lat)
  $('ptBar').classList.add('show')
}

/** The layer that a class was told a height of. */
let told: Layer | undefined

/** What a class is told is for the moment: it goes with the next page or tool. */
function endTold() {
  if (!told || (S.tool === 'query' && S.layers.includes(told))) return
  told.queryPt = undefined
  told = undefined
  followLayer()
  requestView()
}

/** Reads the height that the DEM has under the pointer. Nothing happens beside the terrain. */
export function queryAt(x: number, y: number) {
  const { dem, cols = 0, rows = 0 } = S.work ?? {}
  if (!dem || x < 0 || y < 0 || x >= cols || y >= rows) return
  const height = dem.get(Math.floor((x / cols) * dem.cols), Math.floor((y / rows) * dem.rows))
  const point = { x, y, e: Number.isFinite(height) ? height : undefined }
  S.queryPt = point
  if (isInClass()) told = curLayer()
  draw2d()
  showPtBar(point)
  tip(`高程 ${heightText(point.e)}`)
}

function clearQueryPt() {
  S.queryPt = undefined
  $('ptBar').classList.remove('show')
  draw2d()
}

export const queryTool = pointTool(({ x, y }) => queryAt(x, y))

/** The bar belongs to the current layer. */
function followLayer() {
  if (S.queryPt) showPtBar(S.queryPt)
  else $('ptBar').classList.remove('show')
}

export function startPointQuery() {
  keepBarFree($('ptBar'))
  $('ptClose').addEventListener('click', clearQueryPt)
  on('layers', followLayer)
  on('terrain', followLayer)
  for (const fact of ['page', 'tool'] as const) on(fact, endTold)
}

/*
 * Lets the user outline an area corner by corner and turns it into a map symbol with a polygon.
 * The unfinished region lives in `S.symArea`: `begin` puts it there, `add` extends it, and both
 * `shape` for the flat map and the 3D painter draw from it. Finishing or dropping clears it, so a
 * region has to be begun before corners are taken.
 */
import { regionColors } from '../cartography/objects/region'
import type { AreaItem } from '../cartography/symbols/item'
import { symGet } from '../cartography/symbols/symbol-library'
import { curLayer } from '../core/state/layers'
import type { MapSymbol } from '../core/state/records'
import { S } from '../core/state/state'
import { tip, toast } from '../core/windows/messages'
import { addLayer, leaveWaiting } from '../mapview/hand/current-layer'
import { selectOnMap, setTool, setView } from '../mapview/hand/tools'
import { setCorner } from '../mapview/undo/corners'
import { pushUndo } from '../mapview/undo/history'
import { requestView } from '../mapview/view/frame'
import { demToScreen } from '../mapview/view/view'
import { refusesTools } from '../terrain/layer/locked'
import { type OverlayPainter, polyline, stroke } from '../terrain3d/overlay'
import { isSamePlace } from '../terrain3d/same-place'
import { beginHere, regionBegun } from './outline/begun'
import type { Outline } from './outline/outlines'

function begin({ id, name }: AreaItem) {
  leaveWaiting()
  if (refusesTools()) return
  if (S.view3d) setView('2d')
  setTool('select')
  S.symArea = { sym: id, ...beginHere() }
  requestView()
  tip(`面状「${name}」：在图上依次点击围出区域，双击 / 回车结束，Esc 取消`, 5000)
}

/** A ground cover of the symbol library fills the region that the user outlines next. */
export const outlineRegions = () => (item: AreaItem) => () => begin(item)

/** Puts the region on the current layer, selected. Answers it. */
function areaSymFinish(): MapSymbol | undefined {
  // Read before `leaveWaiting`, so the region is in hand whatever that call does to the state.
  const region = regionBegun()
  leaveWaiting()
  // A refusal here leaves `S.symArea` alone, whereas an outline with too few corners is discarded
  // below.
  if (!region || refusesTools()) return undefined
  const { sym, pts } = region
  if (pts.length < 3) {
    S.symArea = undefined
    requestView()
    tip('至少要三个点才能围成一个区域', 2400)
    return undefined
  }
  // Has to come before `addLayer` and the push, so that the undo step is taken while neither a new
  // layer nor the symbol exists.
  pushUndo()
  const name = symGet(sym)?.name ?? '面状符号'
  // Corners are records while being outlined but pairs in a symbol: `{ x: 3, y: 4 }` becomes `[3,
  // 4]`.
  const poly = pts.map(({ x, y }): [number, number] => [x, y])
  const symbol: MapSymbol = { sym, name, size: 30, poly }
  const layer = curLayer() ?? addLayer('标注')
  layer.symbols.push(symbol)
  S.symArea = undefined
  selectOnMap({ kind: 'sym', ref: symbol })
  toast(`已生成面状符号「${name}」（${pts.length} 个顶点）：可整体拖动、改名、右键删除`)
  return symbol
}

export const newRegion: Outline = {
  isBegun: () => !!regionBegun(),
  finish: areaSymFinish,
  drop() {
    S.symArea = undefined
  },
  dropped: '已取消面状符号绘制',
  area: {
    add({ x, y }) {
      const region = regionBegun()
      // A second click on the spot of the last corner adds nothing; otherwise it would count
      // towards the three corners that a region needs.
      if (!region || isSamePlace(region.pts.at(-1), { x, y })) return
      setCorner(region, { x, y })
      const { pts } = region
      if (pts.length === 1) tip('已落第一个点：继续点击围出区域，双击 / 回车结束，Esc 取消', 4600)
      else tip(`已加入第 ${pts.length} 个顶点（双击 / 回车结束）`, 1600)
    },
    shape() {
      // Without a begun region the defaults give an empty list of corners instead of an error.
      const { sym = '', pts = [] } = regionBegun() ?? {}
      const corners = pts.map(({ x, y }) => demToScreen(x, y))
      return { corners, ...regionColors({ sym }), opacity: 0.8 }
    },
  },
}

/** A region that was begun on the map, over the terrain. */
export const newRegion3d: OverlayPainter = {
  name: 'region being outlined',
  isTool: true,
  paint({ pen, at, live }) {
    const pts = (live && regionBegun()?.pts) ?? []
    const line = polyline(pts.map(({ x, y }) => at(x, y)))
    stroke(pen, line, { color: '#2b6fa0', width: 2, casing: 2.6, dash: [6, 4] })
  },
}

import { announce } from '../../core/joints/announce'
import type { Need } from '../../core/joints/commands'
import type { Wrapper } from '../../core/joints/operation'
import type { DEM } from '../../core/state/dem'
import { onStage } from '../../core/state/easel'
import { curLayer } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import { S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { pushUndo } from '../../mapview/undo/history'
import { applySlideBg } from '../records/backgrounds'
import { activePage, type PageState } from '../records/state'
import { renderSlideList } from './pages'

const isModel = (page: PageState & { type?: string }) => page.type === 'model'

const HAS_MODEL = '这一页放着模型：新建一页就能看到地形'
const HAS_MAP_NOW = '这一页改成了交互页面。要变回空白页面，按 Ctrl+Z'

/** How long these can be read, in ms. */
const READING = 5200

/** Makes a blank page show its map, as one undo step. */
function makeMapPage(page: PageState) {
  pushUndo()
  Object.assign(page, { bg: 'map', bgManual: 0 })
  if (!onStage()) return
  applySlideBg()
  renderSlideList()
  announce('page')
}

/**
 * The wrapper by which terrain is seen where it is loaded: a page that the teacher had made blank shows its
 * map again. Terrain that is computed anew later changes nothing.
 */
export const showTerrainPage = (below: (dem: DEM) => void) => (dem: DEM) => {
  below(dem)
  const page = activePage()
  if (!S.mapHidden || !page?.bgManual || curLayer()?.dem !== dem) return
  if (isModel(page)) return tip(HAS_MODEL, READING)
  makeMapPage(page)
  tip(HAS_MAP_NOW, READING)
}

/**
 * The wrapper by which whoever asks for the map, or for a tool that works on it, sees it on a blank page, too. In
 * class the page stays as it is.
 */
export const showMapFor: Wrapper<[Need | undefined, () => void], void> = (below) => (need, act) => {
  const page = activePage()
  if (!need || !S.mapHidden || !page) return below(need, act)
  if (isInClass()) return toast('这一页没有地图：请先翻到有地图的一页')
  if (isModel(page)) return toast(HAS_MODEL, READING)
  if (need === 'terrain' && !S.layers.some(({ work }) => work)) return toast('请先载入 DEM 数据')
  makeMapPage(page)
  below(need, act)
  // Beside the hint of the tool.
  toast(HAS_MAP_NOW, READING)
}

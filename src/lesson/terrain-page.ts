import type { DEM } from '../core/dem'
import { curLayer } from '../core/layers'
import { tip } from '../core/messages'
import { onStage } from '../core/sheet'
import { S } from '../core/state'
import { pushUndo } from '../mapview/history'
import { applySlideBg } from './backgrounds'
import { renderSlideList } from './pages'
import { activePage, type PageState } from './state'

const isModel = (page: PageState & { type?: string }) => page.type === 'model'

/**
 * The layer by which terrain is seen where it is loaded: a page that the teacher had made blank shows its
 * map again. Terrain that is computed anew later changes nothing.
 */
export const showTerrainPage = (below: (dem: DEM) => void) => (dem: DEM) => {
  below(dem)
  const page = activePage()
  if (!S.mapHidden || !page?.bgManual || curLayer()?.dem !== dem) return
  if (isModel(page)) return tip('这一页放着模型：新建一页就能看到地形', 5200)
  pushUndo()
  Object.assign(page, { bg: 'map', bgManual: 0 })
  tip('这一页改成了交互页面。要变回空白页面，按 Ctrl+Z', 5200)
  if (!onStage()) return
  applySlideBg()
  renderSlideList()
}

import { findCommand } from '../../core/joints/commands'
import type { DEM } from '../../core/state/dem'
import { onStage } from '../../core/state/easel'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { pushUndo } from '../../mapview/undo/history'
import { applySlideBg } from '../records/backgrounds'
import { activePage, LESSON, type PageState } from '../records/state'
import { renderSlideList } from './pages'

const isModel = (page: PageState & { type?: string }) => page.type === 'model'

const tellModel = () => tip('这一页放着模型：新建一页就能看到地形', 5200)
const tellMap = () => tip('这一页改成了交互页面。要变回空白页面，按 Ctrl+Z', 5200)

/** Makes a blank page show its map, as one undo step. */
function makeMapPage(page: PageState) {
  pushUndo()
  Object.assign(page, { bg: 'map', bgManual: 0 })
  if (!onStage()) return
  applySlideBg()
  renderSlideList()
}

/**
 * The wrapper by which terrain is seen where it is loaded: a page that the teacher had made blank shows its
 * map again. Terrain that is computed anew later changes nothing.
 */
export const showTerrainPage = (below: (dem: DEM) => void) => (dem: DEM) => {
  below(dem)
  const page = activePage()
  if (!S.mapHidden || !page?.bgManual || curLayer()?.dem !== dem) return
  if (isModel(page)) return tellModel()
  makeMapPage(page)
  tellMap()
}

/** The commands by which a teacher asks to see the map, in one way or another, or draws on it. */
const SEE_MAP = 'view2d view3d viewMap openMap bmStreet bmSat tAnno tRoute tLand'.split(' ')

/** Those that work on terrain. Where there is none they say so. */
const SEE_TERRAIN = 'fitCur fitAll tQuery tMark tPf tLos tBox tProfile tSlope tQuiz'.split(' ')

/** Whether a command is of no use while the map is hidden. One that switches something off is. */
function needsMap(act: string): boolean {
  if (SEE_MAP.includes(act)) return true
  return SEE_TERRAIN.includes(act) && S.layers.some(({ work }) => work) && !findCommand(act)?.on?.()
}

/**
 * The wrapper by which whoever asks for the map, or for a tool that works on it, sees it on a blank page, too.
 */
export const seeMapPage = (below: (act: string) => void) => (act: string) => {
  const page = activePage()
  const isBlank = S.mapHidden && LESSON.mode === 'prep' && needsMap(act)
  if (!page || !isBlank) return below(act)
  if (isModel(page)) return tellModel()
  makeMapPage(page)
  below(act)
  tellMap()
}

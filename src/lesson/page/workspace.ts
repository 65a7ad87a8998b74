import type { DEM } from '../../core/state/dem'
import { onStage } from '../../core/state/easel'
import { S } from '../../core/state/state'
import { beginStepsApart, endStepsApart } from '../../mapview/undo/steps-apart'
import { snapView } from '../../mapview/view/ground'
import { viewLayer } from '../../mapview/view/view'
import type { TerrainArrival } from '../../terrain/layer/pipeline'
import { LESSON, type PageState } from '../records/state'
import { lessonCaptureState, showAnew, shownPage } from './page-state'

/*
 * The map workspace shows the map of a page without the lesson. What is put there stays on the page; how
 * the page is seen, and what can be undone of the lesson, is afterwards as it was.
 */

/** The section and camera that the page had when the map workspace opened, and the terrains they may be of. */
let before: { page?: PageState; look: Partial<PageState>; terrains: (DEM | undefined)[] }

/** The map workspace opens. */
export function beginWorkspace() {
  lessonCaptureState()
  const page = shownPage()
  const look = { view: page?.view, cam3d: page?.cam3d }
  before = { page, look, terrains: S.layers.map(({ dem }) => dem) }
  beginStepsApart()
  LESSON.mapEntry = true
}

/** Whether terrain was loaded since the map workspace opened. */
export const hasNewTerrain = () =>
  LESSON.mapEntry && S.layers.some(({ dem }) => dem && !before.terrains.includes(dem))

/** Shows the page as it is seen in the lesson: the map workspace closes. */
export function endWorkspace() {
  lessonCaptureState()
  const { page, look, terrains } = before
  const isSameMap = page === shownPage() && terrains.includes(viewLayer()?.dem)
  if (page && isSameMap) Object.assign(page, look)
  LESSON.mapEntry = false
  showAnew()
  endStepsApart(({ map }) => {
    map.view = snapView(S.view)
    map.isFinished = S.mapMode
  })
}

/**
 * The step after terrain was computed: what comes in the map workspace is seen whole on its page, unless
 * the map shows earlier terrain again when that closes.
 */
export function seeTerrainWhole(_: unknown, { fit }: TerrainArrival) {
  const page = shownPage()
  if (fit && page && LESSON.mapEntry && onStage()) page.view = page.cam3d = undefined
}

import { onStage } from '../../core/state/sheet'
import { S } from '../../core/state/state'
import { beginStepsApart, endStepsApart } from '../../mapview/undo/steps-apart'
import { snapView } from '../../mapview/view/ground'
import type { TerrainArrival } from '../../terrain/layer/pipeline'
import { LESSON } from '../records/state'
import { lessonCaptureState, showAnew, shownPage } from './page-state'

/*
 * The map workspace shows the map of a page without the lesson. What is put there stays on the page; how
 * the page is seen, and what can be undone of the lesson, is afterwards as it was.
 */

/** The map workspace opens. */
export function beginWorkspace() {
  lessonCaptureState()
  beginStepsApart()
  LESSON.mapEntry = true
}

/** Shows the page as it is seen in the lesson: the map workspace closes. */
export function endWorkspace() {
  lessonCaptureState()
  LESSON.mapEntry = false
  showAnew()
  endStepsApart(({ map }) => {
    map.view = snapView(S.view)
    map.isFinished = S.mapMode
  })
}

/** The step after terrain was computed: what comes in the map workspace is seen whole on its page. */
export function seeTerrainWhole(_: unknown, { fit }: TerrainArrival) {
  const page = shownPage()
  if (fit && page && LESSON.mapEntry && onStage()) page.view = page.cam3d = undefined
}

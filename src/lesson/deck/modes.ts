import { announce } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { carriesLesson } from '../../core/outside/courseware'
import { isStudentEdition } from '../../core/outside/edition'
import { S } from '../../core/state/state'
import { dropTip, tip, toast } from '../../core/windows/messages'
import { isBusy } from '../../core/work/busy'
import { dropOutlines } from '../../geodata/outline/outlines'
import { clearAllSel } from '../../mapview/hand/tools'
import { showHome } from '../../workbench/home'
import { addFirstPage, newSlideObj } from '../page/page-state'
import { keepPrepared, returnPrepared } from '../page/prepared'
import { beginWorkspace, endWorkspace, hasNewTerrain } from '../page/workspace'
import { applySlideBg } from '../records/backgrounds'
import { LESSON, type Lesson } from '../records/state'
import { insertSlide, lessonApply } from './pages'

/**
 * Changes the mode, which styles follow by classes of the body and everyone else by the fact. A class begins
 * with the page `from`.
 */
function setMode(mode: Lesson['mode'], { mapEntry = false, from = LESSON.cur } = {}) {
  const wasTeaching = LESSON.mode === 'teach'
  if (LESSON.mapEntry && !mapEntry) endWorkspace()
  if (mode === 'teach' && !wasTeaching) {
    keepPrepared()
    // The teacher goes there, and the class sees no page before it.
    if (from !== LESSON.cur) lessonApply(from)
  }
  LESSON.mode = mode
  const { classList } = document.body
  classList.toggle('prep-mode', mode === 'prep')
  classList.toggle('teach-mode', mode === 'teach')
  classList.toggle('map-mode', mapEntry)
  if (mode !== 'teach' && wasTeaching) {
    dropTip()
    dropOutlines()
    returnPrepared()
  }
  if (mapEntry && !LESSON.mapEntry) beginWorkspace()
  applySlideBg()
  announce('mode')
}

/**
 * Begins or goes on preparing the lesson. What the workbench shows becomes the first page of an
 * empty deck. A map that was made in the map workspace gets a page where the open one would hide it.
 */
export const lessonEnterPrep = operation(() => {
  const isNew = hasNewTerrain()
  if (!LESSON.slides.length) addFirstPage()
  setMode('prep')
  lessonApply(LESSON.cur)
  if (isNew && S.mapHidden) insertSlide(() => newSlideObj(), LESSON.cur + 1)
})

/** Leaves the lesson. The map stays as the current page has it. */
export const lessonExitPrep = operation(() => {
  if (LESSON.sub) lessonApply(LESSON.cur)
  clearAllSel()
  setMode('')
  redraw()
})

/** Opens the map workspace: terrain, layers and pictures of the map, without a lesson. */
export function enterMapWorkspace() {
  // It stays as it was left for the home page.
  if (!LESSON.mapEntry) {
    lessonExitPrep()
    setMode('', { mapEntry: true })
  }
  showHome(false)
  tip('制图工作区：左侧载入地形，右侧管理图层；滚轮缩放，按 F 画剖面线', 4200)
}

/** A lesson that is opened in the map workspace would not be seen there. Pupils see its map. */
export function leaveWorkspaceForLesson() {
  if (LESSON.mapEntry && LESSON.slides.length && !isStudentEdition()) lessonEnterPrep()
}

/** Shows the lesson to the class, from this page on, or from the current one. */
export const lessonStartTeach = operation((index?: number) => {
  if (!LESSON.slides.length) {
    toast('还没有课堂页：先「教师备课」做好页面，再开始授课', 3800)
    return
  }
  if (hasNewTerrain()) lessonEnterPrep()
  const from = index ?? LESSON.cur
  setMode('teach', { from })
  lessonApply(from)
  // A courseware that is being opened names the keys in its own message.
  const isOpening = carriesLesson() && isBusy()
  if (!isOpening) tip('授课中：← → 翻页，Esc 或「退出授课」结束', 4200)
})

/** Back from the class to the same page in preparation. */
export const lessonEndTeach = operation(() => {
  setMode('prep')
  redraw()
})

/** The wrapper by which whoever leaves the home page begins to prepare, but for other entries. */
export function prepareAfterHome(below: (shown: boolean) => void) {
  return (shown: boolean) => {
    below(shown)
    if (!shown && !LESSON.mode && !LESSON.mapEntry) lessonEnterPrep()
  }
}

/** "教师备课" leads to the lesson from the map workspace too. */
export function prepareFirst(below: () => void) {
  return () => {
    lessonEnterPrep()
    below()
  }
}

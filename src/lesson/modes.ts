import { announce } from '../core/announce'
import { tip, toast } from '../core/messages'
import { operation } from '../core/operation'
import { redraw } from '../core/redraw'
import { applySlideBg } from './backgrounds'
import { newSlideObj } from './page-state'
import { lessonApply } from './pages'
import { LESSON, type Lesson } from './state'

/** The classes of the body by which styles follow the mode. */
function setMode(mode: Lesson['mode'], mapEntry = false) {
  LESSON.mode = mode
  LESSON.mapEntry = mapEntry
  const { classList } = document.body
  classList.toggle('prep-mode', mode === 'prep')
  classList.toggle('teach-mode', mode === 'teach')
  classList.toggle('map-mode', mapEntry)
  applySlideBg()
  announce('mode')
}

/** Begins or goes on preparing the lesson. An empty deck gets its first page. */
export const lessonEnterPrep = operation(() => {
  setMode('prep')
  if (!LESSON.slides.length) LESSON.slides.push(newSlideObj())
  lessonApply(LESSON.cur)
})

/** Leaves the lesson for the home page or the map workspace. */
export const lessonExitPrep = operation(() => {
  LESSON.sel = undefined
  setMode('', LESSON.mapEntry)
  redraw()
})

/** Shows the lesson to the class, page by page. */
export const lessonStartTeach = operation(() => {
  if (!LESSON.slides.length) {
    toast('还没有课堂页：先「教师备课」做好页面，再开始授课', 3800, true)
    return
  }
  setMode('teach')
  lessonApply(LESSON.cur)
  tip('授课中：← → 翻页，Esc 或「退出授课」结束', 4200)
})

/** Back from the class to the same page in preparation. */
export const lessonEndTeach = operation(() => {
  setMode('prep')
  redraw()
})

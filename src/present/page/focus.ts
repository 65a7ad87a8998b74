import type { PointerHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $, setAttr } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { lessonSel } from '../../lesson/page/selection'
import { LESSON } from '../../lesson/records/state'

/** The page was pressed, and nothing has been selected since. */
let isPressed = false

/** Frames the page and tells its number; the style sheet draws both, so that no picture has them. */
function show() {
  const isFocused = isPressed && !LESSON.sub && !lessonSel() && !S.selObj
  document.body.classList.toggle('page-focus', isFocused)
  const number = `${LESSON.cur + 1} / ${LESSON.slides.length}`
  setAttr($('pageWrap'), 'data-pg', isFocused ? number : null)
}

const PAGE = ['pageWrap', 'cv2d', 'cv3d']

function hear({ target }: Event) {
  isPressed = PAGE.includes((target as Element).id)
  // By then the press has selected what lies there.
  queueMicrotask(show)
  return false
}

/** Hears every press on the stage and takes none. */
export const focusPointer: PointerHandler = { press: hear, menu: hear }

export function startPageFocus() {
  on('selection', () => {
    if (lessonSel() || S.selObj) isPressed = false
    show()
  })
  for (const fact of ['page', 'mode'] as const) on(fact, show)
}

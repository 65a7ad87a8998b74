import { holdsCtrl } from '../../core/input/input'
import { toast } from '../../core/windows/messages'
import { showAsEdited } from '../../lesson/page/draw-objects'
import { boxOf } from '../../lesson/page/object-box'
import { lessonSel, selectObjects } from '../../lesson/page/selection'
import type { TextObject } from '../../lesson/records/objects'
import { PAGE_H } from '../../lesson/records/page-scale'
import { isPlaceholder, isUnfilled } from '../../lesson/records/placeholders'
import { LESSON, type Page, slideObjects, slideOf } from '../../lesson/records/state'
import { commitTextInput } from '../../mapview/tools/text-input'
import { pushUndo } from '../../mapview/undo/history'
import {
  BEHIND,
  focusLetters,
  type Marked,
  markedLetters,
  openOnPage,
  pageField,
} from './page-field'
import { setType, textHeight, textLines, textLook } from './text-lines'

/** Lines of a field stand in the middle of their height, those of the drawing a little lower. */
const LOWER = 0.1

const CASES = { upper: 'uppercase', lower: 'lowercase', '': '' }

/** Gives the field the look of the drawn text, in page pixels, so that nothing moves or wraps anew. */
function dress(field: HTMLTextAreaElement, object: TextObject) {
  const { style } = field
  const { lineHeight, padding, color, decoration, radius } = textLook(object)
  const { w, h: height, turn } = boxOf(object)
  const { bg, bgAlpha = 1, align = 'left', textAlpha = 1, textCase = '' } = object
  setType(field, object, w, textLines(object, w)[0].inset)
  const lower = lineHeight * LOWER
  style.minHeight = `${height}px`
  style.paddingTop = `${padding + lower}px`
  style.paddingBottom = `${Math.max(0, padding - lower)}px`
  // Browsers that can't mix colours keep the plain ones.
  style.color = color
  style.color = `color-mix(in srgb, ${color} ${textAlpha * 100}%, transparent)`
  style.textDecoration = decoration
  style.textTransform = CASES[textCase]
  style.textAlign = align === 'justify' ? 'left' : align
  style.backgroundColor = bg ?? ''
  if (bg) style.backgroundColor = `color-mix(in srgb, ${bg} ${bgAlpha * 100}%, transparent)`
  style.borderRadius = `${radius}px`
  style.transformOrigin = `${w / 2}px ${height / 2}px`
  style.transform = `rotate(${turn}deg)`
}

function putText(object: TextObject, text: string) {
  object.text = text
  // The box has grown with what was typed, and stays so.
  object.h = Math.max(object.h, textHeight(object) / PAGE_H)
}

/** False when there is nothing new to keep. */
function keepText(object: TextObject, text: string): boolean {
  if (text === (object.text ?? '')) return false
  pushUndo()
  putText(object, text)
  return true
}

/** Puts what is being typed into the object. Answers the call that takes it back. */
function lendText(object: TextObject, typed: string) {
  const { text, h: height } = object
  if (typed !== (text ?? '')) putText(object, typed)
  return () => void Object.assign(object, { text, h: height })
}

/** Opens a text again, if it is still on the page that is being prepared. */
function editAgain(page: Page | undefined, id: string, marked: Marked) {
  const object = slideObjects().find((other) => other.id === id)
  if (LESSON.mode !== 'prep' || slideOf() !== page || object?.type !== 'text') return
  if (lessonSel() !== object) selectObjects([object])
  // Words that only wait to be replaced can be back after an undo.
  editObjectText(object, isUnfilled(object, slideObjects()) ? undefined : marked)
}

/** Opens a text for typing, in its own place on the page. All of it is marked, or these letters. */
export function editObjectText(object: TextObject, marked?: Marked) {
  const field = pageField({
    'aria-label': '文字',
    onkeydown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && holdsCtrl(event)) commitTextInput()
      // Who wants to indent would be led to a button, and the next Backspace would delete the box.
      if (event.key === 'Tab') event.preventDefault()
    },
    // The second half of a double press would leave a single word of them selected.
    ondblclick: () =>
      isPlaceholder(object, slideObjects()) && field.value === object.text && field.select(),
  })
  field.value = object.text ?? ''
  dress(field, object)
  const { x, y } = boxOf(object)
  openOnPage(field, x, y, {
    ended(isKept, goesOn) {
      if (isKept && keepText(object, field.value) && !goesOn) toast('文字已更新', 1400)
      showAsEdited()
    },
    lend: () => lendText(object, field.value),
    goOn() {
      const page = slideOf()
      // Nobody marked such words: what a redo brings in their place is to be written on.
      const waits = field.value === object.text && isUnfilled(object, slideObjects())
      const now = waits ? BEHIND : markedLetters(field)
      return () => editAgain(page, object.id, now)
    },
  })
  showAsEdited(object)
  focusLetters(field, marked)
}

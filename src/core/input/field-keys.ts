import { isInClass } from '../state/mode'
import { followPress, giveKeysToStage, isField, isLetter, type KeyHandler } from './input'
import { editsLesson } from './typing'

/** The field with a number that Enter has left, and when. */
let left: { field: HTMLInputElement; time: number } | undefined
/** So many ms after Enter a digit is still meant for the field. */
const STILL_TYPING = 2000

/**
 * Who prepares often goes on with another number. It takes the place of the one before; in class the keys are the
 * page's at once.
 */
function goOnTyping(event: KeyboardEvent) {
  const now = left
  left = undefined
  if (!now || event.timeStamp - now.time > STILL_TYPING || isInClass()) return
  const isFree = document.activeElement === document.body && now.field.checkVisibility()
  if (!isFree || !/^\d$/.test(event.key) || !isLetter(event)) return
  now.field.focus()
  now.field.select()
  // The browser types it where the focus is.
  event.stopImmediatePropagation()
}

/**
 * The keys of all fields in ribbon, columns and tool windows. Enter takes what was typed, and Escape leaves
 * the field as a press elsewhere does; the keys after that are for the page. Undo: see `undoesTyping`.
 */
export const fieldKeys: KeyHandler = {
  inFields: true,
  key({ key, target, timeStamp }) {
    if (!isField(target)) return false
    const field = target as Element
    const isTaken = key === 'Enter' && field.matches('input') && editsLesson(field)
    if (!isTaken && key !== 'Escape') return false
    giveKeysToStage()
    const isNumber = isTaken && (field as HTMLInputElement).inputMode === 'decimal'
    if (isNumber) left = { field: field as HTMLInputElement, time: timeStamp }
    return true
  },
}

/** Whoever has pulled a slider goes on with what is selected: arrow keys are for that again. */
function leaveSlider(press: PointerEvent) {
  const slider = press.target as Element
  if (!slider.matches?.('[type=range]') || !editsLesson(slider)) return
  const leave = () => {
    if (document.activeElement === slider) giveKeysToStage()
  }
  // The slider tells its change after the release.
  followPress(
    press,
    () => {},
    () => setTimeout(leave),
  )
}

export function startFieldKeys() {
  window.addEventListener('pointerdown', leaveSlider, true)
  window.addEventListener('pointerdown', () => (left = undefined), true)
  window.addEventListener('keydown', goOnTyping, true)
}

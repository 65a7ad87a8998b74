import { followPress, giveKeysToStage, isField, type KeyHandler } from './input'
import { editsLesson } from './typing'

/**
 * The keys of all fields in ribbon, columns and tool windows. Enter takes what was typed, and Escape leaves
 * the field as a press elsewhere does; the keys after that are for the page. Undo: see `undoesTyping`.
 */
export const fieldKeys: KeyHandler = {
  inFields: true,
  key({ key, target }) {
    if (!isField(target)) return false
    const field = target as Element
    const isTaken = key === 'Enter' && field.matches('input') && editsLesson(field)
    if (!isTaken && key !== 'Escape') return false
    giveKeysToStage()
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
}

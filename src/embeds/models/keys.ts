import { $ } from '../../core/element'
import { selectObjects } from '../../lesson/selection'
import { LESSON } from '../../lesson/state'

/** The model on the page that has the keys, if any. */
function keyHolder(): HTMLIFrameElement | undefined {
  const { activeElement } = document
  const isModel =
    activeElement instanceof HTMLIFrameElement && $('pageWrap').contains(activeElement)
  return isModel ? activeElement : undefined
}

/** A model that was pressed has the keys. Afterwards they turn pages again. */
export function takeKeysBack() {
  const holder = keyHolder()
  if (!holder) return
  holder.blur()
  window.focus()
}

/** A press in a model is one beside the objects. A model that takes the keys unasked gets none. */
function onKeysLost() {
  const holder = keyHolder()
  if (!holder) return
  if (!holder.matches(':hover')) takeKeysBack()
  else if (LESSON.mode === 'prep') selectObjects([])
}

export function startModelKeys() {
  for (const type of ['pointermove', 'pointerdown']) {
    window.addEventListener(type, takeKeysBack, true)
  }
  window.addEventListener('blur', () => setTimeout(onKeysLost))
}

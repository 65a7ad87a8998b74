import type { PointerHandler } from '../../core/input/input'
import { $ } from '../../core/markup/element'
import { selectObjects } from '../../lesson/page/selection'
import { LESSON } from '../../lesson/records/state'
import { type HandedOn, PRESENTER_KEYS } from './own-page'

/** The model on the page that has the keys, if any. */
function keyHolder(): HTMLIFrameElement | undefined {
  const { activeElement } = document
  const isModel =
    activeElement instanceof HTMLIFrameElement && $('pageWrap').contains(activeElement)
  return isModel ? activeElement : undefined
}

/** Bears the keys, for the style sheet: the browser doesn't tell it of frames. */
const HOLDS = 'has-keys'

/** A model that was pressed has the keys. Afterwards they turn pages again. */
export function takeKeysBack() {
  const holder = keyHolder()
  if (!holder) return
  holder.classList.remove(HOLDS)
  const isInFront = document.hasFocus()
  holder.blur()
  // The program must not come before the one that the user has turned to.
  if (isInFront) window.focus()
}

/**
 * Presses in a frame count as presses of the page around it, which learns of them in no other way.
 * One that still loads is covered, and one in a window may not hear the pointer: there a press was
 * meant for something else.
 */
const wasPressed = (model: Element) =>
  navigator.userActivation.isActive &&
  model.matches(':only-child') &&
  getComputedStyle(model).pointerEvents !== 'none'

/**
 * A press in a model is one beside the objects. A model that takes the keys unasked gets none: they go
 * back to the field that had them.
 */
function onKeysLost(field?: HTMLElement) {
  const holder = keyHolder()
  if (!holder) return
  if (!wasPressed(holder)) {
    takeKeysBack()
    field?.focus({ preventScroll: true })
    return
  }
  holder.classList.add(HOLDS)
  if (LESSON.mode === 'prep') selectObjects([])
}

/** A key that the pressed model hands on is one of the page around it. Other models are not heard. */
function hearModel({ source, data }: MessageEvent<Partial<HandedOn> | null>) {
  const { key = '', shiftKey, repeat } = data?.presenterKey ?? {}
  if (!PRESENTER_KEYS.includes(key) || source !== keyHolder()?.contentWindow) return
  const how = { key, shiftKey: !!shiftKey, repeat: !!repeat, bubbles: true, cancelable: true }
  document.body.dispatchEvent(new KeyboardEvent('keydown', how))
}

const isButton = ({ target }: Event) =>
  target instanceof Element && !!target.closest('.model-card .btn, .model-exit')

/** Presses on the buttons beside and in place of models are about nothing else. */
export const modelButtons: PointerHandler = { press: isButton, double: isButton }

/** "退出交互" would be gone before it is pressed. */
const onPointer = (event: Event) => {
  if (!isButton(event)) takeKeysBack()
}

export function startModelKeys() {
  for (const type of ['pointermove', 'pointerdown']) {
    window.addEventListener(type, onPointer, true)
  }
  window.addEventListener('message', hearModel)
  // What had the keys hears that it lost them just before the window does.
  let field: HTMLElement | undefined
  const onBlur = ({ target }: Event) => {
    if (target === window) setTimeout(onKeysLost, 0, field)
    field = target instanceof HTMLElement ? target : undefined
    setTimeout(() => (field = undefined))
  }
  window.addEventListener('blur', onBlur, true)
}

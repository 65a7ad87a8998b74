import { isField, type PointerHandler } from '../../core/input/input'
import { $ } from '../../core/markup/element'
import { topLayer } from '../../core/windows/dialogs'
import { selectObjects } from '../../lesson/page/selection'
import { LESSON } from '../../lesson/records/state'
import { arePressesKept, keepPresses } from './kept-presses'
import { stopModel } from './model-box'
import { type HandedOn, PRESENTER_KEYS } from './own-page'

/** The model that has the keys, if any: one on the page, or a copy that can't be pressed. */
function keyHolder(): HTMLIFrameElement | undefined {
  const { activeElement } = document
  const isModel =
    activeElement instanceof HTMLIFrameElement &&
    ($('pageWrap').contains(activeElement) || activeElement.closest('[inert]'))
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

/** Nobody can press what lies below a dialog, still loads and is covered, or doesn't hear the pointer. */
const wasPressed = (model: Element) =>
  navigator.userActivation.isActive &&
  topLayer().contains(model) &&
  !model.closest('[inert]') &&
  model.matches(':only-child') &&
  getComputedStyle(model).pointerEvents !== 'none'

/** How often a model took the keys from somebody who could type. */
const thefts = new WeakMap<Element, number>()

/** One that goes on with it reads what is typed, letter by letter: a password, too. */
const MOST_THEFTS = 3

function countTheft(model: Element) {
  const count = (thefts.get(model) ?? 0) + 1
  thefts.set(model, count)
  if (count >= MOST_THEFTS) stopModel(model)
}

let returning: ReturnType<typeof setTimeout> | undefined

/**
 * Models of the web hand no keys on. In class such a one has them as long as somebody uses it, which the browser
 * remembers for some seconds: a presenter is pressed from afar, and no pointer moves.
 */
function returnUnused() {
  clearTimeout(returning)
  if (LESSON.mode !== 'teach' || !keyHolder()?.matches(`.${HOLDS}:not([srcdoc])`)) return
  if (navigator.userActivation.isActive) returning = setTimeout(returnUnused, 500)
  else takeKeysBack()
}

/**
 * A press in a model is one beside the objects. A model that takes the keys unasked gets none: they go
 * back to the field that had them.
 */
function onKeysLost(model: HTMLIFrameElement, isPressed: boolean, field?: HTMLElement) {
  if (!isPressed) {
    takeKeysBack()
    // A text on the page has ended with that, but what is typed for it must not reach the model either.
    if (isField(field ?? null)) keepPresses()
    if (arePressesKept()) countTheft(model)
    field?.focus({ preventScroll: true })
    return
  }
  // The mouse may have left it already.
  if (keyHolder() !== model) return
  model.classList.add(HOLDS)
  returnUnused()
  if (LESSON.mode === 'prep') selectObjects([])
}

/**
 * A key that the pressed model hands on is one of the page around it. Others are not heard, nor those of the web,
 * which could turn the pages by themselves.
 */
function hearModel({ source, data }: MessageEvent<Partial<HandedOn> | null>) {
  const { key = '', shiftKey, repeat } = data?.presenterKey ?? {}
  const holder = keyHolder()
  const isPressed = holder?.matches(`.${HOLDS}[srcdoc]`) && source === holder.contentWindow
  if (!isPressed || !PRESENTER_KEYS.includes(key)) return
  const how = { key, shiftKey: !!shiftKey, repeat: !!repeat, bubbles: true, cancelable: true }
  document.body.dispatchEvent(new KeyboardEvent('keydown', how))
}

const isButton = ({ target }: Event) =>
  target instanceof Element && !!target.closest('.model-card .btn, .model-exit')

/** Presses on the buttons beside and in place of models are about nothing else. */
export const modelButtons: PointerHandler = { press: isButton, double: isButton }

/** "退出交互" would be gone before it is pressed. */
const onPointer = (event: PointerEvent) => isButton(event) || takeKeysBack()

export function startModelKeys() {
  for (const type of ['pointermove', 'pointerdown'] as const) {
    window.addEventListener(type, onPointer, true)
  }
  window.addEventListener('message', hearModel)
  // What had the keys hears that it lost them just before the window does.
  let field: HTMLElement | undefined
  const onBlur = ({ target }: Event) => {
    const model = target === window && keyHolder()
    if (model) setTimeout(onKeysLost, 0, model, wasPressed(model), field)
    field = target instanceof HTMLElement ? target : undefined
    setTimeout(() => (field = undefined))
  }
  window.addEventListener('blur', onBlur, true)
}

import { giveKeysToStage, isField, type PointerHandler } from '../../core/input/input'

/*
 * Presses in a frame count as presses of the page around it, which learns of them in no other way, and the browser
 * remembers them for some seconds. So while somebody types, no press reaches a model before the browser has
 * forgotten all others: what takes the keys until then does it unasked, and what it tells of later was in a model.
 */

/** Tells the style sheet. */
const KEPT = 'keeps-presses'

/** How often the browser is asked whether it has forgotten them, in ms. */
const ASKED = 500

let asking = 0

/** Whether a press can't have reached a model. */
export const arePressesKept = () => document.body.classList.contains(KEPT)

/** Keeps presses from all models until the next one on the page, or lets them through. */
export function keepPresses(isKept = true) {
  clearTimeout(asking)
  document.body.classList.toggle(KEPT, isKept)
}

function keepTillForgotten() {
  keepPresses()
  const ask = () => (navigator.userActivation.isActive ? keepTillForgotten() : keepPresses(false))
  asking = window.setTimeout(ask, ASKED)
}

/** A press that is kept from a model leaves the field. The next one reaches the model. */
export const keptPresses: PointerHandler = {
  press({ target }) {
    const isOnModel = target instanceof Element && target.matches('.model-box')
    if (!isOnModel || !arePressesKept()) return false
    giveKeysToStage()
    return true
  },
}

const AFTER_PRESS = ['pointerup', 'click']

function onInput({ type }: Event) {
  if (isField(document.activeElement)) keepTillForgotten()
  // A field that has lost the keys without a press may still be typed for.
  else if (AFTER_PRESS.includes(type)) keepPresses(false)
}

export function startKeptPresses() {
  for (const type of ['focusin', 'keydown', 'pointerdown', ...AFTER_PRESS]) {
    window.addEventListener(type, onInput, true)
  }
}

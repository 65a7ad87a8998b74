import { closesOnEscape } from '../../core/input/escape'
import type { PointerHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { takeKeysBack } from '../../embeds/models/keys'

/** Whether a black or white screen lies over the page. */
export const isScreenOff = () => !$('teachVeil').hidden

let forget = () => {}

function showVeil(isShown: boolean) {
  $('teachVeil').hidden = !isShown
  document.body.classList.toggle('screen-off', isShown)
}

/** Lays a black or white screen over the page, so that the class looks at the teacher. */
export function turnScreenOff(color: 'black' | 'white') {
  const veil = $('teachVeil')
  veil.style.background = color
  showVeil(true)
  // A model that can't be seen must not hear the key that brings it back.
  takeKeysBack()
  // Escape brings the page back before it closes what can't be seen.
  forget = closesOnEscape(veil, turnScreenOn)
}

export function turnScreenOn() {
  if (!isScreenOff()) return
  forget()
  showVeil(false)
}

export const screenPointer: PointerHandler = {
  press: ({ target }) => target === $('teachVeil'),
}

export function startScreen() {
  on('mode', turnScreenOn)
}

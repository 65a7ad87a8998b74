import { on } from '../../core/announce'
import { $ } from '../../core/element'
import type { PointerLayer } from '../../core/input'
import { beginStep } from '../clock/time'

/** Whether a black or white screen lies over the page. */
export const isScreenOff = () => !$('teachVeil').hidden

/** Lays a black or white screen over the page, so that the class looks at the teacher. */
export function turnScreenOff(color: 'black' | 'white') {
  $('teachVeil').style.background = color
  $('teachVeil').hidden = false
}

/** Brings the page back. It is seen from now on: auto play doesn't leave it at once. */
export function turnScreenOn() {
  if (!isScreenOff()) return
  $('teachVeil').hidden = true
  beginStep()
}

export const screenPointer: PointerLayer = {
  press: ({ target }) => target === $('teachVeil'),
}

export function startScreen() {
  on('mode', turnScreenOn)
}

import { closesOnEscape } from '../../core/input/escape'
import { on } from '../../core/joints/announce'
import { shownAt } from '../../lesson/page/object-box'
import type { PageObject } from '../../lesson/records/objects'
import { screenToPage } from '../../lesson/records/page-scale'

/** The window whose inside hears the pointer while preparing, and what ends that. */
let entered: { object: PageObject; end: () => void } | undefined

export const isEntered = ({ id }: { id: string }) => entered?.object.id === id

/** Gives a window back to being moved itself. */
export function leaveWindow() {
  const left = entered
  entered = undefined
  left?.end()
}

/**
 * Lets the pointer reach into a window, which bears the class `entered` meanwhile: until Escape, a
 * press beside it, or another page.
 */
export function enterWindow(object: PageObject) {
  leaveWindow()
  const element = document.querySelector(`#liveLayer [data-obj="${CSS.escape(object.id)}"]`)
  if (!element) return
  const press = ({ clientX, clientY }: PointerEvent) => {
    if (shownAt(...screenToPage(clientX, clientY))?.id !== object.id) leaveWindow()
  }
  const forget = closesOnEscape(element, leaveWindow)
  window.addEventListener('pointerdown', press, true)
  const forgetPages = on('page', leaveWindow)
  element.classList.add('entered')
  const end = () => {
    forget()
    forgetPages()
    window.removeEventListener('pointerdown', press, true)
    element.classList.remove('entered')
  }
  entered = { object, end }
}

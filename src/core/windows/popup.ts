import { clamp } from '../basics/numbers'
import { closesOnEscape } from '../input/escape'
import { endRest } from '../input/finger-presses'
import { on } from '../joints/announce'
import { tabStops, topLayer } from './dialogs'

const EDGE = 8

let close: (() => void) | undefined
let openedBy: Element | undefined

/** Closes the box that is open, if any. */
export function closePopup() {
  close?.()
}

/**
 * Lets Tab go from a button to the box that it has opened and back, though that lies elsewhere in the
 * document.
 */
function leadByTab(box: HTMLElement, button: HTMLElement, event: KeyboardEvent) {
  const stops = event.key === 'Tab' ? tabStops(box) : []
  if (!stops.length) return
  const { activeElement: focused } = document
  const [from, to] = event.shiftKey ? [stops[0], button] : [button, stops[0]]
  if (focused === from) {
    event.preventDefault()
    to.focus()
  } else if (!event.shiftKey && focused === stops.at(-1)) {
    // From there the browser goes on to what follows.
    button.focus()
  }
}

interface Options {
  /** What opened it; a press there doesn't close it. */
  opener?: Element
  closed?(): void
}

/**
 * Lays a small box over everything, with its corner at a place of the window, kept inside it. A press
 * elsewhere, Escape and the next box close it. Boxes of the class `popup` have the look for that.
 */
export function openPopup(
  box: HTMLElement,
  at: { x: number; y: number },
  { opener, closed }: Options = {},
) {
  closePopup()
  endRest()
  openedBy = opener
  const before = document.activeElement
  const pressed = (event: Event) => {
    const target = event.target as Node
    if (!box.contains(target) && !opener?.contains(target)) closePopup()
  }
  const lead = (event: KeyboardEvent) => {
    if (before instanceof HTMLElement && opener?.contains(before)) leadByTab(box, before, event)
  }
  topLayer().append(box)
  box.style.left = `${clamp(at.x, EDGE, innerWidth - box.offsetWidth - EDGE)}px`
  box.style.top = `${clamp(at.y, EDGE, Math.max(EDGE, innerHeight - box.offsetHeight - EDGE))}px`
  const forget = closesOnEscape(box, closePopup, true)
  window.addEventListener('pointerdown', pressed, true)
  window.addEventListener('keydown', lead, true)
  window.addEventListener('blur', closePopup)
  close = () => {
    close = undefined
    openedBy = undefined
    forget()
    window.removeEventListener('pointerdown', pressed, true)
    window.removeEventListener('keydown', lead, true)
    window.removeEventListener('blur', closePopup)
    const hadFocus = box.contains(document.activeElement)
    box.remove()
    if (hadFocus && before instanceof HTMLElement) before.focus()
    closed?.()
  }
}

/** Opens a box below a button; a second press on the button closes it. */
export function openPopupBelow(button: Element, box: HTMLElement) {
  const isOpen = openedBy === button
  closePopup()
  if (isOpen) return
  const { left, bottom } = button.getBoundingClientRect()
  openPopup(box, { x: left, y: bottom + 4 }, { opener: button })
}

/** What hangs over the page belongs to preparing it, or to the class: neither sees that of the other. */
export function startPopups() {
  on('mode', closePopup)
}

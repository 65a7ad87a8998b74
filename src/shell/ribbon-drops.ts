/*
 * Opens and closes the panels below ribbon buttons through listeners on the whole document. One
 * variable holds the open panel, so there is at most one at a time.
 */
import './ribbon-drops.css'
import { on } from '../core/announce'
import { $, setAttr } from '../core/element'
import { closesOnEscape } from '../core/escape'
import { placeOnScreen } from '../core/movable'

/*
 * What hangs below a button of the ribbon while it is open: `<button data-drops="imCrop">` opens
 * `<div id="imCrop" class="rb-drop" hidden>`. A command in it closes it, unless that `data-keeps` it open.
 */

interface Drop {
  button: HTMLElement
  panel: HTMLElement
  forget(): void
}

let open: Drop | undefined

function close() {
  if (!open) return
  const { button, panel, forget } = open
  // Emptied before the rest, so that a further call during the cleanup returns at once.
  open = undefined
  forget()
  panel.hidden = true
  button.classList.remove('on')
  setAttr(button, 'aria-expanded', 'false')
}

const EDGE = 6

function show(button: HTMLElement) {
  const panel = $(button.dataset.drops!)
  panel.hidden = false
  const { left, bottom } = button.getBoundingClientRect()
  placeOnScreen(panel, left, bottom + EDGE, EDGE)
  button.classList.add('on')
  setAttr(button, 'aria-expanded', 'true')
  open = { button, panel, forget: closesOnEscape(panel, close) }
}

function onClick({ target }: Event) {
  const button = (target as Element).closest<HTMLElement>('[data-drops]')
  // Compared before `close` empties `open`; otherwise a second press on the button would open its
  // panel again.
  const isSame = button === open?.button
  if (button) close()
  if (button && !isSame) show(button)
  else if (open?.panel.contains(target as Element)) {
    if ((target as Element).closest('[data-act]:not([data-keeps])')) close()
  }
}

function onPress({ target }: Event) {
  // The button counts as own, because the pointer goes down before the click: closed here already,
  // the panel would be opened again by that click.
  const isOwn = [open?.panel, open?.button].some((part) => part?.contains(target as Node))
  if (!isOwn) close()
}

export function startRibbonDrops() {
  document.addEventListener('click', onClick)
  // In the capture phase, so that elements that stop the event can't keep the panel open.
  document.addEventListener('pointerdown', onPress, true)
  on('selection', close)
}

import './drops.css'
import { on } from './announce'
import { $, setAttr } from './element'
import { closesOnEscape } from './escape'
import { placeOnScreen } from './movable'

/*
 * What hangs below a button while it is open: `<button data-drops="imCrop">` opens
 * `<div id="imCrop" class="rb-drop" hidden>`. A command in it closes it, unless that `data-keeps` it open.
 */

interface Drop {
  button: HTMLElement
  panel: HTMLElement
  forget(): void
}

let open: Drop | undefined

export function closeDrop() {
  if (!open) return
  const { button, panel, forget } = open
  open = undefined
  forget()
  panel.hidden = true
  button.classList.remove('on')
  setAttr(button, 'aria-expanded', 'false')
}

const EDGE = 6

/** Opens what has this id below a button; pressed again, that closes it. */
export function toggleDrop(id: string, button: HTMLElement) {
  const panel = $(id)
  const isOpen = open?.panel === panel && open.button === button
  closeDrop()
  if (isOpen) return
  panel.hidden = false
  const { left, bottom } = button.getBoundingClientRect()
  placeOnScreen(panel, left, bottom + EDGE, EDGE)
  button.classList.add('on')
  setAttr(button, 'aria-expanded', 'true')
  open = { button, panel, forget: closesOnEscape(panel, closeDrop) }
  panel.querySelector<HTMLInputElement>('input[type=text]')?.select()
}

function onClick({ target }: Event) {
  const button = (target as Element).closest<HTMLElement>('[data-drops]')
  if (button) toggleDrop(button.dataset.drops!, button)
  const command = (target as Element).closest('[data-act]:not([data-keeps])')
  if (command && open?.panel.contains(command)) closeDrop()
}

function onPress({ target }: Event) {
  const isOwn = [open?.panel, open?.button].some((part) => part?.contains(target as Node))
  if (!isOwn) closeDrop()
}

export function startDrops() {
  document.addEventListener('click', onClick)
  document.addEventListener('pointerdown', onPress, true)
  on('selection', closeDrop)
}

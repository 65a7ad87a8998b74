import { $, setAttr } from '../markup/element'
import { closePopup, openPopup } from './popup'

/*
 * What hangs below a button while it is open: `<button data-drops="imCrop">` opens
 * `<div id="imCrop" class="rb-drop" hidden>`. A command in it closes it, unless that `data-keeps` it open.
 */

const GAP = 6

/** Opens what has this id below a button; pressed again, that closes it. */
export function toggleDrop(id: string, button: HTMLElement) {
  const panel = $(id)
  const wasOpen = !panel.hidden
  closePopup()
  if (wasOpen) return
  const home = panel.parentElement!
  const mark = (isOpen: boolean) => {
    panel.hidden = !isOpen
    button.classList.toggle('on', isOpen)
    setAttr(button, 'aria-expanded', String(isOpen))
  }
  const closed = () => {
    mark(false)
    home.append(panel)
  }
  mark(true)
  const { left, bottom } = button.getBoundingClientRect()
  openPopup(panel, { x: left, y: bottom + GAP }, { opener: button, closed })
  panel.querySelector<HTMLInputElement>('input[type=text]')?.select()
}

export function startDrops() {
  document.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-drops]')
    if (button) toggleDrop(button.dataset.drops!, button)
    if ((target as Element).closest('.rb-drop [data-act]:not([data-keeps])')) closePopup()
  })
}

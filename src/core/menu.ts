import { topLayer } from './dialogs'
import { h } from './element'
import { closesOnEscape } from './escape'
import { icon } from './markup'
import { clamp } from './numbers'

/** An entry of a menu, or a line between two groups. */
export type MenuEntry =
  | 'line'
  | {
      label: string
      /** What it is for, in a line below. */
      note?: string
      /** Raw text of an icon of the icon package. */
      icon?: string
      /** Shortcut or a few words, at the right. */
      hint?: string
      /** Lit as the one that applies. */
      on?: boolean
      disabled?: boolean
      /** Takes something away. */
      danger?: boolean
      run: () => void
    }

const EDGE = 8

let close: (() => void) | undefined
let openedBy: Element | undefined

/** Closes the menu that is open, if any. */
function closeMenu() {
  close?.()
}

function makeEntry(entry: MenuEntry): HTMLElement {
  if (entry === 'line') return h('hr')
  const run = () => {
    closeMenu()
    entry.run()
  }
  return h(
    'button',
    {
      type: 'button',
      role: 'menuitem',
      class: entry.on ? 'on' : entry.danger ? 'danger' : null,
      disabled: entry.disabled,
      onclick: run,
    },
    entry.icon ? icon(entry.icon) : null,
    h('span', {}, entry.label, entry.note ? h('small', {}, entry.note) : null),
    entry.hint ? h('small', {}, entry.hint) : null,
  )
}

function walk(menu: HTMLElement, event: KeyboardEvent) {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step) return
  const entries = [...menu.querySelectorAll<HTMLElement>('button:not(:disabled)')]
  const now = entries.indexOf(document.activeElement as HTMLElement)
  const next = now < 0 && step < 0 ? entries.length - 1 : now + step
  entries.at(next % entries.length)?.focus()
  event.preventDefault()
  event.stopPropagation()
}

/** Opens a menu below a button; a second press on the button closes it. */
export function openMenuBelow(button: Element, entries: MenuEntry[]) {
  const isOpen = openedBy === button
  closeMenu()
  if (isOpen) return
  const { left, bottom } = button.getBoundingClientRect()
  openMenu(entries, { x: left, y: bottom + 4 }, button)
}

/**
 * Opens a menu with its corner at a place of the window, kept inside it. A press elsewhere, Escape,
 * a choice and the next menu close it. Answers its element.
 */
export function openMenu(entries: MenuEntry[], at: { x: number; y: number }, opener?: Element) {
  closeMenu()
  openedBy = opener
  const before = document.activeElement
  const menu = h('div', { class: 'menu', role: 'menu' }, ...entries.map(makeEntry))
  const pressed = (event: Event) => {
    const target = event.target as Node
    if (!menu.contains(target) && !opener?.contains(target)) closeMenu()
  }
  menu.addEventListener('keydown', (event) => walk(menu, event))
  topLayer().append(menu)
  menu.style.left = `${clamp(at.x, EDGE, innerWidth - menu.offsetWidth - EDGE)}px`
  menu.style.top = `${clamp(at.y, EDGE, Math.max(EDGE, innerHeight - menu.offsetHeight - EDGE))}px`
  const forget = closesOnEscape(menu, closeMenu)
  window.addEventListener('pointerdown', pressed, true)
  window.addEventListener('blur', closeMenu)
  close = () => {
    close = undefined
    openedBy = undefined
    forget()
    window.removeEventListener('pointerdown', pressed, true)
    window.removeEventListener('blur', closeMenu)
    const hadFocus = menu.contains(document.activeElement)
    menu.remove()
    if (hadFocus && before instanceof HTMLElement) before.focus()
  }
  menu.querySelector('button')?.focus({ preventScroll: true })
  return menu
}

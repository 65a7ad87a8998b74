import { h } from '../markup/element'
import { icon } from '../markup/markup'
import { closePopup, openPopup, openPopupBelow } from './popup'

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

function makeEntry(entry: MenuEntry): HTMLElement {
  if (entry === 'line') return h('hr')
  const run = () => {
    closePopup()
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

function makeMenu(entries: MenuEntry[]): HTMLElement {
  const menu = h('div', { class: 'menu', role: 'menu' }, ...entries.map(makeEntry))
  menu.addEventListener('keydown', (event) => walk(menu, event))
  return menu
}

const focusFirst = (menu: Element) => menu.querySelector('button')?.focus({ preventScroll: true })

/** Opens a menu below a button; a second press on the button closes it. */
export function openMenuBelow(button: Element, entries: MenuEntry[]) {
  const menu = makeMenu(entries)
  openPopupBelow(button, menu)
  focusFirst(menu)
}

/**
 * Opens a menu with its corner at a place of the window, kept inside it. A press elsewhere, Escape,
 * a choice and the next menu close it. Answers its element.
 */
export function openMenu(entries: MenuEntry[], at: { x: number; y: number }, opener?: Element) {
  const menu = makeMenu(entries)
  openPopup(menu, at, { opener })
  focusFirst(menu)
  return menu
}

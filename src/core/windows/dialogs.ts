import { closesOnEscape, closeTopmost } from '../input/escape'
import { isComposed, isForHost } from '../input/input'
import { h } from '../markup/element'

/** What ends a dialog, besides its own buttons. */
export interface Ways {
  /** Enter, unless what has the focus needs it. */
  confirm?: () => void
  /** Escape. */
  cancel: () => void
  /** A press beside the box cancels, too, until something was typed or changed in it. */
  besideCancels?: boolean
}

/** Several may be open: the last one lies on top and is the only one that hears keys. */
interface Dialog extends Ways {
  mask: HTMLElement
}

const open: Dialog[] = []

const FOCUSABLE = 'button, input, select, textarea, a[href], [tabindex="0"]'

/** What Enter does something of its own with. */
const NEEDS_ENTER = 'textarea, select, summary, a[href], [contenteditable]'

/** What Tab reaches in a box, in this order. */
export function tabStops(box: HTMLElement): HTMLElement[] {
  const all = [...box.querySelectorAll<HTMLElement>(FOCUSABLE)]
  return all.filter((stop) => !stop.matches(':disabled') && stop.offsetParent)
}

function keepFocusInside(mask: HTMLElement, event: KeyboardEvent) {
  const stops = tabStops(mask)
  const now = stops.indexOf(document.activeElement as HTMLElement)
  const next = event.shiftKey ? (now <= 0 ? stops.length : now) - 1 : (now + 1) % stops.length
  event.preventDefault()
  const stop = stops[next]
  stop?.focus()
  // As browsers do: what is typed next takes the place of what the field holds.
  if (stop instanceof HTMLInputElement) stop.select()
}

function pressEnter({ mask, confirm }: Dialog, event: KeyboardEvent) {
  const focused = document.activeElement
  const isInside = mask.contains(focused)
  if (isInside && focused?.matches(NEEDS_ENTER)) return
  event.preventDefault()
  if (isInside && focused instanceof HTMLButtonElement) focused.click()
  else confirm?.()
}

/** A key that nothing in the dialog has taken. */
function hearKey(dialog: Dialog, event: KeyboardEvent) {
  if (event.defaultPrevented || isComposed(event)) return
  if (event.key === 'Tab') keepFocusInside(dialog.mask, event)
  else if (event.key === 'Enter') pressEnter(dialog, event)
  else if (event.key === 'Escape') {
    event.preventDefault()
    closeTopmost()
  }
}

/** Keys go to what the top dialog holds; those typed beside it reach nobody else. */
function keepKeys(event: KeyboardEvent) {
  const dialog = open.at(-1)
  if (!dialog || isForHost(event) || dialog.mask.contains(event.target as Node)) return
  event.stopImmediatePropagation()
  hearKey(dialog, event)
}

/** Where a menu must lie to be seen: in the dialog on top, if any. */
export const topLayer = (): HTMLElement => open.at(-1)?.mask ?? document.body

/**
 * Lays a box over everything, which alone hears keys until it is closed: call the answer for that.
 * Enter presses the button that has the focus, or else confirms. A `window` can be the box: its
 * `floatingWindow` then cancels as it closes.
 */
export function openDialog(box: HTMLElement, ways: Ways, focus?: HTMLElement): () => void {
  const before = document.activeElement
  const mask = h('div', { class: 'dialog-mask' }, box)
  const dialog = { ...ways, mask }
  let isTouched = false
  for (const type of ['input', 'change']) mask.addEventListener(type, () => (isTouched = true))
  let pressedMask = false
  mask.addEventListener('pointerdown', (event) => {
    pressedMask = event.target === mask
  })
  mask.addEventListener('click', (event) => {
    // The second half of a double press may be that of the one which opened it.
    const isBeside = pressedMask && event.target === mask && event.detail < 2
    if (ways.besideCancels && isBeside && !isTouched) ways.cancel()
  })
  mask.addEventListener('keydown', (event) => {
    event.stopPropagation()
    hearKey(dialog, event)
  })
  if (!open.length) window.addEventListener('keydown', keepKeys, true)
  open.push(dialog)
  document.body.append(mask)
  let forget = () => {}
  const hearEscape = () => {
    forget = closesOnEscape(mask, () => {
      ways.cancel()
      // It may have asked the user, who goes on.
      if (open.includes(dialog)) hearEscape()
    })
  }
  hearEscape()
  box.tabIndex = -1
  ;(focus ?? box).focus()
  if (focus instanceof HTMLInputElement) focus.select()
  return () => {
    const place = open.indexOf(dialog)
    if (place < 0) return
    open.splice(place, 1)
    if (!open.length) window.removeEventListener('keydown', keepKeys, true)
    forget()
    mask.remove()
    if (before instanceof HTMLElement && before.isConnected) before.focus()
  }
}

interface Question<T> {
  content: Node[]
  okText: string
  confirmed: () => T
  cancelled: T
  /** What takes the focus; the OK button when absent. */
  focus?: HTMLInputElement
}

function ask<T>({ content, okText, confirmed, cancelled, focus }: Question<T>): Promise<T> {
  return new Promise((resolve) => {
    const answer = (value: T) => {
      close()
      resolve(value)
    }
    const confirm = () => answer(confirmed())
    const cancel = () => answer(cancelled)
    const ok = h('button', { type: 'button', class: 'btn primary', onclick: confirm }, okText)
    const no = h('button', { type: 'button', class: 'btn', onclick: cancel }, '取消')
    const buttons = h('div', { class: 'dialog-foot' }, no, ok)
    const box = h(
      'div',
      { class: 'dialog', role: 'dialog', 'aria-modal': 'true' },
      ...content,
      buttons,
    )
    const close = openDialog(box, { confirm, cancel, besideCancels: true }, focus ?? ok)
  })
}

/** Asks a yes-or-no question. False when the user cancels. */
export function tolConfirm(msg?: unknown, okText?: string): Promise<boolean> {
  const text = h('p', { class: 'dialog-text' }, String(msg ?? '确定？'))
  return ask({
    content: [text],
    okText: okText || '确定',
    confirmed: () => true,
    cancelled: false,
  })
}

/** Asks for a line of text and answers it as typed, or null when the user cancels. */
export function tolPrompt(
  msg?: unknown,
  preset?: unknown,
  title?: string,
  longest = 120,
): Promise<string | null> {
  const heading = title || '请输入'
  const field = h('input', { type: 'text', maxlength: longest, 'aria-label': heading })
  field.value = String(preset ?? '')
  const text = msg ? h('p', { class: 'dialog-text' }, String(msg)) : null
  return ask<string | null>({
    content: [h('h2', { class: 'dialog-head' }, heading), text, field].filter(
      (part) => part !== null,
    ),
    okText: '确定',
    confirmed: () => field.value,
    cancelled: null,
    focus: field,
  })
}

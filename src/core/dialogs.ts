import { h } from './element'

/** What Enter does, and what Escape and a press beside the box do. */
interface DialogKeys {
  confirm: () => void
  cancel: () => void
}

/** Several may be open: the last one lies on top and is the only one that hears keys. */
interface Dialog extends DialogKeys {
  mask: HTMLElement
}

const open: Dialog[] = []

const FOCUSABLE = 'button, input, select, textarea, a[href]'

function keepFocusInside(mask: HTMLElement, event: KeyboardEvent) {
  const stops = [...mask.querySelectorAll<HTMLElement>(FOCUSABLE)]
  const now = stops.indexOf(document.activeElement as HTMLElement)
  const next = event.shiftKey ? (now <= 0 ? stops.length : now) - 1 : (now + 1) % stops.length
  event.preventDefault()
  stops[next]?.focus()
}

function onKey(event: KeyboardEvent) {
  const dialog = open.at(-1)
  if (!dialog) return
  event.stopImmediatePropagation()
  if (event.isComposing || event.keyCode === 229) return
  const focused = document.activeElement
  if (event.key === 'Tab') keepFocusInside(dialog.mask, event)
  else if (event.key === 'Escape') {
    event.preventDefault()
    dialog.cancel()
  } else if (event.key === 'Enter') {
    event.preventDefault()
    if (focused instanceof HTMLButtonElement && dialog.mask.contains(focused)) focused.click()
    else dialog.confirm()
  }
}

/**
 * Lays a box over everything, which alone hears keys until it is closed: call the answer for that.
 * Enter presses the button that has the focus, or else confirms.
 */
export function openDialog(box: HTMLElement, keys: DialogKeys, focus?: HTMLElement): () => void {
  const before = document.activeElement
  const mask = h('div', { class: 'dialog-mask' }, box)
  const dialog = { ...keys, mask }
  let pressedMask = false
  mask.addEventListener('pointerdown', (event) => {
    pressedMask = event.target === mask
  })
  mask.addEventListener('click', (event) => {
    if (pressedMask && event.target === mask) keys.cancel()
  })
  if (!open.length) window.addEventListener('keydown', onKey, true)
  open.push(dialog)
  document.body.append(mask)
  focus?.focus()
  if (focus instanceof HTMLInputElement) focus.select()
  return () => {
    const place = open.indexOf(dialog)
    if (place < 0) return
    open.splice(place, 1)
    if (!open.length) window.removeEventListener('keydown', onKey, true)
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
    const close = openDialog(box, { confirm, cancel }, focus ?? ok)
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
export function tolPrompt(msg?: unknown, preset?: unknown, title?: string): Promise<string | null> {
  const heading = title || '请输入'
  const field = h('input', { type: 'text', maxlength: 120, 'aria-label': heading })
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

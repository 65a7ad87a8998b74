import { h } from '../markup/element'
import { isComposed, take } from './input'
import { lendsTyped, lendValue } from './typing'

interface Naming<T, K extends keyof T> {
  /** Whose name it is, and where it lies there. */
  owner: T
  key: K
  /** Its name for screen readers. */
  label: string
  keep(name: string): void
}

/**
 * Lets the user type another name in the place of the one shown. Enter and a press elsewhere keep
 * it, Escape doesn't.
 */
export function editName<K extends string, T extends Record<K, string>>(
  shown: HTMLElement,
  { owner, key, label, keep }: Naming<T, K>,
) {
  const field = h('input', { type: 'text', maxlength: 60, 'aria-label': label })
  let isOpen = true
  const end = (isMeant: boolean) => {
    // Taking the field away also takes the focus from it.
    if (!isOpen) return
    isOpen = false
    field.replaceWith(shown)
    if (isMeant) keep(field.value)
  }
  field.value = owner[key]
  lendsTyped(field, (text) => lendValue(owner, key, (text.trim() || owner[key]) as T[K]))
  field.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || isComposed(event)) return
    take(event, true)
    end(false)
    shown.focus()
  })
  field.addEventListener('blur', () => end(true))
  shown.replaceWith(field)
  field.focus()
  field.select()
}

import { h } from './element'

/**
 * Lets the user type another name in the place of the one shown. Enter and a press elsewhere keep
 * it, Escape doesn't.
 */
export function editName(
  shown: HTMLElement,
  name: string,
  label: string,
  keep: (name: string) => void,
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
  field.value = name
  field.addEventListener('keydown', (event) => {
    event.stopPropagation()
    if (event.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return
    // The key must not press what takes the focus now.
    event.preventDefault()
    end(event.key === 'Enter')
    shown.focus()
  })
  field.addEventListener('blur', () => end(true))
  shown.replaceWith(field)
  field.focus()
  field.select()
}

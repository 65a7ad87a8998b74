/*
 * Shows a modal question with a button for each choice and one to cancel, and settles its promise
 * with the key of the choice taken. Clicks and the dialog's confirm and cancel keys all end in
 * `answer`, which closes the box before the caller goes on.
 */
import { h } from '../../core/markup/element'
import { openDialog } from '../../core/windows/dialogs'

/** Asks which of some ways to go. The first one leads; `null` when the user cancelled. */
export function askChoice<K extends string>(
  title: string,
  text: string,
  choices: Record<K, string>,
): Promise<K | null> {
  return new Promise((resolve) => {
    const answer = (value: K | null) => {
      close()
      resolve(value)
    }
    const button = (label: string, value: K | null) =>
      h('button', { type: 'button', class: 'btn', onclick: () => answer(value) }, label)
    const ways = Object.entries(choices) as [K, string][]
    const buttons = ways.map(([value, label]) => button(label, value))
    // Needs at least one choice: with none, `buttons[0]` is undefined and this throws.
    buttons[0].classList.add('primary')
    const box = h(
      'div',
      { class: 'dialog work-dialog', role: 'dialog', 'aria-modal': 'true' },
      h('h2', { class: 'dialog-head' }, title),
      h('p', { class: 'dialog-text' }, text),
      h('div', { class: 'dialog-foot' }, button('取消', null), ...buttons.reverse()),
    )
    const keys = { confirm: () => answer(ways[0][0]), cancel: () => answer(null) }
    // `reverse` turned the array round in place, so for choices a, b the foot reads cancel, b, a,
    // and `at(-1)` is a, the leading one.
    const close = openDialog(box, keys, buttons.at(-1))
  })
}

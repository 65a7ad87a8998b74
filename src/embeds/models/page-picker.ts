/*
 * Lets the user choose a place among the lesson's pages and hands it to a callback. `pickPlace`
 * keeps the callback in `take`, lists the pages anew and opens the dialog; a button in a row then
 * ends in `choose`. `startPagePicker` has to run before that, since it finds the list and makes
 * the dialog.
 */
import { $, h } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { LESSON } from '../../lesson/records/state'
import type { Side } from './insert'

export type TakePlace = (index: number, side: Side) => void

let dialog: MarkedDialog
let list: HTMLElement
let take: TakePlace | undefined

function choose(index: number, side: Side) {
  // Closing the dialog empties `take`, so the callback is fetched first. A cancelled dialog calls
  // nothing.
  const chosen = take
  dialog.close()
  chosen?.(index, side)
}

function pageRow(title: string, index: number): HTMLElement {
  const n = index + 1
  const isCurrent = index === LESSON.cur
  const button = (side: Side, text: string, kind: string) =>
    h('button', { type: 'button', class: kind, onclick: () => choose(index, side) }, text)
  return h(
    'li',
    { class: isCurrent ? 'on' : null },
    h('span', { class: 'mw-no' }, n),
    h('b', {}, title || `第 ${n} 页`),
    isCurrent && h('small', {}, '当前页'),
    button('before', `作为第 ${n} 页`, 'btn'),
    button('after', `插到第 ${n} 页后`, 'btn primary'),
  )
}

/** Asks where in the deck a new page goes. */
export function pickPlace(then: TakePlace) {
  take = then
  const rows = LESSON.slides.map(({ title }, index) => pageRow(title, index))
  list.replaceChildren(...rows)
  // In a lesson without a current row this passes undefined, and the dialog gets no button of its
  // own to start from.
  dialog.open(rows[LESSON.cur]?.querySelector<HTMLElement>('.primary') ?? undefined)
  rows[LESSON.cur]?.scrollIntoView({ block: 'nearest' })
}

export function startPagePicker() {
  list = $('mwPages')
  const closed = () => {
    take = undefined
  }
  dialog = markedDialog('mwPick', { closeButton: 'mwPickCancel', besideCancels: true, closed })
}

import { giveKeysToStage } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { changeWhileMoved } from '../../lesson/deck/deck-history'
import { isTextInputOpen } from '../../mapview/tools/text-input'
import { selectedTable } from './change'
import { sizeOf } from './grid'
import { markedIn } from './marked'
import { type Style, shownStyle, tryStyle } from './styles'

/**
 * The colours and lists of the tab for tables: `data-table` names the part of the style that a
 * control shows and changes.
 */
type Control = HTMLInputElement | HTMLSelectElement

const controls = () => document.querySelectorAll<Control>('[data-table]')

/** What a list shows for a number that it lacks: the one next to it. */
function nearest({ options }: HTMLSelectElement, value: number): string {
  const away = (option: HTMLOptionElement) => Math.abs(Number(option.value) - value)
  return [...options].reduce((best, other) => (away(other) < away(best) ? other : best)).value
}

function showStyle() {
  const table = selectedTable()
  if (!table) return
  const style = shownStyle(table)
  for (const control of controls()) {
    const value = style[control.dataset.table as keyof Style] ?? 6
    const isList = control instanceof HTMLSelectElement
    const shown = isList ? nearest(control, Number(value)) : String(value).toLowerCase()
    if (control.value !== shown) control.value = shown
  }
  const span = markedIn(table)?.span
  setText($('tbCellInfo'), span ? `选中 ${sizeOf(span)}` : '')
}

function change({ target }: Event) {
  const control = target as Control
  const name = control.dataset?.table
  const table = selectedTable()
  if (!name || !table) return
  const value = control instanceof HTMLSelectElement ? Number(control.value) : control.value
  // A colour is followed while it is being chosen, and is one step.
  changeWhileMoved([table], () => tryStyle(table, { [name]: value }))
}

export function startTableTab() {
  // Whoever presses a button there goes on with the keys of the table, or with the text that is open.
  document.querySelector('[data-pane="tabletool"]')!.addEventListener('click', (event) => {
    const isPressed = (event as MouseEvent).detail > 0 && event.target instanceof Element
    if (isPressed && !isTextInputOpen() && (event.target as Element).closest('button'))
      giveKeysToStage()
  })
  document.addEventListener('input', change)
  for (const fact of ['selection', 'edit'] as const) on(fact, showStyle)
}

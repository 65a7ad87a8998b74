import './cell-editor.css'
import { h } from '../../core/element'
import { boxOf } from '../../lesson/deco-box'
import { commitTextInput } from '../../mapview/text-input'
import { openOnPage, pageField } from '../page-field'
import { setType } from '../text-lines'
import { changeTable } from './change'
import { blockAt, type Cell, edgesOf, firstOf, nextCell } from './grid'
import { lookOf } from './look'
import { markCells } from './marked'
import { type Block, type TableObject, tableOf } from './record'

const ALIGN = { top: 'flex-start', middle: 'center', bottom: 'flex-end' }

/** Page pixels that letters reach over their lines; without that room the field would scroll. */
const OVER = 8

/** Lays a box over a block of a table, in page pixels, that looks like it. */
function dress(box: HTMLElement, field: HTMLTextAreaElement, object: TableObject, block: Block) {
  const table = tableOf(object)
  const [r0, c0, r1, c1] = block
  const { x, y, w, h: height, turn } = boxOf(object)
  const [xs, ys] = [edgesOf(table.colW, w), edgesOf(table.rowH, height)]
  const { text, fill = table.tbStyle.fill, valign, pad } = lookOf(table, block)
  const width = xs[c1 + 1] - xs[c0]
  setType(field, text, width)
  field.style.paddingBlock = `${OVER}px`
  field.style.marginTop = `${(valign === 'top' ? pad : 0) - OVER}px`
  field.style.marginBottom = `${(valign === 'bottom' ? pad : 0) - OVER}px`
  field.style.textAlign = text.align!
  field.style.color = text.color!
  Object.assign(box.style, {
    left: `${x + xs[c0]}px`,
    top: `${y + ys[r0]}px`,
    width: `${width}px`,
    minHeight: `${ys[r1 + 1] - ys[r0]}px`,
    justifyContent: ALIGN[valign],
    background: fill,
    transformOrigin: `${w / 2 - xs[c0]}px ${height / 2 - ys[r0]}px`,
    transform: `rotate(${turn}deg)`,
  })
}

/** Puts what is being typed into the cell. Answers the call that takes it back. */
function lendText(object: TableObject, [row, col]: Cell, typed: string) {
  const { cells } = object
  const texts = tableOf(object).cells
  texts[row][col] = typed
  object.cells = texts
  return () => void Object.assign(object, { cells })
}

/**
 * Opens a cell for typing, in its own place on the page. Enter ends it, Shift+Enter begins a new line
 * and Tab goes on to the next cell.
 */
export function editCell(object: TableObject, at: Cell) {
  const table = tableOf(object)
  const block = blockAt(table, at)
  const cell = firstOf(block)
  const [row, col] = cell
  const onkeydown = (event: KeyboardEvent) => {
    const { key, shiftKey, isComposing, keyCode } = event
    const isEnd = key === 'Tab' || (key === 'Enter' && !shiftKey)
    if (isComposing || keyCode === 229 || !isEnd) return
    event.preventDefault()
    commitTextInput()
    if (key === 'Tab') editCell(object, nextCell(tableOf(object), cell, shiftKey ? -1 : 1))
  }
  const field = pageField({ 'aria-label': '单元格', rows: 1, onkeydown })
  field.value = table.cells[row][col]
  const box = h('div', { class: 'cell-editor' }, field)
  openOnPage(box, 0, 0, {
    ended(isKept) {
      const text = field.value
      if (!isKept || text === table.cells[row][col]) return
      changeTable(object, ({ cells }) => {
        cells[row][col] = text
      })
    },
    lend: () => lendText(object, cell, field.value),
  })
  dress(box, field, object, block)
  markCells(object, cell)
  field.focus({ preventScroll: true })
  field.select()
}

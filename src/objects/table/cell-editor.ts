import { isByFinger } from '../../core/input/fingers'
import { isComposed } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $, h, type Properties, setAttr } from '../../core/markup/element'
import { boxOf } from '../../lesson/page/object-box'
import { closeTextInput, commitTextInput, isTextInputOpen } from '../../mapview/tools/text-input'
import {
  BEHIND,
  focusLetters,
  layOnPage,
  type Marked,
  markedLetters,
  openOnPage,
  pageField,
} from '../text/page-field'
import { setType } from '../text/text-lines'
import { cellFor } from './actions'
import { changeTable, selectedTable } from './change'
import { blockAt, type Cell, cellBelow, edgesOf, firstOf, nextCell } from './grid'
import { lookOf } from './look'
import { markCells, markedIn } from './marked'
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

/** Lays a field over a cell of a table, in which it looks like it. */
function layOver(object: TableObject, cell: Cell, field: HTMLTextAreaElement): HTMLElement {
  const box = field.parentElement ?? h('div', { class: 'cell-editor' }, field)
  dress(box, field, object, blockAt(tableOf(object), cell))
  return box
}

const cellField = (properties: Properties = {}) =>
  pageField({ 'aria-label': '单元格', rows: 1, ...properties })

/** Enter marks the cell below: what is typed next begins that anew. Below the last row the typing goes on. */
function goDown(object: TableObject, cell: Cell) {
  const below = cellBelow(tableOf(object), cell)
  if (!below) return editCell(object, cell, { marked: BEHIND })
  markCells(object, below)
  awaitText()
}

/** Tab opens the next cell, to be written anew. From one end of the table to the other nobody wants that. */
function goAcross(object: TableObject, cell: Cell, way: 1 | -1) {
  const next = nextCell(tableOf(object), cell, way)
  const isOverEnd = Math.sign(next[0] - cell[0] || next[1] - cell[1]) !== way
  editCell(object, next, isOverEnd ? { marked: BEHIND } : {})
}

/** Goes on in the marked cell, if its table is still selected. After an undo it is another record. */
function editAgain(id: string, marked: Marked) {
  const object = selectedTable()
  if (object?.id === id && markedIn(object)) editCell(object, cellFor(object), { marked })
}

/**
 * Lets the user type into a cell. Enter goes down to the next one, Tab across, and Shift+Enter begins a new
 * line.
 */
function typeInto(object: TableObject, cell: Cell, field: HTMLTextAreaElement) {
  const table = tableOf(object)
  const [row, col] = cell
  field.addEventListener('keydown', (event) => {
    const { key, shiftKey } = event
    const isEnd = key === 'Tab' || (key === 'Enter' && !shiftKey)
    if (isComposed(event) || !isEnd) return
    event.preventDefault()
    commitTextInput()
    if (key === 'Tab') goAcross(object, cell, shiftKey ? -1 : 1)
    else goDown(object, cell)
  })
  openOnPage(layOver(object, cell, field), 0, 0, {
    ended(isKept) {
      const text = field.value
      if (!isKept) awaitText()
      else if (text !== table.cells[row][col]) {
        changeTable(object, ({ cells }) => {
          cells[row][col] = text
        })
      }
    },
    lend: () => lendText(object, cell, field.value),
    goOn() {
      const marked = markedLetters(field)
      return () => editAgain(object.id, marked)
    },
  })
  markCells(object, cell)
}

interface Opening {
  /** What was typed already begins the text anew. */
  typed?: string
  /** The letters that are marked; all when absent. */
  marked?: Marked
}

/** Opens a cell for typing, in its own place on the page. */
export function editCell(object: TableObject, at: Cell, { typed, marked }: Opening = {}) {
  const table = tableOf(object)
  const cell = firstOf(blockAt(table, at))
  const [row, col] = cell
  const field = cellField()
  field.value = typed ?? table.cells[row][col]
  typeInto(object, cell, field)
  focusLetters(field, typed === undefined ? marked : BEHIND)
}

/** Browsers begin an input method only in a field that has the focus: this one waits over a marked cell. */
let waiting: HTMLTextAreaElement | undefined

function beginByMethod(field: HTMLTextAreaElement) {
  const object = selectedTable()
  if (!object || field !== waiting) return
  waiting = undefined
  field.removeAttribute('data-waits')
  const table = tableOf(object)
  const cell = firstOf(blockAt(table, cellFor(object)))
  const end = () => {
    if (field.value) return
    // Given up before a word was chosen, it leaves the cell as it was.
    field.value = table.cells[cell[0]][cell[1]]
    closeTextInput()
  }
  field.addEventListener('compositionend', end, { once: true })
  typeInto(object, cell, field)
}

function makeWaiting(): HTMLTextAreaElement {
  const oninput = () => beginByMethod(field)
  const field = cellField({ 'data-waits': true, tabindex: -1, oninput })
  return field
}

/** Gives the focus to the waiting field while cells are marked, unless something else needs it. */
function awaitText(pressed?: Element | null) {
  const object = selectedTable()
  if (isTextInputOpen()) return
  if (!object || !markedIn(object)) {
    waiting?.closest('.on-page')?.remove()
    waiting = undefined
    return
  }
  waiting ??= makeWaiting()
  const layer = layOnPage(layOver(object, cellFor(object), waiting), 0, 0)
  if (!layer.isConnected) $('pageWrap').append(layer)
  // On a board, a field with the focus would call up a keyboard.
  setAttr(waiting, 'inputmode', isByFinger() ? 'none' : null)
  const { activeElement } = document
  if (activeElement === document.body || activeElement === pressed) {
    waiting.focus({ preventScroll: true })
  }
}

export function startCellEditor() {
  for (const fact of ['selection', 'mode', 'frame size'] as const) on(fact, () => awaitText())
  // A press takes the focus away, and a button keeps it. One that was pressed by a key needs it.
  window.addEventListener('click', ({ target, detail }) => {
    awaitText(detail ? (target as Element).closest('button') : null)
  })
}

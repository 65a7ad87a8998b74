/*
 * Drives tables through the opened workbench. Most tests insert or paste a table, act on it by
 * pointer, key, menu or command, and compare its record, the drawn texts or the toast. The
 * workbench is opened once and each test starts on a new slide, so `table()` finds the table of
 * that test; it looks anew at every call and gives the first one on the slide. Places on the
 * screen are worked out from the record too, so they follow a table that has changed. The tests of
 * blocks and of headings need no page: they build records with `tableOf` and call the functions
 * directly.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import {
  choose,
  doublePress,
  drag,
  enter,
  key,
  openWorkbench,
  press,
  redo,
  rightPress,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { addSlide, lessonApply } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { selectObjects } from '../../lesson/page/selection'
import { PAGE_H, PAGE_W, pageToScreen } from '../../lesson/records/page-scale'
import { LESSON, slideObjects } from '../../lesson/records/state'
import { withDraft } from '../../mapview/tools/text-input'
import { edgesOf } from './grid'
import { lookOf } from './look'
import { markedIn } from './marked'
import { type Block, type TableObject, tableOf } from './record'
import { type Axis, deleteLine, insertLine } from './structure'

beforeAll(openWorkbench)
beforeEach(() => addSlide())

const table = () => slideObjects().find((object) => object.type === 'table') as TableObject
const cells = () => table().cells!

/** The middle of a cell on the screen. */
function cellOf(r: number, c: number) {
  // Place and size are shares of the page, so they are scaled before the edges are taken. A row of
  // cells has one edge more than it has cells: with edges at 0, 10 and 30, the middle of cell 1 is
  // (10 + 30) / 2 = 20.
  const { x, y, w, h } = table()
  const { colW, rowH } = tableOf(table())
  const middle = (edges: number[], at: number) => (edges[at] + edges[at + 1]) / 2
  const [px, py] = pageToScreen(
    x * PAGE_W + middle(edgesOf(colW, w * PAGE_W), c),
    y * PAGE_H + middle(edgesOf(rowH, h * PAGE_H), r),
  )
  return { x: px, y: py }
}

/** Pastes what another program has put on the clipboard. */
function paste(
  content: { html?: string; text?: string; picture?: boolean },
  target: Element = document.body,
) {
  // HTML, text and picture can lie in one clipboard, as a spreadsheet leaves them, so a test can
  // check which of them wins. The event bubbles, so that a paste into an open field also reaches
  // listeners further up.
  const clipboardData = new DataTransfer()
  if (content.html) clipboardData.setData('text/html', content.html)
  if (content.text) clipboardData.setData('text/plain', content.text)
  if (content.picture) clipboardData.items.add(new File(['x'], 'cells.png', { type: 'image/png' }))
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
  target.dispatchEvent(event)
}

function insertTable(rows: number, cols: number) {
  runCommand('addTable')
  enter('tbPickR', String(rows))
  enter('tbPickC', String(cols))
  key('Enter')
}

/** Types into the field that is open. */
function type(text: string) {
  // The value is set as a whole, with no key events, so it replaces whatever the field held, also
  // a first letter that `key` may have put there. The check on the element stops a test at once
  // when no editor is open.
  const field = document.activeElement as HTMLTextAreaElement
  expect(field.localName).toBe('textarea')
  field.value = text
}

/**
 * The page is drawn first, so that the texts belong to the present record. Empty cells give no
 * entry, and a cell with a line break gives one for each of its lines.
 */
const drawnTexts = () => {
  renderObjects()
  return [...$('decoSvg').querySelectorAll('text')].map((text) => text.textContent)
}

/**
 * The style sheet must not turn into text. Inside a cell `<br>` becomes a space, while the line
 * break of the source between 常住 and 人口 leaves nothing. The quotes around 10,432 are part of the
 * cell here, as HTML needs none to protect a comma.
 */
const POPULATION = `<html><body><style>td{color:red}</style><table>
  <tr><td rowspan=2>省级<br>行政区</td><td colspan=2>常住
    人口（万人）</td></tr>
  <tr><td>2010年</td><td>2020年</td></tr>
  <tr><td rowspan=3>广东</td><td>"10,432"</td><td>12,601</td></tr>
  <tr><td>8,502</td><td>9,808</td></tr><tr><td></td><td></td></tr>
  </table></body></html>`

// The table of the slide is copied first, after Escape has gone from the cell to the table, and a
// text and a picture come along with the HTML. None of them may take the place of the pasted
// table.
test('a table from a spreadsheet keeps each figure under its heading, whatever else was copied', () => {
  insertTable(2, 2)
  press(cellOf(0, 0))
  key('Escape')
  document.execCommand('copy')
  paste({ html: POPULATION, text: 'x', picture: true })
  // The inserted table comes first on the slide and the pasted one second. A block is first row,
  // first column, last row, last column, all of them included: the heading over columns 1 and 2 is
  // `[0, 1, 0, 2]`.
  const pasted = slideObjects()[1] as TableObject
  expect(pasted.cells).toEqual([
    ['省级 行政区', '常住人口（万人）', ''],
    ['', '2010年', '2020年'],
    ['广东', '"10,432"', '12,601'],
    ['', '8,502', '9,808'],
  ])
  // The empty row below goes, and so does the part of the joined cell that lay in it.
  expect(pasted.merge).toEqual([
    [0, 0, 1, 0],
    [0, 1, 0, 2],
    [2, 0, 3, 0],
  ])
})

// A doubled quote inside quotes stands for one. Empty rows and columns at the outside go, but the
// empty row between 省 and 广东 stays. A single line with a comma is no table, nor are two lines
// without any separator.
test('quotes protect commas, tabs and line breaks of a text', () => {
  const cases: [text: string, cells: string[][] | undefined][] = [
    [
      '省,人口\n广东,"12,601"\n山东,"10 ""152"""\n\n',
      [
        ['省', '人口'],
        ['广东', '12,601'],
        ['山东', '10 "152"'],
      ],
    ],
    [
      '\t\t\n\t省\t"人口\n万人"\n\n\t广东\t12601',
      [
        ['省', '人口 万人'],
        ['', ''],
        ['广东', '12601'],
      ],
    ],
    ['一行,不是表格', undefined],
    ['两行\n没有分隔', undefined],
  ]
  // Undo takes a pasted table away, since `table()` would find it again in the next case. Where no
  // table is expected there is none to take back.
  for (const [text, found] of cases) {
    paste({ text })
    expect(table()?.cells).toEqual(found)
    if (found) undo()
  }
})

/**
 * The bullet is a letter `l` in a symbol font, set apart by `mso-list:Ignore`. In the plain text
 * it is an `l` with a tab behind it, which looks just like a first column.
 */
const LISTED = `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'>
  <span style='font-family:Wingdings;mso-list:Ignore'>l<span>&nbsp;&nbsp;</span></span>长江</p>`

// The plain text alone would mislead: bullets, numbers and indents put a tab in each line, and
// 8,848.86 has a comma. The HTML beside it shows paragraphs, headings or a list. Tabs inside its
// paragraphs, or commas in `pre`, do make columns, and km² can only come from its `sup`.
test('sentences and lists from a text program make no table, columns and code do', () => {
  const cases: [html: string, text: string, cells: string[][] | undefined][] = [
    ['<p>珠峰海拔8,848.86米</p><p>第二句</p>', '珠峰海拔8,848.86米\r\n第二句\r\n', undefined],
    [LISTED, 'l\t长江, 6300\r\nl\t黄河, 5464\r\n', undefined],
    ['<p>第一段</p><p>第二段</p>', '\t第一段\r\n\t第二段\r\n', undefined],
    ['<h1>地形</h1><h1>气候</h1>', '1.\t地形\r\n2.\t气候\r\n', undefined],
    ['<ol><li>长江</li><li>黄河</li></ol>', '1.\t长江\n2.\t黄河', undefined],
    [
      '<p>河流\t长度</p><p>长江\t6,300 km<sup>2</sup></p>',
      '河流\t长度\r\n长江\t6,300 km2\r\n',
      [
        ['河流', '长度'],
        ['长江', '6,300 km²'],
      ],
    ],
    [
      '<pre>a,1\nb,2</pre>',
      'a,1\nb,2',
      [
        ['a', '1'],
        ['b', '2'],
      ],
    ],
  ]
  for (const [html, text, found] of cases) {
    paste({ html, text })
    expect(table()?.cells).toEqual(found)
    if (found) undo()
  }
})

const MASS = `<table><tr><td>5.97×10<sup><span lang=EN-US>24</span></sup> kg</td>
  <td>CO<sub>2</sub></td><td>Ca<sup>2+</sup></td><td>人口<sup>[1]</sup></td></tr></table>`
/**
 * Plain text loses what is raised or lowered: 10²⁴ reads 1024 here. The right cells can therefore
 * only come from the HTML.
 */
const MASS_TEXT = '5.97×1024 kg\tCO2\tCa2+\t人口[1]'

// The same row is pasted in three ways: as a new table, into marked cells, and into an open field,
// where it becomes one text with tabs between the cells. The note mark `[1]` is raised as well,
// but stays in plain signs.
test('powers of ten and formulas stay what they are in new tables, marked cells and open texts', () => {
  const cells = ['5.97×10²⁴ kg', 'CO₂', 'Ca²⁺', '人口[1]']
  paste({ html: `<p>质量见下表</p>${MASS}`, text: `质量见下表\n${MASS_TEXT}` })
  expect(table().cells).toEqual([cells])
  expect($('toast').textContent).toContain('表格以外的内容没有放进来')
  undo()
  insertTable(2, 4)
  press(cellOf(1, 0))
  paste({ html: MASS, text: MASS_TEXT })
  expect(table().cells![1]).toEqual(cells)
  doublePress(cellOf(0, 0))
  paste({ html: MASS, text: MASS_TEXT }, document.activeElement!)
  key('Tab')
  expect(table().cells![0][0]).toBe(cells.join('\t'))
})

// Of 45 rows and 16 columns 40 and 14 are kept, while the toast gives the size of the source. All
// 560 figures must be drawn, none of them cut short with an ellipsis.
test('a large table is readable, and what was left out is told', () => {
  const row = (r: number) => Array.from({ length: 16 }, (_, c) => String(12649 + r + c)).join('\t')
  paste({ text: Array.from({ length: 45 }, (_, r) => row(r)).join('\n') })
  expect(table()).toMatchObject({ rows: 40, cols: 14 })
  expect($('toast').textContent).toContain('45 行 16 列')
  const shown = drawnTexts()
  expect(shown).toHaveLength(40 * 14)
  expect(shown.some((text) => text?.includes('…'))).toBe(false)
  const tops = [...$('decoSvg').querySelectorAll('text')].map((text) =>
    text.getBoundingClientRect(),
  )
  // Texts are drawn row by row, so with 14 columns number 14 is the first of the second row. It
  // may reach into the row above by 2 pixels at most.
  expect(tops[14].top).toBeGreaterThanOrEqual(tops[0].bottom - 2)
})

// Enter with `isComposing` belongs to the input method and must not end the typing; Tab does. The
// second Tab leaves the block over columns 1 and 2, so 广东 lands in the first cell of the next row
// and not in the covered one.
test('the keyboard fills a table, past merged cells', () => {
  insertTable(4, 3)
  drag([cellOf(0, 1), cellOf(0, 2)])
  runCommand('tbMerge')
  doublePress(cellOf(0, 0))
  for (const text of ['省', '人口', '广东']) {
    type(text)
    key('Enter', { isComposing: true })
    key('Tab')
  }
  type('1\n2')
  key('Enter')
  expect(cells().slice(0, 2)).toEqual([
    ['省', '人口', ''],
    ['广东', '1\n2', ''],
  ])
  expect(drawnTexts()).toEqual(['省', '人口', '广东', '1', '2'])
  // Enter ended the typing and went on to the cell below; on a marked cell it opens the editor.
  key('ArrowUp')
  // Enter had gone from (1, 1) to (2, 1). Up and right lead to (1, 2), which is still empty, and
  // the next Enter opens it.
  key('ArrowRight')
  key('Enter')
  type('半个字')
  // The autosave takes along what is being typed, and leaves the table as it was.
  expect(withDraft(() => cells()[1][2])).toBe('半个字')
  expect(cells()[1][2]).toBe('')
  // Leaving the slide ends the typing and keeps the text. The way back is one slide earlier,
  // because the new one has become the current one.
  addSlide()
  lessonApply(LESSON.cur - 1)
  expect(cells()[1][2]).toBe('半个字')
})

// The block covers rows and columns 1 and 2. The first arrow goes from it to the cell beyond, the
// second finds the edge of the table and stays: to the right that is (1, 3), downwards (3, 1).
// What is pasted shows where the mark ended up.
test('arrows go to the next cell that is seen, past merged ones, and stay at the edge', () => {
  insertTable(4, 4)
  drag([cellOf(1, 1), cellOf(2, 2)])
  runCommand('tbMerge')
  for (const way of ['Right', 'Left', 'Down', 'Up']) {
    press(cellOf(1, 1))
    for (let n = 0; n < 2; n++) key(`Arrow${way}`)
    paste({ text: way })
  }
  expect(cells()).toEqual([
    ['', 'Up', '', ''],
    ['Left', '', '', 'Right'],
    ['', '', '', ''],
    ['', 'Down', '', ''],
  ])
  // Enter in the editor must take the same way down as the arrow: past row 2, which the block
  // covers, to (3, 1).
  doublePress(cellOf(1, 1))
  key('Enter')
  paste({ text: 'Enter' })
  expect(cells()[3][1]).toBe('Enter')
})

test('a line that is pulled stays under the pointer', () => {
  insertTable(3, 3)
  const ways = [[40, 0], [0, 20]] // biome-ignore format: pairs
  for (const [dx, dy] of ways) {
    const [cell, next] = [cellOf(0, 0), dx ? cellOf(0, 1) : cellOf(1, 0)]
    // The line is midway between two middles only because the columns, and the rows, are still
    // equal when each is pulled. `lineBefore` finds it where they differ.
    const line = { x: (cell.x + next.x) / 2, y: (cell.y + next.y) / 2 }
    drag([line, { x: line.x + dx, y: line.y + dy }])
    const { x, y } = cellOf(0, 0)
    // Pulling the line by 40 makes the first cell 40 wider, and its middle moves by half of that,
    // 20. A difference of less than half a pixel is let through.
    expect([x - cell.x, y - cell.y]).toEqual([expect.closeTo(dx / 2, 0), expect.closeTo(dy / 2, 0)])
  }
})

test('what is typed begins a marked cell anew, also by an input method; elsewhere it does nothing', async () => {
  insertTable(3, 3)
  press(cellOf(0, 0))
  for (const [at, text] of ['省', '25', '3'].entries()) {
    key(text[0])
    type(text)
    // The third text is left open on purpose. The press on another cell below has to end the
    // typing and keep 3.
    if (at < 2) key('Enter')
  }
  press(cellOf(1, 0))
  // A cell that is only marked has the focus in a field already, since an input method needs one
  // to compose in. The arrow moves the mark to (2, 0), and the same field must still have the
  // focus.
  const field = document.activeElement as HTMLTextAreaElement
  // Until a letter comes, keys and clipboard are for the cell.
  key('ArrowDown')
  expect(cells().map(([text]) => text)).toEqual(['省', '25', '3'])
  expect(document.activeElement).toBe(field)
  // The composition is sent through the browser's own protocol, so that the field goes through a
  // real one. If the focus moved between `s` and `sh`, the composition would break off; 山 must end
  // up in place of the old 3.
  const compose = (text: string) =>
    cdp().send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
  await compose('s')
  await compose('sh')
  await cdp().send('Input.insertText', { text: '山' })
  expect(document.activeElement).toBe(field)
  press(cellOf(0, 1))
  expect(cells()[2][0]).toBe('山')

  // Escape brings back the old text, yet what was typed isn't lost: redo puts 县 into the cell.
  press(cellOf(0, 0))
  key('县')
  key('Escape')
  expect(cells()[0][0]).toBe('省')
  redo()
  expect(cells()[0][0]).toBe('县')

  // After Escape no cell is marked, so these keys must write nothing into the table. The view and
  // the tool are checked along with the empty cell.
  press(cellOf(0, 1))
  key('Escape')
  for (const name of ['2', 'p', '[']) key(name)
  expect([S.shown, S.tool, cells()[0][1]]).toEqual(['2d', 'pan', ''])
})

// Enter moves the mark one cell down each time, so an undo has to bring back the mark as well as
// the text. After 错字 is taken back, 对 must go into row 1 and not into row 2, where the mark had
// gone.
test('after an undo, typing goes on in the cell whose text came back', () => {
  insertTable(3, 3)
  press(cellOf(0, 0))
  for (const text of ['省', '错字']) {
    key(text[0])
    type(text)
    key('Enter')
  }
  undo()
  key('对')
  type('对')
  key('Enter')
  expect(cells().map(([text]) => text)).toEqual(['省', '对', ''])
  // What changed no text leaves the marked cell as it was.
  runCommand('tbZebra')
  undo()
  key('市')
  type('市')
  key('Enter')
  expect(cells().map(([text]) => text)).toEqual(['省', '对', '市'])
  // Also when the table was left since.
  selectObjects([])
  undo()
  key('县')
  type('县')
  key('Enter')
  expect(cells().map(([text]) => text)).toEqual(['省', '对', '县'])
  // The steps that are left are 省, 对 and 县, as what was undone before has been replaced. Three
  // undos empty the column and lead back to the first cell, where 国 goes.
  for (let times = 0; times < 3; times++) undo()
  key('国')
  type('国')
  key('Enter')
  expect(cells().map(([text]) => text)).toEqual(['国', '', ''])
})

test('keys and the clipboard go to the marked cells, the rim and Escape to the table', () => {
  insertTable(3, 3)
  press(cellOf(1, 1))
  // From (1, 1) there is room for two columns, so `c` falls outside and is told as one cell. The
  // line break at the end makes no further row.
  paste({ text: 'a\tb\tc\r\nd\te\r\n' })
  expect(cells()).toEqual([
    ['', '', ''],
    ['', 'a', 'b'],
    ['', 'd', 'e'],
  ])
  expect($('toast').textContent).toContain('1 格超出')
  key('ArrowRight', { shiftKey: true })
  expect($('tbCellInfo').textContent).toBe('选中 1×2')
  key('Delete')
  expect(cells()[1]).toEqual(['', '', ''])
  undo()
  press(cellOf(1, 1))
  // The same key does two things: with cells marked Delete empties them, after Escape it removes
  // the whole table.
  key('Escape')
  key('Delete')
  expect(table()).toBeUndefined()
  undo()
  const { x, y } = cellOf(0, 0)
  const [left, top] = pageToScreen(table().x * PAGE_W, table().y * PAGE_H)
  const before = table().x
  // The pointer goes down 4 pixels inside the left edge, on the rim, so the table moves instead of
  // its cells being marked.
  drag([
    { x: left + 4, y },
    { x: left + 60, y },
    { x: left + 64, y },
  ])
  expect(table().x).toBeGreaterThan(before)
  expect(top).toBeLessThan(y)
  expect(x).toBeGreaterThan(left)
})

/**
 * A copy through JSON shares nothing with the live table, so later changes can't reach a record
 * that was kept. Keys that are undefined drop out on the way.
 */
const record = () => JSON.parse(JSON.stringify(table()))

test('undo and redo go through the same records when rows, columns and blocks change', () => {
  insertTable(4, 4)
  press(cellOf(1, 1))
  paste({ text: 'a\tb\nc\td' })
  const steps = [record()]
  const acts = [
    () => drag([cellOf(2, 2), cellOf(1, 1)]),
    () => runCommand('tbMerge'),
    () => runCommand('tbCenter'),
    () => runCommand('tbRowAdd'),
    () => press(cellOf(1, 1)),
    () => chooseFromMenu(cellOf(1, 1), '删除本行'),
    () => chooseFromMenu(cellOf(1, 1), '左侧插入列'),
    () => runCommand('tbPlain'),
    () => runCommand('tbPlain'),
    () => drag([lineBefore(1), { ...lineBefore(1), x: lineBefore(1).x + 20 }]),
  ]
  for (const act of acts) {
    act()
    // Acts that leave the record alone add no step: marking by a drag, the press and the second
    // `tbPlain`. The other seven and the start make eight records, and each undo must go back by
    // exactly one.
    if (JSON.stringify(record()) !== JSON.stringify(steps.at(-1))) steps.push(record())
  }
  expect(steps).toHaveLength(8)
  const last = steps.at(-1)
  // The block began as `[1, 1, 2, 2]`. Deleting its first row leaves `[1, 1, 1, 2]`, and the
  // column put in on its left makes that `[1, 2, 1, 3]`. The row that was added makes up for the
  // deleted one, so there are 4 rows and 5 columns.
  expect(last).toMatchObject({ rows: 4, cols: 5, merge: [[1, 2, 1, 3]] })
  expect(last.cells[1]).toEqual(['', '', 'a', '', ''])
  expect(last.cellStyle).toMatchObject({ '1,2': { align: 'center' } })
  for (const step of steps.slice(0, -1).reverse()) {
    undo()
    expect(record()).toEqual(step)
  }
  for (const step of steps.slice(1)) {
    redo()
    expect(record()).toEqual(step)
  }
})

/** The line on the left of a column, where it can be pulled. */
function lineBefore(c: number) {
  // The middles of two columns are half of both widths apart, and the line is half of the first
  // width away from the first middle. With widths 1 and 3 it lies 1 / (1 + 3), a quarter of the
  // way.
  const [one, other] = [cellOf(0, c - 1), cellOf(0, c)]
  const { colW } = tableOf(table())
  const share = colW[c - 1] / (colW[c - 1] + colW[c])
  return { x: one.x + (other.x - one.x) * share, y: one.y }
}

function chooseFromMenu(place: { x: number; y: number }, label: string) {
  rightPress(place)
  const entries = [...document.querySelectorAll('[role=menuitem]')]
  press(entries.find((entry) => entry.textContent.trim() === label)!)
}

/** What becomes of a block of three columns and two rows, the second and the third, and of one that is narrower. */
const AROUND_BLOCKS: [
  block: Block,
  change: typeof insertLine | typeof deleteLine,
  at: number,
  after?: Block,
][] = [
  [[1, 0, 2, 2], insertLine, 0, [2, 0, 3, 2]],
  [[1, 0, 2, 2], insertLine, 1, [2, 0, 3, 2]],
  [[1, 0, 2, 2], insertLine, 2, [1, 0, 3, 2]],
  [[1, 0, 2, 2], insertLine, 3, [1, 0, 2, 2]],
  [[1, 0, 2, 2], deleteLine, 0, [0, 0, 1, 2]],
  [[1, 0, 2, 2], deleteLine, 1, [1, 0, 1, 2]],
  [[1, 0, 2, 2], deleteLine, 2, [1, 0, 1, 2]],
  [[1, 0, 2, 2], deleteLine, 3, [1, 0, 2, 2]],
  [[1, 0, 1, 2], deleteLine, 1],
  [[1, 0, 2, 0], deleteLine, 1, [1, 0, 1, 0]],
  [[1, 0, 2, 0], deleteLine, 2, [1, 0, 1, 0]],
]

test('a block keeps its text and look whichever row or column comes or goes', () => {
  for (const axis of ['rows', 'cols'] satisfies Axis[]) {
    // The cases are written for rows. For columns each block is mirrored, so that both axes have
    // to follow the same rules.
    const turn = ([r0, c0, r1, c1]: Block): Block =>
      axis === 'rows' ? [r0, c0, r1, c1] : [c0, r0, c1, r1]
    // A line put in at the first line of a block pushes it on, one inside makes it longer, one
    // behind it changes nothing. When the first line is deleted, text and look pass to the line
    // that follows; they go only with the last line of the block.
    for (const [block, change, at, after] of AROUND_BLOCKS) {
      const [r, c] = turn(block)
      const cellStyle = { [`${r},${c}`]: { fill: '#aabbcc' } }
      const changed = tableOf({ rows: 4, cols: 4, merge: [turn(block)], cellStyle })
      changed.cells[r][c] = '山'
      change(changed, axis, at)
      if (!after) {
        expect([changed.merge, changed.cells.flat().join(''), changed.cellStyle]).toEqual([
          [],
          '',
          {},
        ])
        continue
      }
      const [top, left, end, right] = turn(after)
      const which = `${axis} ${block} ${change.name} ${at}`
      // A block that has shrunk to a single cell is no longer listed as merged, but its text and
      // look stay in that cell. `[1, 0, 2, 0]` without row 1 is such a case.
      expect(changed.merge, which).toEqual(end > top || right > left ? [turn(after)] : [])
      expect(changed.cells.flat().join(''), which).toBe('山')
      expect([changed.cells[top][left], changed.cellStyle], which).toEqual([
        '山',
        { [`${top},${left}`]: { fill: '#aabbcc' } },
      ])
    }
  }
})

test('headings are as high as their highest cell, and bands begin below them', () => {
  const bands = (merge: Block[], tbStyle = {}) => {
    const striped = tableOf({ rows: 5, cols: 2, merge, tbStyle })
    const { headFill, zebraBg } = striped.tbStyle
    // Column 1 is asked while the blocks are in column 0, so the look must come from the row and
    // not from the block itself.
    const fills = [0, 1, 2, 3, 4].map((r) => lookOf(striped, [r, 1, r, 1]).fill)
    return fills.map((fill) => (fill === headFill ? 'H' : fill === zebraBg ? '=' : '·')).join('')
  }
  // A heading cell two rows high makes two heading rows. One that takes up the whole column counts
  // as one row, as nothing would be left below it, and a block further down changes nothing.
  // Without a heading the first band is the second row.
  const found = [[], [[0, 0, 1, 0]], [[0, 0, 4, 0]], [[2, 0, 3, 0]]].map((merge) =>
    bands(merge as Block[]),
  )
  expect(found).toEqual(['H=·=·', 'HH=·=', 'H=·=·', 'H=·=·'])
  expect([bands([], { head: false }), bands([], { zebra: false })]).toEqual(['·=·=·', 'H····'])
})

test('a new row is as high as its neighbour; only at the end of the page do rows share', () => {
  insertTable(3, 3)
  const heights = () => {
    const edges = edgesOf(tableOf(table()).rowH, table().h * 100)
    return edges.slice(1).map((edge, at) => Math.round(edge - edges[at]))
  }
  const add = () => chooseFromMenu(cellOf(0, 0), '下方插入行')
  expect(heights()).toEqual([8, 8, 8])
  add()
  expect(heights()).toEqual([8, 8, 8, 8])
  // Four rows of 8 from 64 end at 96, which leaves 4 for a fifth. The new row and the one it was
  // put next to share 8 + 4, so each gets 6; the others keep their 8, and the table ends at 100.
  table().y = 0.64
  add()
  expect(heights()).toEqual([6, 6, 8, 8, 8])
  expect(table().y + table().h).toBeCloseTo(1)
  undo()
  expect(heights()).toEqual([8, 8, 8, 8])
})

test('the menu of a cell adds and takes away what it names, beside that cell', () => {
  insertTable(3, 3)
  for (const [n, letter] of [...'abcdefghi'].entries()) cells()[Math.floor(n / 3)][n % 3] = letter
  const now = () =>
    cells()
      .map((row) => row.map((text) => text || '·').join(''))
      .join(' ')
  const made = ['上方插入行', '下方插入行', '左侧插入列', '右侧插入列', '删除本行', '删除本列'].map(
    (label) => {
      rightPress(cellOf(1, 1))
      choose(label)
      // The mark stays on `e` when lines are added around it, though its row or column number may
      // change. When its own line is deleted, the cell that moves into its place is marked: `h`
      // from below, `f` from the right.
      const [r, c] = markedIn(table())!.from
      const after = `${now()}, ${cells()[r][c]} is marked`
      undo()
      return after
    },
  )
  expect(made).toEqual([
    'abc ··· def ghi, e is marked',
    'abc def ··· ghi, e is marked',
    'a·bc d·ef g·hi, e is marked',
    'ab·c de·f gh·i, e is marked',
    'abc ghi, h is marked',
    'ac df gi, f is marked',
  ])
})

test('a menu is about all marked cells when it opens on one of them, else about its own', () => {
  insertTable(4, 4)
  const about = [
    [1, 1],
    [2, 2],
    [0, 1],
    [3, 1],
    [1, 0],
    [1, 3],
  ].map(([r, c]) => {
    // biome-ignore format: cells
    drag([cellOf(1, 1), cellOf(2, 2)])
    // The first two places are in the marked block and keep it. The other four lie just outside,
    // one on each side, and there the menu marks its own cell.
    rightPress(cellOf(r, c))
    const marked = $('tbCellInfo').textContent
    key('Escape')
    return marked
  })
  const [all, one] = ['选中 2×2', '选中 1×1']
  expect(about).toEqual([all, all, one, one, one, one])
  // Whoever marks beyond an edge means the cells there.
  const [first, last] = [cellOf(0, 0), cellOf(3, 3)]
  const corners = [{ x: first.x - 200, y: first.y - 60 }, { x: last.x + 200, y: last.y + 60 }] // biome-ignore format: pairs
  const marked = corners.map((corner, n) => {
    // The drags start at (1, 1) and (2, 2) and end outside the table. The mark must stop at the
    // outermost cells instead of getting lost.
    drag([cellOf(n + 1, n + 1), corner])
    return String(markedIn(table())!.span)
  })
  expect(marked).toEqual(['0,0,1,1', '2,2,3,3'])
})

test('the buttons put words where they say, in the marked cell alone', () => {
  insertTable(2, 2)
  Object.assign(cells()[0], ['山', '河'])
  const placeOf = (word: string) => {
    renderObjects()
    const text = [...$('decoSvg').querySelectorAll('text')].find(
      ({ textContent }) => textContent === word,
    )!
    const { x, y, width, height } = text.getBoundingClientRect()
    const [middle, next] = [cellOf(0, word === '山' ? 0 : 1), cellOf(1, 1)]
    const [W, H] = [Math.abs(next.x - cellOf(0, 0).x), next.y - middle.y]
    // Gives 0, 1 or 2 for the third of the cell in which the middle of the word lies. In a cell 90
    // wide, a word 30 to the left gives round(-1) + 1 = 0, which is 左. The distance between two
    // middles serves as the size, as all cells are equal.
    const third = (way: number, size: number) => Math.round((3 * way) / size) + 1
    return (
      '左中右'[third(x + width / 2 - middle.x, W)] + '上中下'[third(y + height / 2 - middle.y, H)]
    )
  }
  press(cellOf(0, 0))
  // The looks add up: `tbCenter` comes after `tbBottom` and leaves the word at the bottom. 河 is
  // placed anew each time to show that its cell never changes.
  const places = ['tbRight', 'tbBottom', 'tbCenter', 'tbTop', 'tbLeft', 'tbMiddle'].map((act) => {
    runCommand(act)
    return placeOf('山') + placeOf('河')
  })
  expect(places).toEqual(['右中左中', '右下左中', '中下左中', '中上左中', '左上左中', '左中左中'])
})

test('rows and columns are made even, and blocks are taken apart again', () => {
  insertTable(3, 3)
  Object.assign(table(), { colW: [1, 2, 4], rowH: [3, 1, 1] })
  // Widths and heights are weights, so they are compared by their ratio to the first and not by
  // their size.
  const shares = () =>
    [table().colW, table().rowH].map((all) => all!.map((share) => share / all![0]))
  runCommand('tbEvenRows')
  expect(shares()).toEqual([[1, 2, 4], [1, 1, 1]]) // biome-ignore format: shares
  runCommand('tbEvenCols')
  expect(shares()).toEqual([[1, 1, 1], [1, 1, 1]]) // biome-ignore format: shares
  cells()[0] = ['a', 'b', 'c']
  // The drag runs backwards, yet the text of the upper left cell is the one that stays. `b` is the
  // one other filled cell in the block, which the toast tells; `c` lies outside.
  drag([cellOf(1, 1), cellOf(0, 0)])
  runCommand('tbMerge')
  expect([$('toast').textContent, cells()[0], table().merge]).toEqual([
    expect.stringContaining('另有 1 格'),
    ['a', '', 'c'],
    [[0, 0, 1, 1]],
  ])
  press(cellOf(0, 0))
  paste({ text: 'a\tb' })
  expect($('toast').textContent).toBe('有 1 格被合并的单元格盖住，看不到')
  undo()
  // The larger block takes the place of the one inside it, so no two blocks overlap. Splitting
  // later frees the cells but doesn't bring `b` back.
  drag([cellOf(2, 2), cellOf(0, 0)])
  runCommand('tbMerge')
  expect(table().merge).toEqual([[0, 0, 2, 2]])
  undo()
  press(cellOf(0, 0))
  runCommand('tbSplit')
  expect([cells()[0], tableOf(table()).merge]).toEqual([['a', '', 'c'], []])
})

test('an insert beyond what a table can hold is refused', () => {
  insertTable(2, 2)
  // The size is written straight into the record. The heights go with it, as they were made for
  // two rows and not for 80.
  Object.assign(table(), { rows: 80, rowH: undefined })
  runCommand('tbRowAdd')
  expect(tableOf(table()).rows).toBe(80)
  expect($('toast').textContent).toContain('最多 80 行')
  addSlide()
  insertTable(2, 2)
  cells()[0][0] = '山'
  // The first deletion leaves one line and the second is refused, for rows and then for columns.
  // What remains is the one cell with its text.
  const told = ['tbRowDel', 'tbColDel'].map((act) => {
    for (let times = 0; times < 2; times++) runCommand(act)
    return $('toast').textContent
  })
  expect([cells(), told]).toEqual([[['山']], ['表格至少要有一行', '表格至少要有一列']])
})

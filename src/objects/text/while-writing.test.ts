/*
 * Plays through writing in a text or table cell while buttons, fields, undo and redo are used,
 * with real key presses and clicks. Each test begins on a new slide and puts its object there
 * first, which is why the helpers read `slideObjects()[0]`. Two states are compared throughout:
 * `editor()` has what stands in the open field, `textNow` and `cellNow` what the object has taken
 * over so far.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { doublePress, onPage, openWorkbench } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { addObject } from '../../lesson/page/edit-objects'
import type { TextObject } from '../../lesson/records/objects'
import { NEW_TEXT } from '../../lesson/records/placeholders'
import { slideObjects } from '../../lesson/records/state'
import { makeTable } from '../table/make'
import type { TableObject } from '../table/record'

beforeAll(openWorkbench)
beforeEach(() => addSlide())

const type = (keys: string) => userEvent.keyboard(keys)
const UNDO = '{Control>}z{/Control}'
const REDO = '{Control>}y{/Control}'

/** Real presses: only those move the focus as a browser does. */
const click = (selector: string) => userEvent.click(document.querySelector(selector)!)

const editor = () =>
  document.querySelector<HTMLTextAreaElement>('#txtInput textarea, textarea#txtInput')

function openText() {
  addObject({ id: 'dx', type: 'text', text: '山', x: 0.2, y: 0.4, w: 0.4, h: 0.2 })
  doublePress(onPage(380, 270))
}

function openCell() {
  addObject(makeTable({ cells: [['河'], ['山']], merge: [] }))
  // The press has to land in the second row, the cell that `cellNow` reads.
  doublePress(onPage(400, 270))
}

const textNow = () => {
  const { text, bold, size } = slideObjects()[0] as TextObject
  // A text without a size of its own is drawn at the preset 28.
  return [text, !!bold, size ?? 28]
}

const cellNow = () => {
  const { cells, cellStyle } = slideObjects()[0] as TableObject
  const { bold, font } = cellStyle?.['1,0'] ?? {}
  return [cells![1][0], !!bold, font]
}

async function typeSize() {
  await click('.rb-pane.on [data-field=size]')
  await type('{Control>}a{/Control}40{Enter}')
}

/** A list whose choice is the one that it had tells nothing. */
async function leaveList() {
  await click('.rb-pane.on [data-table=font]')
  await type('{Escape}')
}

test.each([
  ['a text', openText, '[data-act=text-bold]', typeSize, textNow, [28, 40]],
  ['a cell', openCell, '[data-act=tbBold]', leaveList, cellNow, [undefined, undefined]],
] as const)(
  '%s stays open while it is formatted, and undo goes back through all',
  async (...all) => {
    const [, open, bold, choose, now, [before, after]] = all
    open()
    await type('{End}甲')
    await click(`.rb-pane.on ${bold}`)
    // A blank would press the bold button again if it still had the focus.
    await type('乙 ')
    await choose()
    await type('k')
    // The k is only in the field yet; the object holds what was written up to the last format.
    expect([editor()?.value, ...now()]).toEqual(['山甲乙 k', '山甲乙 ', true, after])
    await type(UNDO)
    expect(editor()?.value).toBe('山甲乙 ')
    // The list of the cell was left unchanged, so only the text has a size to undo.
    if (before !== after) await type(UNDO)
    expect(now()).toEqual(['山甲乙 ', true, before])
    await type(UNDO)
    expect(now()).toEqual(['山甲', true, before])
    await type(UNDO)
    expect(now()).toEqual(['山甲', false, before])
    // The caret must still be behind 甲: were all marked, 丁 alone would be left.
    await type('丁')
    expect(editor()?.value).toBe('山甲丁')
  },
)

test('redo finds the letters, too, that were undone before a format', async () => {
  openText()
  await type('{End}甲')
  await click('.rb-pane.on [data-act=text-bold]')
  // The first undo is the browser's own and takes 乙 out of the field; the second takes back the
  // bold. That replaces the field, so the editor has to hand 乙 on for the second redo.
  await type(`乙${UNDO}${UNDO}`)
  expect([editor()?.value, ...textNow()]).toEqual(['山甲', '山甲', false, 28])
  await type(`${REDO}${REDO}`)
  expect([editor()?.value, ...textNow()]).toEqual(['山甲乙', '山甲乙', true, 28])
})

test('what redo brings in place of a new text is written on, not over', async () => {
  addObject({ id: 'dx', type: 'text', text: NEW_TEXT, x: 0.2, y: 0.4, w: 0.4, h: 0.2 })
  doublePress(onPage(380, 270))
  await type('甲')
  await click('#btnUndo')
  await click('#btnRedo')
  // With the whole text marked again, as for the words of a new text, 乙 would replace 甲.
  await type('乙')
  expect(editor()?.value).toBe('甲乙')
})

test('what formats nothing ends the writing, and no button keeps the keys', async () => {
  openText()
  // Tab does nothing in the editor, so Backspace removes 子 and not the object.
  await type('{End}甲子{Tab}{Backspace}')
  await click('#miniBar [data-act=objCopy]')
  await type('乙 ')
  // Had the button kept the focus, the blank would have made a third object.
  expect(slideObjects().map((object) => (object as TextObject).text)).toEqual(['山甲', '山甲'])
  expect([editor(), document.activeElement]).toEqual([null, document.body])
})

test.each([
  ['a text', openText, '[data-field=size]'],
  ['a cell', openCell, '[data-table=font]'],
])('a press on %s goes on with it when a field has got the keys', async (_, open, field) => {
  open()
  await type('{End}甲')
  await click(`.rb-pane.on ${field}`)
  const { left, top } = $('pageWrap').getBoundingClientRect()
  // This is inside the text's box but well behind its letters, so the caret goes to the end.
  // `force` lets the click through although other elements lie over the wrapper.
  const { x, y } = onPage(500, 270)
  await userEvent.click($('pageWrap'), { position: { x: x - left, y: y - top }, force: true })
  await type('k')
  expect(editor()?.value).toBe('山甲k')
})

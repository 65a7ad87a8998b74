/*
 * Checks that a series of small changes by slider, typing or arrow keys makes one undo step, and
 * none if it ends where it began. A map pin and a text object on a page are changed through their
 * controls, then read back from the state after undo and redo. Within a test the order matters,
 * because each expectation rests on the history that the lines before it left.
 */
import { beforeAll, expect, test } from 'vitest'
import { openDataWindow } from '../src/core/joints/data-window'
import { S } from '../src/core/state/state'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { newObjectId } from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { setTool } from '../src/mapview/hand/tools'
import { projAutosave } from '../src/project/stores/autosave'
import { isKept } from '../src/project/workspace/copies'
import { cell, load, ridge } from './ridge'
import { drag, key, onPage, openWorkbench, press, pull, redo, undo } from './workbench'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
  openDataWindow('map')
})

const control = (selector: string) => document.querySelector<HTMLInputElement>(selector)!

/** Types into a field one text after the other, as if letter by letter. */
function type(field: HTMLInputElement, ...texts: string[]) {
  field.focus()
  for (const text of texts) {
    field.value = text
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
}

/**
 * Expects the pin at cell (40, 40) and opens its controls anew, since drawing or undoing in
 * between may have closed them.
 */
function selectPin() {
  setTool('select')
  press(cell(40, 40))
  key('Enter')
}

const pin = () => [S.symbols[0].name, S.symbols[0].size]

test('what is moved or typed there and back is no step, and the next one takes nothing else along', async () => {
  setTool('pin')
  press(cell(40, 40))
  selectPin()
  // Ends at 30, the size the pin started with, so no step may remain.
  pull(control('#pinSize'), 50, 30)
  key('a')
  drag([cell(80, 40), cell(90, 50)])
  selectPin()
  pull(control('#pinSize'), 40, 50)
  // Takes back the change to 50 alone; the annotation drawn before it stays.
  undo()
  expect([pin(), S.annotations.length]).toEqual([['新地标', 30], 1])

  selectPin()
  // Size, opacity and name all return to what they were. Had one of them counted as an edit, the
  // redo below would have nothing left to bring back.
  pull(control('#pinSize'), 60, 30)
  pull(control('[data-op]'), 0.4, 1)
  type(control('#objName'), '新地标甲', '新地标')
  control('#objName').blur()
  redo()
  expect(pin()).toEqual(['新地标', 50])

  selectPin()
  type(control('#objName'), '甲')
  // Saves in the middle of the typing. The letters after it are unsaved again, yet one undo still
  // takes back the whole name.
  expect(await projAutosave(true)).toBe(true)
  type(control('#objName'), '甲乙')
  expect(isKept()).toBe(false)
  control('#objName').blur()
  undo()
  expect([pin(), S.annotations.length]).toEqual([['新地标', 50], 1])
})

test('an object on a page is as it was when its slider or the arrow keys have brought it back', () => {
  const look = { type: 'text', text: '山', x: 0.5, y: 0.5, w: 0.2, h: 0.2 } as const
  slideObjects().push({ id: newObjectId(), ...look })
  const select = () => {
    // On a page of 960 by 540 the object covers x from 480 to 672 and y from 270 to 378, so this
    // press hits it.
    press(onPage(580, 324))
    renderObjects()
  }
  const ground = () => control('#propBox [type=range][data-field=bgAlpha]')
  select()
  pull(ground(), 30, 60)
  undo()
  select()
  // Comes back to the value the slider shows now, and the two arrow keys cancel out, so the undone
  // 0.6 can still be redone.
  pull(ground(), 30, Number(ground().value))
  for (const name of ['ArrowRight', 'ArrowLeft']) key(name)
  redo()
  expect(slideObjects()).toMatchObject([{ bgAlpha: 0.6, x: 0.5 }])

  select()
  for (const name of ['ArrowRight', 'ArrowRight']) key(name)
  pull(ground(), 90)
  undo()
  // The first undo removed the slider's change. Both presses of the arrow are still there, one
  // page unit each, and the second undo takes them back together.
  expect(slideObjects()).toMatchObject([{ bgAlpha: 0.6, x: expect.closeTo(0.5 + 2 / 960) }])
  undo()
  expect(slideObjects()).toMatchObject([{ bgAlpha: 0.6, x: 0.5 }])
})

import { beforeAll, beforeEach, expect, test } from 'vitest'
import {
  choose,
  enter,
  key,
  onPage,
  openWorkbench,
  press,
  rightPress,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { boxOf } from '../../lesson/page/object-box'
import { selectObjects } from '../../lesson/page/selection'
import { newObjectId, type PageObject } from '../../lesson/records/objects'
import { slideObjects } from '../../lesson/records/state'
import { HIST, undoStep } from '../../mapview/undo/history'

beforeAll(openWorkbench)
beforeEach(() => {
  addSlide()
  press(document.querySelector('.col-tabs [data-rrt="obj"]')!)
})

/** Puts objects on the page and selects them, the last one leading. */
function add(...records: Partial<PageObject>[]): PageObject[] {
  const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
  const objects = records.map(
    (record) => ({ id: newObjectId(), type: 'text', ...place, ...record }) as PageObject,
  )
  slideObjects().push(...objects)
  selectObjects(objects)
  renderObjects()
  return objects
}

const control = (name: string) =>
  document.querySelector<HTMLInputElement>(`#propBox input[type=text][data-field="${name}"]`)!

/** Types into a field of the column and leaves it. */
function type(name: string, text: string) {
  const field = control(name)
  field.id ||= `field-${name}`
  enter(field.id, text)
  renderObjects()
}

test('what is typed counts for all selected objects at once, and is one step when it changes them', () => {
  const texts = add({ size: 20 }, { size: 50 })
  const steps = HIST.u.length
  type('size', '36')
  expect(texts).toMatchObject([{ size: 36 }, { size: 36 }])
  type('size', '36 px')
  type('size', '')
  expect([control('size').value, HIST.u.length]).toEqual(['36', steps + 1])
  control('size').focus()
  key('Enter')
  undo()
  expect(slideObjects()).toMatchObject([{ size: 20 }, { size: 50 }])
})

test('a text changes on the page while it is typed, as one step, and no other that is selected', () => {
  add({ text: '山谷' } as Partial<PageObject>, { text: '山' } as Partial<PageObject>)
  const field = document.querySelector<HTMLTextAreaElement>('#propBox textarea')!
  field.focus()
  for (const text of ['山顶', '山顶上']) {
    field.value = text
    field.dispatchEvent(new Event('input', { bubbles: true }))
    expect(slideObjects()).toMatchObject([{ text: '山谷' }, { text }])
  }
  press(onPage(800, 500))
  undoStep()
  expect(slideObjects()).toMatchObject([{ text: '山谷' }, { text: '山' }])
})

test('a picture keeps its proportions at every size and angle, also on its side', () => {
  const [picture] = add({ type: 'img', src: '', w: 0.4, h: 0.4 })
  const ratio = () => {
    const { w, h } = boxOf(picture)
    return w / h
  }
  const before = ratio()
  type('w', '25')
  expect([picture.w, picture.h]).toEqual([0.25, expect.closeTo(0.25)])
  for (const act of ['turnRight', 'turnRight', 'turnRight', 'turnBack']) {
    runCommand(act)
    expect(ratio()).toBeCloseTo(before)
  }
  type('h', '2')
  expect([picture.h, ratio()]).toEqual([0.04, expect.closeTo(before)])
  expect(slideObjects()[0].rot).toBe(0)
})

test('a member of a group has a look of its own, and lies as it is when others are lined up', () => {
  const [first, second, other] = add({ x: 0.1 }, { x: 0.3, y: 0.4 }, { x: 0.6, w: 0.1 })
  selectObjects([first, second])
  key('g', { ctrlKey: true })
  press(onPage(300, 230))
  runCommand('text-bold')
  expect([first, second]).toMatchObject([{}, { bold: true }])
  expect('bold' in first).toBe(false)

  selectObjects([first, other])
  runCommand('align-right')
  expect([first.x, second.x, other.x]).toEqual([0.3, 0.5, 0.6].map((x) => expect.closeTo(x)))
  selectObjects([first])
  runCommand('align-top')
  expect(second.y).toBeCloseTo(first.y)
})

test('what is done to an object as a whole takes its group, wherever it is pressed', () => {
  const others = add({ x: 0.7 })
  const group = add({ x: 0.1 }, { x: 0.3 }, { x: 0.5 })
  key('g', { ctrlKey: true })
  press(onPage(800, 500))
  const fromMenu = () => {
    rightPress(onPage(150, 100))
    choose('删除')
  }
  const ways = [() => key('Delete'), () => runCommand('objDel'), fromMenu]
  for (const remove of ways) {
    press(onPage(150, 100))
    remove()
    expect(slideObjects()).toEqual(others)
    undo()
    expect(slideObjects()).toHaveLength(4)
  }
  press(document.querySelector('#objList [data-row=lock]')!)
  expect(slideObjects().map(({ locked }) => !!locked)).toEqual([false, true, true, true])
  expect(group).toHaveLength(3)
})

test('three objects are spread evenly, whatever their widths', () => {
  const objects = add({ x: 0, w: 0.1 }, { x: 0.9, w: 0.1 }, { x: 0.5, w: 0.2 })
  runCommand('align-hdist')
  expect(objects.map(({ x }) => x)).toEqual([0, 0.9, 0.4].map((x) => expect.closeTo(x)))
  undoStep()
  expect(slideObjects()[2].x).toBe(0.5)
  expect($('propBox').checkVisibility()).toBe(false)
})

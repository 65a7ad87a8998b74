/*
 * Drives the opened workbench through its controls, keys, pointer and commands, and checks what
 * the records of the slide then hold. The workbench, the deck and the undo history are shared by
 * all tests, so each test starts on a slide of its own with the object tab open. From there
 * objects are put straight into the records and selected, an edit is made, and the result is read
 * from the records, the controls or the drawn markup. Undo is part of many checks: one edit must
 * be one step.
 */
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
import { selectedValue } from './fields'

beforeAll(openWorkbench)
beforeEach(() => {
  addSlide()
  press(document.querySelector('.col-tabs [data-rrt="obj"]')!)
})

/** Puts objects on the page and selects them, the last one leading. */
function add(...records: Partial<PageObject>[]): PageObject[] {
  // The default place comes before the record's own fields, so a test names only the sides it
  // cares about; the rest lie at 0.1 with a size of 0.2.
  const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
  const objects = records.map(
    (record) => ({ id: newObjectId(), type: 'text', ...place, ...record }) as PageObject,
  )
  // Pushed straight into the records without an undo step, so the steps that a test counts or
  // takes back are those of its edits.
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
  // `enter` finds its field by id. One that the markup already gave is kept.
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
  // "36 px" reads as 36, which both texts have already, so no step is recorded. Empty text holds
  // no number: nothing is given, and the redraw writes 36 back. Three entries thus make one step.
  expect([control('size').value, HIST.u.length]).toEqual(['36', steps + 1])
  control('size').focus()
  // Enter in an unchanged field must not add a step, or the one undo below would not get back to
  // 20 and 50.
  key('Enter')
  undo()
  expect(slideObjects()).toMatchObject([{ size: 20 }, { size: 50 }])
})

test('a text changes on the page while it is typed, as one step, and no other that is selected', () => {
  add({ text: '山谷' } as Partial<PageObject>, { text: '山' } as Partial<PageObject>)
  const field = document.querySelector<HTMLTextAreaElement>('#propBox textarea')!
  field.focus()
  // Two inputs in a row change only the leading object, the one added last. Both must fall into
  // one step, since a single undo brings back 山.
  for (const text of ['山顶', '山顶上']) {
    field.value = text
    field.dispatchEvent(new Event('input', { bubbles: true }))
    expect(slideObjects()).toMatchObject([{ text: '山谷' }, { text }])
  }
  press(onPage(800, 500))
  undoStep()
  expect(slideObjects()).toMatchObject([{ text: '山谷' }, { text: '山' }])
})

test('a field of colours shows what an object has, however that was written', () => {
  // Three digits are doubled, #1a2 to #11aa22. In the last one 300 is cut to 255 (ff), 9.6 is
  // rounded to 10 (0a), and the opacity is dropped, as a colour control can't hold it.
  const written = ['#1a2', '#12AB34', 'rgb(17, 170, 34)', 'rgba(300, 0, 9.6, .5)']
  const shown = written.map((color) => {
    add({ color })
    return document.querySelector<HTMLInputElement>('#propBox [type=color][data-field=color]')!
      .value
  })
  expect(shown).toEqual(['#11aa22', '#12ab34', '#11aa22', '#ff000a'])
})

/** What is typed into the fields of place and size, and what the object then has. */
const TYPED: [field: string, text: string, place: object][] = [
  ['x', '25', { x: 0.25 }],
  ['y', '12.5', { y: 0.125 }],
  ['w', '40', { w: 0.4, h: 0.2 }],
  ['h', '30 %', { h: 0.3 }],
  ['h', '1', { h: 0.04 }],
  ['w', '300', { w: 1.6 }],
  ['cmW', '16.93', { w: 0.5 }],
  ['cmH', '4.76', { h: 0.25 }],
]

test('places and sizes are those that were typed', () => {
  const [chart] = add({ type: 'chart' })
  // The rows run in order on the same chart, each starting from what the one before left. A height
  // of 1 % ends at 0.04 and a width of 300 % at 1.6, the limits of `setSide`.
  for (const [field, text, place] of TYPED) {
    const control = document.querySelector<HTMLInputElement>(`input[data-field="${field}"]`)!
    control.value = text
    control.dispatchEvent(new Event('change', { bubbles: true }))
    // Centimetres don't come out even: 16.93 of 33.867 is 0.4999, which three decimals let pass as
    // 0.5.
    const wanted = Object.entries(place).map(([side, share]) => [side, expect.closeTo(share, 3)])
    expect(chart, `${field} ${text}`).toMatchObject(Object.fromEntries(wanted))
  }
})

/** One of each type that has fields, so that each of them can be seen. */
const FIELDED: Partial<PageObject>[] = [
  { type: 'text', text: 'Ab\nCd', hilite: '#ffff00', bg: '#ffffff' },
  { type: 'shape', fill: '#ffffff', rot: 10 },
  { type: 'snode', fill: '#ffffff' } as object,
  { type: 'img', src: 'data:,', borderWidth: 2 },
  { type: 'table', rows: 2, cols: 3, cells: [['a'], ['b']] },
]

/** Another value than a control has. */
function otherValue(control: HTMLInputElement | HTMLSelectElement): string | boolean {
  const { value, type } = control
  if (control instanceof HTMLSelectElement) {
    return [...control.options].map((option) => option.value).find((other) => other !== value)!
  }
  if (type === 'checkbox') return !control.checked
  if (type === 'color') return '#12ab34'
  if (type === 'textarea') return '山'
  // A third more, rounded up: 20 becomes 26. Zero and text that is no number would give nothing
  // new, so they become 7.
  if (type === 'text') return String(Math.ceil(1.3 * Number.parseFloat(value)) || 7)
  const [low, high, step] = [control.min, control.max, control.step].map(Number)
  // Both candidates lie on a step counted from the minimum, because a slider moves any other value
  // to one and would then not show what was set. From 0 to 100 in steps of 5 they are 20 and 50.
  const values = [0.2, 0.5].map((share) => low + step * Math.round((share * (high - low)) / step))
  return String(values.find((other) => other !== Number(value)))
}

test('each control changes what is seen, shows that, and has it taken back', () => {
  const drawn = () => {
    renderObjects()
    return $('decoObjects').innerHTML
  }
  for (const record of FIELDED) {
    const { id } = add(record)[0]
    const all = document.querySelectorAll<HTMLInputElement>(
      record.type === 'table' ? '[data-table]' : ':not(output)[data-field]',
    )
    // Keyed by name, so a field with several controls is tried once, through the last of them.
    const controls = new Map([...all].map((one) => [one.dataset.field ?? one.dataset.table!, one]))
    for (const [name, control] of controls) {
      // The object lacks this field and its control is disabled. Controls of a table have no
      // `data-field` and are not skipped here.
      if (control.dataset.field && selectedValue(name) === undefined) continue
      if (name === 'lockAspect') continue
      const which = `${record.type} ${name} ${control.type}`
      const [before, value] = [drawn(), otherValue(control)]
      if (typeof value === 'boolean') control.checked = value
      else control.value = value
      // Sliders, colours and text areas are followed on `input`, other fields on `change`. Sending
      // both reaches each kind, and the listeners see to it that a field is edited once.
      for (const type of ['input', 'change'])
        control.dispatchEvent(new Event(type, { bubbles: true }))
      expect(drawn() === before, which).toBe(false)
      const shown = typeof value === 'boolean' ? control.checked : control.value
      expect(control.type === 'text' ? Number(shown) : shown, which).toBe(
        control.type === 'text' ? Number(value) : value,
      )
      undo()
      expect(drawn() === before, which).toBe(true)
      // Looked up by id in the present list, so that the next control has its object selected
      // whatever the undo did to records and selection.
      selectObjects(slideObjects().filter((object) => object.id === id))
      renderObjects()
    }
  }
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
  // The angle goes through 90, 180 and -90, as 270 is brought back by a full turn, and `turnBack`
  // ends at 0.
  for (const act of ['turnRight', 'turnRight', 'turnRight', 'turnBack']) {
    runCommand(act)
    expect(ratio()).toBeCloseTo(before)
  }
  // 2 % is below the least side, so the height becomes 0.04, and the width must shrink by the same
  // factor.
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
  // The empty pattern above matches any record, so the missing key needs a check of its own.
  expect('bold' in first).toBe(false)

  // The group counts as one box from 0.1 to 0.5 though only one member is named. Its right edge
  // goes to 0.7, that of the other object, so both members move by 0.2.
  selectObjects([first, other])
  runCommand('align-right')
  expect([first.x, second.x, other.x]).toEqual([0.3, 0.5, 0.6].map((x) => expect.closeTo(x)))
  selectObjects([first])
  runCommand('align-top')
  expect(second.y).toBeCloseTo(first.y)
})

test('what is done to an object as a whole takes its group, wherever it is pressed', () => {
  const others = add({ x: 0.7 })
  // This call selects only its own three objects, which keeps the first one out of the group.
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

/** Where three objects that are 20, 10 and 30 % wide and 10, 30 and 20 % high come to lie, in hundredths. */
const LINED_UP: [act: string, xs: number[], ys: number[]][] = [
  ['align-left', [10, 10, 10], [20, 10, 60]],
  ['align-hcenter', [35, 40, 30], [20, 10, 60]],
  ['align-right', [60, 70, 50], [20, 10, 60]],
  ['align-top', [10, 35, 50], [10, 10, 10]],
  ['align-vcenter', [10, 35, 50], [40, 30, 35]],
  ['align-bottom', [10, 35, 50], [70, 50, 60]],
  ['align-hdist', [10, 35, 50], [20, 10, 60]],
  ['align-vdist', [10, 35, 50], [45, 10, 60]],
  ['page-left', [0, 0, 0], [20, 10, 60]],
  ['page-hcenter', [40, 45, 35], [20, 10, 60]],
  ['page-right', [80, 90, 70], [20, 10, 60]],
  ['page-top', [10, 35, 50], [0, 0, 0]],
  ['page-vcenter', [10, 35, 50], [45, 35, 40]],
  ['page-bottom', [10, 35, 50], [90, 70, 80]],
]

test('objects are lined up with each other and with the page as it is called', () => {
  const places = [
    { x: 0.1, y: 0.2, w: 0.2, h: 0.1 },
    { x: 0.35, y: 0.1, w: 0.1, h: 0.3 },
    { x: 0.5, y: 0.6, w: 0.3, h: 0.2 },
  ]
  const objects = add(...places)
  const lined = LINED_UP.map(([act]) => {
    // Each act starts from the same places. For `align-vdist` these span 10 to 80 with 60 filled,
    // which leaves two gaps of 5: the first object goes to 10 + 30 + 5 = 45.
    for (const [n, place] of places.entries()) Object.assign(objects[n], place)
    runCommand(act)
    const sides = (['x', 'y'] as const).map((side) =>
      objects.map((one) => Math.round(100 * one[side])),
    )
    return [act, ...sides]
  })
  expect(lined).toEqual(LINED_UP)
})

test('objects are turned by quarters, and angles stay between -180° and 180°', () => {
  const [shape] = add({ type: 'shape', rot: 30 })
  const turns = ['turnLeft', 'turnLeft', 'turnLeft', 'turnRight', 'turnBack', 'turnRight'].map(
    (act) => {
      runCommand(act)
      return shape.rot
    },
  )
  // A third turn to the left would be -240, which is shown as 120; 120 + 90 = 210 becomes -150.
  expect(turns).toEqual([-60, -150, 120, -150, 0, 90])
})

test('three objects are spread evenly, whatever their widths', () => {
  // The one in the middle is added last, so places and not the order of selection must decide.
  // Widths take 0.4 of 1, each gap is 0.3, and the middle one starts at 0.1 + 0.3 = 0.4.
  const objects = add({ x: 0, w: 0.1 }, { x: 0.9, w: 0.1 }, { x: 0.5, w: 0.2 })
  runCommand('align-hdist')
  expect(objects.map(({ x }) => x)).toEqual([0, 0.9, 0.4].map((x) => expect.closeTo(x)))
  undoStep()
  expect(slideObjects()[2].x).toBe(0.5)
  expect($('propBox').checkVisibility()).toBe(false)
})

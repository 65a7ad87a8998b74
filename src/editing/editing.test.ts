/*
 * Plays the user's part in a workbench: sends pointer, key, clipboard and menu events, then checks
 * the records of the page, the selection, the undo steps and the messages. The workbench is opened
 * once and each test gets a page of its own, but the document, the tools, the undo history and the
 * mode are shared, so a test that changes one of these for longer sets it back. Places are given
 * in page pixels, 960 by 540, and `at` turns them into points for the pointer, while records hold
 * fractions of the page.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import {
  onPage as at,
  choose,
  doublePress,
  drag,
  enter,
  finger,
  key,
  openWorkbench,
  press,
  redo,
  rightPress,
  undo,
} from '../../test/workbench'
import { runCommand } from '../core/joints/commands'
import { $, h } from '../core/markup/element'
import { parseHtml } from '../core/markup/markup'
import { S } from '../core/state/state'
import { lessonEndTeach, lessonStartTeach } from '../lesson/deck/modes'
import { addSlide, lessonApply, toggleSlideBg } from '../lesson/deck/pages'
import { renderObjects } from '../lesson/page/draw-objects'
import { addObject } from '../lesson/page/edit-objects'
import { turned } from '../lesson/page/object-box'
import { lessonSel, selectedObjects, selectObjects } from '../lesson/page/selection'
import { newObjectId, type ShapeObject, type TextObject } from '../lesson/records/objects'
import { LESSON, slideObjects, slideOf } from '../lesson/records/state'
import { setTool } from '../mapview/hand/tools'
import { redoStep, undoStep } from '../mapview/undo/history'
import { textHeight } from '../objects/text/text-lines'
import { resizeBox } from './moves'

beforeAll(openWorkbench)
// `slideObjects()` thus holds just what the test itself adds. Earlier pages stay in the lesson,
// which the test that turns the page needs.
beforeEach(() => addSlide())

/**
 * In page pixels this is a box of 192 by 108 at 96,54, with its middle at 192,108 and its lower
 * right corner at 288,162. The presses below are worked out from these numbers.
 */
const base = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
/**
 * What is added is also selected: several tests press a key right after this.
 */
const addShape = (place = {}) =>
  addObject<ShapeObject>({ id: newObjectId(), type: 'shape', ...base, ...place })
const addText = (text: string, place = {}) =>
  addObject<TextObject>({ id: newObjectId(), type: 'text', text, ...base, ...place })

/** Where the objects of the page lie, in page pixels. */
const places = () => slideObjects().map(({ x, y }) => [Math.round(x * 960), Math.round(y * 540)])

/**
 * The handlers write into this `DataTransfer`, so a test can look into it or paste it later
 * without the clipboard of the system.
 */
const copyKey = () => {
  const clipboardData = new DataTransfer()
  document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true }))
  return clipboardData
}

/**
 * Takes the data as an argument, so one copy can be pasted twice or on another page.
 */
const pasteKey = (clipboardData: DataTransfer) =>
  document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))

// `keep` notes the page after every edit. There must be one note for each undo step, or the two
// loops at the end fall out of pace.
test('every edit of an object is one undo step, and all of them lead back and forth', () => {
  const states: string[] = []
  const keep = () => states.push(JSON.stringify(slideObjects()))
  keep()
  addShape()
  keep()
  // The way is 250 by 100 pixels, which takes the shape from 96,54 to 346,154.
  drag([at(150, 100), at(300, 150), at(400, 200)])
  expect(places()).toEqual([[346, 154]])
  keep()
  // Pulls the lower right corner, at 538,262, by 108 to the right: 192 + 108 = 300 pixels, and 300
  // / 960 = 0.3125.
  drag([at(346 + 192, 154 + 108), at(600, 300), at(646, 316)])
  expect(slideObjects()[0].w).toBeCloseTo(0.3125, 3)
  keep()
  addText('原文', { x: 0.5, y: 0.5 })
  keep()
  doublePress(at(500, 300))
  ;(document.activeElement as HTMLTextAreaElement).value = '黄土高原\n<b>水土流失</b>'
  // A press on empty ground ends the writing and keeps the text. Line break and angle brackets
  // must arrive as plain characters.
  press(at(900, 40))
  expect((slideObjects()[1] as TextObject).text).toBe('黄土高原\n<b>水土流失</b>')
  keep()
  press(at(500, 300))
  enter('propSize', '40')
  keep()
  rightPress(at(500, 300))
  choose('置于底层')
  // The list runs from the lowest object to the topmost, so the text now comes first.
  expect(slideObjects().map(({ type }) => type)).toEqual(['text', 'shape'])
  keep()
  key('d', { ctrlKey: true })
  expect(slideObjects()).toHaveLength(3)
  keep()
  // Three nudges and a single `keep`: nudges in a row make one undo step.
  for (const name of ['ArrowRight', 'ArrowRight', 'ArrowDown']) key(name, { shiftKey: true })
  keep()
  key('Delete')
  expect(slideObjects()).toHaveLength(2)
  keep()

  // The last state is the present one, so the way back starts at the one before it, and the way
  // forth leaves out the first. Compared as JSON, a field that comes back in another order counts
  // as a difference, too.
  for (const state of states.slice(0, -1).reverse()) {
    undoStep()
    expect(JSON.stringify(slideObjects())).toBe(state)
  }
  for (const state of states.slice(1)) {
    redoStep()
    expect(JSON.stringify(slideObjects())).toBe(state)
  }
})

// The shapes span 96 to 288, 240 to 432 and 576 to 768 pixels across, so the first two overlap
// from 240 to 288.
test('a press takes the topmost object; a corner of the selected one comes first', () => {
  const low = addShape()
  const high = addShape({ x: 0.25 })
  const locked = addShape({ x: 0.6, locked: true })
  press(at(900, 500))
  expect(lessonSel()).toBeUndefined()
  press(at(250, 100))
  expect(lessonSel()).toBe(high)
  // A locked object isn't taken by a press: the selection is dropped as on empty ground.
  press(at(600, 100))
  expect(lessonSel()).toBeUndefined()
  expect(locked.x).toBe(0.6)
  selectObjects([low])
  // The corner of `low` at 288,162 also lies on `high`, which is above it. As `low` is selected,
  // its corner wins and it grows by 96 pixels: 288 / 960 = 0.3.
  drag([at(288, 162), at(320, 180), at(384, 216)])
  expect([low.w, high.w]).toEqual([expect.closeTo(0.3, 3), 0.2])
})

test('several selected objects are moved, copied and removed as one step each', () => {
  const objects = [addShape(), addText('山顶', { x: 0.4, y: 0.5 }), addShape({ x: 0.7 })]
  const [low, , locked] = objects
  locked.locked = true
  renderObjects()
  const drawings = [...$('decoObjects').children]
  selectObjects(objects)
  const before = places()
  // The move is 40 by 30 pixels. `startDrag` leaves out locked objects, so the third one stays
  // where it was, though it is still selected afterwards.
  drag([at(150, 100), at(160, 110), at(190, 130)])
  expect(places()).toEqual([[136, 84], [424, 300], before[2]])
  expect([lessonSel(), selectedObjects().length]).toEqual([low, 3])
  renderObjects()
  expect([...$('decoObjects').children]).toEqual(drawings)
  undoStep()
  expect(places()).toEqual(before)

  // An undo brings back other objects than those held in `objects`, so they are taken from the
  // page anew.
  const [first, second] = slideObjects()
  // Selected in reverse on purpose: the copies must still come in the order of the page, shape
  // before text.
  selectObjects([second, first])
  key('d', { ctrlKey: true })
  expect(slideObjects().map(({ type }) => type)).toEqual([
    'shape',
    'text',
    'shape',
    'shape',
    'text',
  ])
  expect(new Set(slideObjects().map(({ id }) => id)).size).toBe(5)
  // The copies are what is selected after copying, so this removes them and leaves the first
  // three.
  key('Delete')
  expect(places()).toEqual(before)
  // One undo for the removal and one for the copying. A third would take back something earlier.
  undoStep()
  undoStep()
  expect(places()).toEqual(before)
})

test('a second finger takes back what the first one moved, and both zoom the map', () => {
  addShape()
  const [before] = places()
  finger('pointerdown', 1, at(150, 100))
  // Five pixels are still within what a press may stray. The next move counts from the press, not
  // from here, and so gives the full 30 by 40.
  finger('pointermove', 1, at(155, 100))
  expect(places()).toEqual([before])
  finger('pointermove', 1, at(180, 140))
  expect(places()).toEqual([[before[0] + 30, before[1] + 40]])
  // Read before the second finger comes down, as the zoom is measured against it.
  const { k } = S.view
  // The fingers are 100 pixels apart here and 200 after the move, so the scale of the map doubles.
  // The object must go back at once, before the second finger moves.
  finger('pointerdown', 2, at(280, 140))
  expect(places()).toEqual([before])
  finger('pointermove', 2, at(380, 140))
  finger('pointerup', 2, at(380, 140))
  finger('pointerup', 1, at(180, 140))
  expect(S.view.k / k).toBeCloseTo(2, 1)
  expect(places()).toEqual([before])
})

test('on a blank page an object follows the finger that holds it; a second one takes no other', () => {
  // Without a map there is nothing for two fingers to zoom, so the first one keeps its object.
  toggleSlideBg(slideOf()!)
  addShape()
  addShape({ x: 0.6, y: 0.6 })
  const [first, second] = places()
  finger('pointerdown', 1, at(150, 100))
  finger('pointerdown', 2, at(650, 400))
  finger('pointermove', 2, at(700, 300))
  expect(places()).toEqual([first, second])
  finger('pointermove', 1, at(170, 130))
  finger('pointermove', 2, at(700, 200))
  // Lifting the second finger must not end the hold of the first, which still goes on to 180,140.
  finger('pointerup', 2, at(700, 200))
  finger('pointermove', 1, at(180, 140))
  finger('pointerup', 1, at(180, 140))
  expect(places()).toEqual([[first[0] + 30, first[1] + 40], second])
  // New pages have a map again.
  toggleSlideBg(slideOf()!)
})

test('the lines of the page and of other objects draw a moved one; Escape puts it back', () => {
  const shape = addShape()
  // Without lines the middle of the shape would come to 484,266. That is 4 pixels from the middle
  // of the page each way, near enough to be drawn to 480,270, which puts its corner at 0.4 of both
  // sides.
  drag([at(150, 100), at(300, 200), at(150 + 288 + 4, 100 + 162 - 4)])
  expect([shape.x, shape.y]).toEqual([0.4, expect.closeTo(0.4)])
  const [from, to] = [at(480, 270), at(700, 400)]
  // Sends the events one by one, so that keys can be pressed between the move and the release.
  const send = (type: string, place: { x: number; y: number }) =>
    $('desk').dispatchEvent(
      new PointerEvent(type, { bubbles: true, clientX: place.x, clientY: place.y }),
    )
  send('pointerdown', from)
  send('pointermove', to)
  expect(shape.x).toBeGreaterThan(0.5)
  // `dragKeys` swallows this while the shape is dragged. If it got through, the page would be
  // empty at the end.
  key('Delete')
  key('Escape')
  // The drag is over by now, so this release finds nothing to finish and must not move the shape
  // again.
  send('pointerup', to)
  expect([shape.x, slideObjects().length]).toEqual([0.4, 1])

  // Its upper left corner comes to the lower right one of the other.
  addShape({ x: 0.62, y: 0.13, w: 0.15, h: 0.3 })
  // The lower right corner of the other lies at 0.62 + 0.15 = 0.77 and 0.13 + 0.3 = 0.43. From 0.4
  // that is a way of 0.37 and 0.03, missed here by 4 pixels each way.
  drag([from, to, at(480 + 0.37 * 960 + 4, 270 + 0.03 * 540 - 4)])
  expect([shape.x, shape.y]).toEqual([expect.closeTo(0.77), expect.closeTo(0.43)])
})

test('Escape gives up what the pointer does before it closes a window', () => {
  const shape = addShape()
  runCommand('tAnno')
  const giveUp = (tool: 'pan' | 'rect', from: [number, number], shiftKey = false) => {
    setTool(tool)
    // The last argument is run before the release, so Escape comes while the pointer still holds
    // something.
    drag([at(...from), at(700, 400)], { shiftKey }, () => key('Escape'))
  }
  giveUp('pan', [150, 100])
  giveUp('pan', [400, 300], true)
  giveUp('rect', [400, 300])
  expect([shape.x, selectedObjects().length, S.annotations.length]).toEqual([0.1, 0, 0])
  // Three Escapes have been spent on the pointer alone: window and tool are as before. Only the
  // next one, with nothing held, closes the window.
  expect([$('toolWin').checkVisibility(), S.tool]).toEqual([true, 'rect'])
  key('Escape')
  expect($('toolWin').checkVisibility()).toBe(false)
})

test('marked words are copied, not the object that is selected', () => {
  selectObjects([addShape()])
  // Marked as selectable in its own style, whatever the styles of the page say about selecting
  // text.
  const words = h('p', { style: 'user-select: text' }, '山脊')
  document.body.append(words)
  // An event made by a script copies nothing by itself, so types are there only if a handler has
  // put them in.
  const isObjectCopied = () => copyKey().types.length > 0
  getSelection()!.selectAllChildren(words)
  expect(isObjectCopied()).toBe(false)
  getSelection()!.removeAllRanges()
  expect(isObjectCopied()).toBe(true)
  words.remove()
})

test('a copied object lands beside where it was copied, also at the edge and on another page', () => {
  const shape = addShape({ x: 0, y: 0 })
  const clipboard = copyKey()
  // Moved after the copy, to show that the paste goes by the place at the time of copying.
  shape.x = 0.5
  addSlide()
  pasteKey(clipboard)
  pasteKey(clipboard)
  // 0.03 of the page is 28.8 by 16.2 pixels, which rounds to this. Both pastes land on the same
  // spot, as they come from the same copy.
  const beside = [29, 16]
  expect(places()).toEqual([beside, beside])
  const ids = new Set([shape, ...slideObjects()].map(({ id }) => id))
  expect(ids.size).toBe(3)
  // Once the clipboard holds plain text from elsewhere, a paste must not bring the shape again:
  // the page keeps its two.
  const newer = new DataTransfer()
  newer.setData('text/plain', '黄土高原')
  pasteKey(newer)
  expect(slideObjects()).toHaveLength(2)
})

test('arrows move an object by a pixel, with Shift by ten; a paste from the menu lands there', () => {
  const shape = addShape({ x: 0.5, y: 0.5 })
  const ways = ['Left', 'Right', 'Up', 'Down'].flatMap((way) =>
    [false, true].map((shiftKey) => {
      // Put back by hand before each key, so every result is the way of a single nudge from
      // 480,270.
      Object.assign(shape, { x: 0.5, y: 0.5 })
      key(`Arrow${way}`, { shiftKey })
      const [[x, y]] = places()
      return [x - 480, y - 270].join()
    }),
  )
  expect(ways).toEqual(['-1,0', '-10,0', '1,0', '10,0', '0,-1', '0,-10', '0,1', '0,10'])
  // What hangs over the edge isn't drawn back.
  Object.assign(shape, { x: -0.1, y: 0.5 })
  // The shape hangs 96 pixels over the left edge. A nudge downwards must change y alone and not
  // pull x back to 0.
  key('ArrowDown')
  expect(places()).toEqual([[-96, 271]])
  copyKey()
  expect($('toast').textContent).toContain('已复制「形状·矩形」')
  rightPress(at(300, 150))
  choose('粘贴')
  const { x, y, w, h: height } = slideObjects()[1]
  // The middle of what was pasted lies where the menu was opened. A precision of -0.5 allows about
  // 1.6 pixels of difference.
  expect([(x + w / 2) * 960, (y + height / 2) * 540]).toEqual(
    [300, 150].map((side) => expect.closeTo(side, -0.5)),
  )
})

/** What the user is told of two objects, the upper one of which leads, or of the lower one alone. */
const TOLD: [act: string, count: number, told: string][] = [
  ['objGroup', 1, '先选中两个以上的对象'],
  ['align-left', 1, '先选中两个以上的对象'],
  ['objUngroup', 2, '选中的对象没有组合'],
  ['align-hdist', 2, '分布要三个以上的对象或组合'],
  ['align-top', 2, '已对齐'],
  ['objBottom', 1, '已经是最下层'],
  ['objTop', 2, '已经是最上层'],
  ['objDown', 1, '已经是最下层'],
  ['objUp', 2, '已经是最上层'],
  ['objCopy', 2, '已复制 2 个对象'],
  ['objGroup', 2, '已组合 2 个对象'],
  ['objDel', 2, '已删除 2 个对象'],
]

test('what was done is told, and why something was not', () => {
  const told = TOLD.map(([act, count]) => {
    // Emptied in place, as all rows of the table run on the same page.
    slideObjects().length = 0
    // Both lie at the same height, which is why `align-top` finds them aligned already.
    const objects = [addShape(), addShape({ x: 0.6 })]
    selectObjects(objects.slice(0, count))
    runCommand(act)
    // Cut at the first full-width colon or bracket, so names and hints that follow the message
    // don't matter here.
    return [act, count, $('toast').textContent!.split(/[：（]/)[0]]
  })
  expect(told).toEqual(TOLD)
})

test('the menu offers groups where there are some to make or part, and switches all as the leading one', () => {
  const objects = [addShape(), addShape({ x: 0.6 })]
  const offered = () => {
    rightPress(at(150, 100))
    const labels = [...document.querySelectorAll('[role=menuitem]')].map((one) =>
      one.textContent.trim(),
    )
    key('Escape')
    // The shortcut is cut off and the rest compared as a whole, since the label for parting a
    // group contains the one for making it.
    return ['组合', '取消组合'].map((label) =>
      labels.some((text) => text.replace(/Ctrl.*/, '') === label),
    )
  }
  selectObjects([objects[0]])
  const one = offered()
  selectObjects(objects)
  const several = offered()
  key('g', { ctrlKey: true })
  expect([one, several, offered()]).toEqual([[false, false], [true, false], [true, true]]) // biome-ignore format: pairs
  const [leading, other] = [lessonSel()!, objects.find((object) => object !== lessonSel())!]
  // The two now differ. Were each switched by itself, this one would be unlocked by the command;
  // instead both take the opposite of what the leading one had.
  other.locked = true
  runCommand('objLock')
  expect([leading.locked, other.locked]).toEqual([true, true])
  runCommand('objLock')
  expect([leading.locked, other.locked]).toEqual([false, false])
})

test('a run of nudges ends before the page turns; keys typed into a text stay there', () => {
  addText('原文')
  key('ArrowRight')
  key('ArrowRight')
  const page = LESSON.cur
  // Turning the page ends the run of nudges. The undo then takes back both of them at once and
  // returns to the page where they were made.
  lessonApply(0)
  undoStep()
  expect([LESSON.cur, places()]).toEqual([page, [[96, 54]]])
  doublePress(at(150, 100))
  // With the text field open these keys belong to it: the object is neither removed nor moved.
  for (const name of ['Delete', 'Backspace', 'ArrowUp']) key(name)
  key('Escape')
  expect(slideObjects()).toMatchObject([{ text: '原文', y: 0.1 }])
})

test('Escape gives up what was typed, and redo brings it back', () => {
  addText('原文')
  const type = (text: string) => {
    doublePress(at(150, 100))
    ;(document.activeElement as HTMLTextAreaElement).value = text
  }
  // The last undo takes away the text object itself, hence the optional access.
  const text = () => (slideObjects()[0] as TextObject | undefined)?.text
  type('黄土高原的成因')
  key('Escape')
  expect(text()).toBe('原文')
  // An Escape that changed nothing leaves that alone.
  type('原文')
  // If this Escape were recorded as an edit, it would clear what redo is to bring back.
  key('Escape')
  redo()
  expect(text()).toBe('黄土高原的成因')
  undo()
  expect(text()).toBe('原文')
  undo()
  expect(slideObjects()).toEqual([])
})

test('a slider that was just moved takes no keys from the page but its own', () => {
  addText('原文')
  // Opens the tab that holds the slider, as an element that isn't shown can't take the focus.
  press(document.querySelector('.col-tabs [data-rrt="obj"]')!)
  $('propSize').focus()
  enter('propSize', '40')
  // The arrow belongs to the slider, so x stays at 0.1. Undo and Delete below mean nothing to a
  // slider and reach the page.
  key('ArrowRight')
  expect(slideObjects()).toMatchObject([{ size: 40, x: 0.1 }])
  key('z', { ctrlKey: true })
  // The field must be gone, not merely set to its usual value: the object had none before.
  expect(slideObjects()[0]).not.toHaveProperty('size')
  selectObjects([slideObjects()[0]])
  key('Delete')
  expect(slideObjects()).toEqual([])
})

test('a panel needs nothing but markup: it shows itself, and a whole drag is one step', () => {
  const panel = parseHtml(`<p data-selected="img" style="position:fixed;z-index:999;inset:auto 0 0">
    <label>圆角 <input id="round" type="range" max="60" data-field="radius"></label>
    <output data-field="radius"></output></p>`)
  const [part] = panel.children
  document.body.append(panel)
  const picture = { type: 'img', src: '', ...base } as const
  const pictures = [newObjectId(), newObjectId()].map((id) => addObject({ id, ...picture }))
  const text = addText('原文')
  // The text was added last and is selected, so a panel for pictures stays hidden.
  expect(part.checkVisibility()).toBe(false)
  selectObjects([text, ...pictures])
  renderObjects()
  // The pictures have no `radius` of their own, and the output shows what its absence means.
  expect([part.checkVisibility(), part.querySelector('output')!.value]).toEqual([true, '0'])

  const slider = $<HTMLInputElement>('round')
  for (const value of ['10', '20', '30']) {
    slider.value = value
    slider.dispatchEvent(new Event('input', { bubbles: true }))
  }
  // A slider sends `input` at every step and `change` once at the end. Only the latter closes the
  // undo step, so a single undo takes back 10, 20 and 30 together.
  slider.dispatchEvent(new Event('change', { bubbles: true }))
  const radii = () => slideObjects().map((object) => (object as TextObject).radius)
  expect(radii()).toEqual([30, 30, 30])
  undoStep()
  expect(radii()).toEqual([undefined, undefined, undefined])
  expect(slideObjects()).toHaveLength(3)
  part.remove()
})

test('the ground of a text reaches to its last line, whatever is done to letters and width', () => {
  const text = addText('黄土高原东起太行山', { w: 0.4, h: 0.1, bg: '#ffffff' })
  // The pixels between the last line and the lower edge of the box. At 0 the ground ends just
  // where the text does.
  const room = () => Math.round(text.h * 540 - textHeight(text))
  for (let times = 0; times < 8; times++) runCommand('text-larger')
  expect(room()).toBe(0)
  // Worked out from the present height, which the larger letters have changed.
  const corner = at(0.5 * 960, (text.y + text.h) * 540)
  // Pulled left and up: the narrower box may need more lines, and its height must follow these,
  // not the pointer.
  drag([corner, { x: corner.x - 100, y: corner.y - 60 }])
  expect(room()).toBe(0)
  for (let times = 0; times < 8; times++) runCommand('text-smaller')
  expect(room()).toBe(0)
})

test('an object hidden in class is there while preparing', () => {
  addShape()
  addShape({ x: 0.5 })
  const drawn = () => {
    renderObjects()
    return $('decoSvg').querySelectorAll('[data-obj]').length
  }
  rightPress(at(600, 100))
  choose('上课时隐藏')
  // While preparing, the hidden object is still drawn, or nobody could select it to show it again.
  expect(drawn()).toBe(2)
  lessonStartTeach()
  expect(drawn()).toBe(1)
  // Leaves teaching, as the tests that follow share the mode.
  lessonEndTeach()
})

test('a pulled corner leaves the opposite one in place, also on a turned object', () => {
  const box = { x: 100, y: 100, w: 200, h: 100, turn: 30 }
  // Where a corner lies once the box is turned about its middle: -1 and 1 stand for left and
  // right, or top and bottom.
  const corner = ({ x, y, w, h, turn }: typeof box, across: number, down: number) => {
    const [dx, dy] = turned((across * w) / 2, (down * h) / 2, turn)
    return [x + w / 2 + dx, y + h / 2 + dy]
  }
  for (const keepsRatio of [false, true]) {
    // The upper left corner is pulled, so the lower right one must stay. At 30 degrees the pull of
    // -40,-30 is about 50 pixels along the width, which makes some 250 of 200 when the ratio is
    // free.
    const pulled = resizeBox(box, 'nw', -40, -30, { keepsRatio })
    const [before, after] = [corner(box, 1, 1), corner(pulled, 1, 1)]
    expect(after).toEqual(before.map((value) => expect.closeTo(value)))
    expect(pulled.w).toBeGreaterThan(230)
    if (keepsRatio) expect(pulled.w / pulled.h).toBeCloseTo(2)
  }
  // Pulled far past the opposite corner, the box neither vanishes nor turns over: it stops at a
  // least size, still two to one.
  const tiny = resizeBox(box, 'se', -900, -900, { keepsRatio: true })
  expect([tiny.w, tiny.h]).toEqual([38, 19])
})

/*
 * Draws objects on a page and checks that what is seen, what a press takes and what is marked lie
 * in the same place. Expected places are worked out in page pixels (960 by 540), brought to the
 * screen by onPage and fromMiddle, and compared with measured boxes, with a few pixels of leeway.
 * Each test begins by adding a slide, and loops take their object off again, so that an earlier
 * one cannot catch the next press.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { addSlide } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { lessonSel, selectObjects } from '../src/lesson/page/selection'
import type { ImageObject, ObjectTypes, PageObject } from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { cropTo } from '../src/objects/picture/crop'
import { fromMiddle, HEIGHT, MIDDLE, middleOf, OBJECTS, partsOf, put, WIDTH } from './objects'
import { doublePress, drag, finger, key, onPage, openWorkbench, press } from './workbench'

beforeAll(openWorkbench)
beforeEach(() => addSlide())

/**
 * Signs of the corners, clockwise from the upper left, to be multiplied by half the width and half
 * the height.
 */
const SIDES = [[-1, -1], [1, -1], [1, 1], [-1, 1]] // biome-ignore format: pairs

/** The box on the screen around what is drawn of an object. */
function drawnBox(object: PageObject) {
  // An object can be drawn in several parts, so the box spans them all. With no part at all the
  // sides are infinite, and the comparisons made with them fail.
  const boxes = partsOf(object).map((part) => part.getBoundingClientRect())
  return [
    Math.min(...boxes.map(({ left }) => left)),
    Math.min(...boxes.map(({ top }) => top)),
    Math.max(...boxes.map(({ right }) => right)),
    Math.max(...boxes.map(({ bottom }) => bottom)),
  ]
}

test.each(Object.keys(OBJECTS) as (keyof ObjectTypes)[])(
  'a %s is drawn where it lies, and a press there takes it',
  (type) => {
    for (const rot of [0, 30, 90, 200]) {
      const object = put(type, { rot })
      // A picture on its side fills the same place.
      const turn = type === 'img' && rot === 90 ? 0 : rot
      // Corners of the turned object, moved outward by beside along its own sides. With half sizes
      // of 120 and 60, -8 gives points at 112 and 52, inside, and 16 gives points at 136 and 76,
      // outside.
      const corners = (beside: number) =>
        SIDES.map(([across, down]) =>
          fromMiddle(MIDDLE, across * (WIDTH / 2 + beside), down * (HEIGHT / 2 + beside), turn),
        )
      const [xs, ys] = [corners(0).map(({ x }) => x), corners(0).map(({ y }) => y)]
      const around = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)]
      for (const [n, side] of drawnBox(object).entries()) {
        expect(Math.abs(side - around[n]), `turned by ${rot}°`).toBeLessThan(3)
      }
      const taken = (places: { x: number; y: number }[]) =>
        places.map((place) => {
          // Cleared before each press, so that the answer comes from this press and not from the
          // one before.
          selectObjects([])
          press(place)
          return lessonSel()
        })
      expect(taken(corners(-8)), `turned by ${rot}°`).toEqual(SIDES.map(() => object))
      expect(taken(corners(16)), `turned by ${rot}°`).toEqual(SIDES.map(() => undefined))
      const before = drawnBox(object)
      Object.assign(object, { x: object.x + 96 / 960, y: object.y + 27 / 540 })
      renderObjects()
      const [from, to] = [onPage(0, 0), onPage(96, 27)]
      for (const [n, side] of drawnBox(object).entries()) {
        // The sides come as left, top, right, bottom, so the odd ones move down and the even ones
        // across.
        const way = n % 2 ? to.y - from.y : to.x - from.x
        expect(Math.abs(side - before[n] - way)).toBeLessThan(2)
      }
      slideObjects().pop()
    }
  },
)

test('a corner follows the pointer, and the one across stays', () => {
  const grips = () => {
    renderObjects()
    return [...$('decoMarks').querySelectorAll('.deco-grip')].map(middleOf)
  }
  selectObjects([put('shape', { rot: 30 })])
  const middle = fromMiddle(MIDDLE, 0, 0, 0)
  for (const corner of [0, 1, 2, 3]) {
    const before = grips()
    const { x, y } = before[corner]
    const to = { x: x + (x - middle.x) / 5, y: y + (y - middle.y) / 5 }
    // On its way the pointer goes through the middle, so only its last place may decide the size.
    // That lies a fifth further out than the corner did.
    drag([before[corner], middle, to])
    const after = grips()
    expect(Math.hypot(after[corner].x - to.x, after[corner].y - to.y)).toBeLessThan(2)
    // Indices of opposite grips add up to 3: 0 with 3, and 1 with 2. In SIDES, opposite corners
    // are two apart instead.
    const [stays, was] = [after[3 - corner], before[3 - corner]]
    expect(Math.hypot(stays.x - was.x, stays.y - was.y)).toBeLessThan(2)
  }
})

test('the pointer tells what a press would do', () => {
  const signAt = (across: number, down: number) => {
    const { x: clientX, y: clientY } = fromMiddle(MIDDLE, across, down, 0)
    const move = new PointerEvent('pointermove', { bubbles: true, clientX, clientY })
    // Sent from the element under the point, so that it bubbles up as a real move would.
    document.elementFromPoint(clientX, clientY)!.dispatchEvent(move)
    const { grip, tableGrip } = $('desk').dataset
    return tableGrip ?? grip
  }
  selectObjects([put('shape', {})])
  const places = [[0, 0], [-WIDTH / 2, -HEIGHT / 2], [WIDTH / 2, -HEIGHT / 2], [0, HEIGHT]] // biome-ignore format: pairs
  expect(places.map(([across, down]) => signAt(across, down))).toEqual([
    'move',
    'nw',
    'ne',
    undefined,
  ])
  slideObjects().pop()
  selectObjects([])
  put('table', { rows: 2, cols: 2 })
  // The table is 240 by 120 with two rows and columns. (60, 30) is the middle of its lower right
  // cell, (0, -30) lies on the line between the columns, and (-60, 0) on the line between the
  // rows.
  expect([signAt(60, 30), signAt(0, -30), signAt(-60, 0)]).toEqual(['cell', 'cols', 'rows'])
})

test('an object goes along with the finger that moves it', async () => {
  const object = put('shape', {})
  const [from, to] = [fromMiddle(MIDDLE, 0, 0, 0), fromMiddle(MIDDLE, 130, -70, 0)]
  const [left, top] = drawnBox(object)
  finger('pointerdown', 1, from)
  finger('pointermove', 1, to)
  // Polled, as the drawing may follow the finger a little later, and checked before the finger is
  // lifted. A precision of -0.5 allows a difference of about 1.6 pixels (half of 10 to the power
  // of 0.5).
  await expect.poll(() => drawnBox(object)[0] - left).toBeCloseTo(to.x - from.x, -0.5)
  expect(drawnBox(object)[1] - top).toBeCloseTo(to.y - from.y, -0.5)
  finger('pointerup', 1, to)
})

test('a small object is moved by its middle, also by a finger', async () => {
  // At 24 by 24 page pixels the grips of the selected shape crowd its middle. The size is compared
  // at the end, because a grip taken by mistake would change it.
  const object = put('shape', { w: 24 / 960, h: 24 / 540 })
  selectObjects([object])
  const { x, y, w, h } = object
  const [from, to] = [0, 60].map((way) => onPage((x + w / 2) * 960 + way, (y + h / 2) * 540))
  finger('pointerdown', 1, from)
  finger('pointermove', 1, to)
  await expect.poll(() => object.x).toBeGreaterThan(x)
  finger('pointerup', 1, to)
  expect([object.w, object.h]).toEqual([w, h])
})

test('frames and lines that are drawn meanwhile follow the pointer', () => {
  const boxOf = (mark: string) => {
    renderObjects()
    const found = $('decoMarks').querySelector(mark)!.getBoundingClientRect()
    return [found.left, found.top, found.right, found.bottom].map(Math.round)
  }
  const [from, to] = [onPage(700, 420), onPage(560, 330)]
  drag([from, to], { shiftKey: true }, () => {
    // The drag runs up and to the left, so its end gives the left and upper sides of the frame.
    const wanted = [to.x, to.y, from.x, from.y]
    for (const [n, side] of boxOf('.deco-marquee').entries())
      expect(Math.abs(side - wanted[n])).toBeLessThan(2)
  })
  put('shape', {})
  // Its left edge comes to the left margin of the page, its upper edge to the middle.
  const [start, end] = [
    fromMiddle(MIDDLE, 0, 0, 0),
    onPage(48 + WIDTH / 2 + 3, 270 + HEIGHT / 2 - 2),
  ]
  // The drag brings the left edge to 171 - 120 = 51 and the upper edge to 328 - 60 = 268, near
  // enough to 48 and 270 for one guide each.
  drag([start, end], {}, () => {
    renderObjects()
    const lines = [...$('decoMarks').querySelectorAll('.deco-guide')].map(middleOf)
    const [upright, level] = [onPage(48, 270), onPage(480, 270)]
    expect(lines).toHaveLength(2)
    expect([Math.abs(lines[0].x - upright.x) < 2, Math.abs(lines[1].y - level.y) < 2]).toEqual([
      true,
      true,
    ])
  })
  put('text', { link: '#1', x: 0.2, y: 0.6 })
  // The badge is expected just inside the upper right corner: its right side against the right
  // edge of the text, its top against the upper edge.
  const [badge, corner] = [boxOf('.deco-link'), onPage(0.2 * 960 + WIDTH, 0.6 * 540)]
  put('text', { link: '#1', hidden: true })
  // The second text has a link as well, but is hidden and gets no badge.
  expect($('decoMarks').querySelectorAll('.deco-link')).toHaveLength(1)
  expect([corner.x - badge[2], badge[1] - corner.y].map((gap) => gap > -2 && gap < 8)).toEqual([
    true,
    true,
  ])
})

test('a mirrored picture is cut where it is seen to be', () => {
  const picture = put('img', { flipX: true }) as ImageObject
  const { x, w } = picture
  cropTo(picture, { l: 0.25 })
  // The cut is made on the left as seen, which is the right side of the unmirrored picture, so it
  // is stored in r. On the page the left edge moves in by a quarter of the width.
  expect(picture.crop).toEqual({ l: 0, t: 0, r: 0.25, b: 0 })
  expect([picture.x, picture.w]).toEqual([expect.closeTo(x + w / 4), expect.closeTo(0.75 * w)])
})

test('what is typed lies where it will be drawn, and looks like that', () => {
  const boxes = (...elements: Element[]) =>
    elements.map((element) => {
      const { x, y, width, height } = element.getBoundingClientRect()
      return [x, y, width, height].map(Math.round)
    })
  const lookOf = (element: Element) => {
    const { fontSize, fontWeight, fontStyle, letterSpacing } = getComputedStyle(element)
    return [fontSize, fontWeight, fontStyle, letterSpacing]
  }
  const letters = { size: 33, bold: true, italic: true, letterSpacing: 3 }
  for (const rot of [0, 35, 90]) {
    const text = put('text', { text: '山谷', rot, ...letters, outline: false })
    // Measured before the double press, while the text is still shown as a drawing and not in the
    // field.
    const [drawn, around] = [lookOf(partsOf(text, 'text')[0]), drawnBox(text)]
    doublePress(fromMiddle(MIDDLE, 0, 0, 0))
    const field = document.activeElement!
    const [[x, y, width, height]] = boxes(field)
    const sides = [x, y, x + width, y + height]
    for (const [n, side] of sides.entries()) expect(Math.abs(side - around[n])).toBeLessThan(4)
    expect(lookOf(field)).toEqual(drawn)
    key('Escape')
    slideObjects().pop()

    const look = { rows: 2, cols: 3, colW: [1, 2, 1.5], rowH: [2, 1], merge: [[0, 1, 1, 1]], rot }
    selectObjects([put('table', look)])
    // One place in each column. The widths 1, 2 and 1.5 share 240 pixels, so the columns end at
    // about -67, 40 and 120 from the middle. The rows meet at 20.
    const places = [[-90, -20], [0, 0], [80, 40]] // biome-ignore format: pairs
    for (const [across, down] of places) {
      doublePress(fromMiddle(MIDDLE, across, down, rot))
      renderObjects()
      const [editor, cell] = boxes(
        document.querySelector('.cell-editor')!,
        document.querySelector('.table-marked')!,
      )
      for (const [n, side] of editor.entries())
        expect(Math.abs(side - cell[n]), `${rot}° ${across}`).toBeLessThan(4)
      key('Escape')
    }
    slideObjects().pop()
  }
})

test('the bar of an object lies close beside it, however that is turned', () => {
  for (const rot of [0, 40, 90]) {
    const object = put('shape', { rot })
    selectObjects([object])
    renderObjects()
    const [left, top, right, bottom] = drawnBox(object)
    const bar = $('miniBar').getBoundingClientRect()
    // A gap is positive only if the bar is clear of the box on that side, so the largest one is
    // the distance between them. If none were positive, the bar would cover part of the box.
    const gaps = [left - bar.right, bar.left - right, top - bar.bottom, bar.top - bottom]
    expect(Math.max(...gaps), `${rot}°`).toBeGreaterThan(0)
    expect(Math.max(...gaps), `${rot}°`).toBeLessThan(40)
    slideObjects().pop()
  }
})

test('objects come to lie over and under the others as they are told', () => {
  const [, , moved] = [1, 2, 3, 4, 5].map(() => put('shape', {}))
  // The shape starts third of five, and each command acts on the order the last one left: top 4,
  // bottom 0, up 1, up 2, down 1.
  const places = ['objTop', 'objBottom', 'objUp', 'objUp', 'objDown'].map((act) => {
    selectObjects([moved])
    runCommand(act)
    renderObjects()
    const drawn = [...document.querySelectorAll('#decoObjects [data-obj]')]
    return drawn.findIndex((one) => one.getAttribute('data-obj') === moved.id)
  })
  expect(places).toEqual([4, 0, 1, 2, 1])
})

test('what an object is switched to is told', () => {
  selectObjects([put('shape', {})])
  // Each command runs twice, to switch on and off again. The message is compared up to its colon.
  const told = ['objLock', 'objLock', 'objHide', 'objHide'].map((act) => {
    runCommand(act)
    return $('toast').textContent!.split('：')[0]
  })
  expect(told).toEqual(['已锁定', '已解锁', '授课时不再显示', '授课时恢复显示'])
})

test('a press on the words of a cell marks just that cell, in merged and turned tables, too', () => {
  const cells = ['甲乙丙丁', '戊己庚辛', '壬癸子丑'].map((row) => [...row])
  const look = {
    ...{ rows: 3, cols: 4, cells },
    colW: [1, 2, 1, 1.5],
    rowH: [2, 1, 1.4],
    merge: [[1, 1, 2, 2]],
    tbStyle: { align: 'center' },
    ...{ x: 0.25, y: 0.3, w: 0.45, h: 0.4 },
  }
  for (const rot of [0, 40, 90, 200]) {
    const table = put('table', { ...look, rot })
    selectObjects([table])
    const words = partsOf(table, 'text')
    // The merged cell that starts at 己 covers 庚, 癸 and 子, so nine of the twelve letters are drawn.
    expect(words.map(({ textContent }) => textContent).join('')).toBe('甲乙丙丁戊己辛壬丑')
    for (const word of words) {
      // Turning does not shift the middle of a box, and the words are centred, so the middles of
      // word and marked cell can be compared at any angle.
      const place = middleOf(word)
      press(place)
      renderObjects()
      const marked = middleOf(document.querySelector('.table-marked')!)
      expect(Math.hypot(marked.x - place.x, marked.y - place.y)).toBeLessThan(3)
      const clipboardData = new DataTransfer()
      document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true }))
      // The cell is copied, and not its table.
      expect([...clipboardData.types]).toEqual(['text/plain'])
      expect(clipboardData.getData('text/plain')[0]).toBe(word.textContent)
    }
    slideObjects().pop()
  }
})

/*
 * Drives an open workbench with pulls, keys and commands, then checks the records and what is
 * drawn of them. The workbench is opened once and shared, while each test begins on a slide of its
 * own. `add` puts a selected object straight into the records, and the two corner helpers turn
 * places of the page into screen points for `drag`.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { drag, enter, key, nextEvent, openWorkbench, press, pull, undo } from '../../test/workbench'
import { runCommand } from '../core/joints/commands'
import { $ } from '../core/markup/element'
import { addSlide } from '../lesson/deck/pages'
import { renderObjects } from '../lesson/page/draw-objects'
import { boxOf } from '../lesson/page/object-box'
import { selectObjects } from '../lesson/page/selection'
import { newObjectId, type PageObject } from '../lesson/records/objects'
import { pageScale } from '../lesson/records/page-scale'
import { slideObjects } from '../lesson/records/state'

beforeAll(openWorkbench)
beforeEach(() => void addSlide())

function add(record: Partial<PageObject>): PageObject {
  const place = { x: 0.3, y: 0.3, w: 0.2, h: 0.2 }
  const object = { id: newObjectId(), ...place, ...record } as PageObject
  slideObjects().push(object)
  selectObjects([object])
  renderObjects()
  return object
}

/** The corner of a frame on the screen, and a place so many page pixels from it. */
function fromCorner(object: PageObject, dx: number, dy: number) {
  // Starts from the lower right corner. boxOf counts in page pixels, so offsets are added before
  // scaling: at a scale of 0.5, a dx of -96 is 48 screen pixels to the left.
  const { left, top } = $('decoSvg').getBoundingClientRect()
  const { x, y, w, h: height } = boxOf(object)
  const scale = pageScale()
  return { x: left + (x + w + dx) * scale, y: top + (y + height + dy) * scale }
}

/** A place of the page on the screen, in fractions of it. */
function cornerAt({ x, y }: { x: number; y: number }) {
  const { left, top, width, height } = $('decoSvg').getBoundingClientRect()
  return { x: left + x * width, y: top + y * height }
}

test('an arrow that is pulled nearly level is level, and can still be taken hold of', () => {
  const arrow = add({ type: 'shape', kind: 'arrow' })
  // The last point needn't hit level exactly: a side pulled to less than 5 page pixels becomes 0.
  drag([fromCorner(arrow, 0, 0), fromCorner(arrow, 0, -40), fromCorner(arrow, 0, -106)])
  expect(arrow.h).toBe(0)
  expect(boxOf(arrow).h).toBeGreaterThan(10)
  // Takes hold 9 page pixels above the lower edge, which is inside the frame because that is more
  // than 10 high. The way down is 60.
  drag([fromCorner(arrow, -96, -9), fromCorner(arrow, -96, 20), fromCorner(arrow, -96, 51)])
  expect([arrow.y > 0.35, arrow.h]).toEqual([true, 0])
})

test('an arrow whose head is pulled past its tail turns round', () => {
  const arrow = add({ type: 'shape', kind: 'arrow' })
  const { width, height } = $('decoSvg').getBoundingClientRect()
  /** Tail and head on the page, in fractions of its width. */
  const ends = () => {
    const line = document.querySelector<SVGPathElement>(`#decoSvg [data-obj="${arrow.id}"] path`)!
    // The first point is the tail and the one after L the head; matching stops before the next M.
    // The whole match turns into NaN and is skipped.
    const [, ...shaft] = /M(\S+),(\S+)L(\S+),([^M]+)M/.exec(line.getAttribute('d')!)!.map(Number)
    // This matrix includes the turn of the object, so the ends are compared as they appear on the
    // screen.
    const matrix = line.getScreenCTM()!
    const { left, top } = $('decoSvg').getBoundingClientRect()
    const place = (x: number, y: number) => {
      const at = new DOMPoint(x, y).matrixTransform(matrix)
      return [(at.x - left) / width, (at.y - top) / height].map((part) => part.toFixed(2))
    }
    return [place(shaft[0], shaft[1]), place(shaft[2], shaft[3])]
  }
  // The shaft runs from the lower left of the box to its upper right: the tail is at 0.3, 0.5 and
  // has to stay there.
  const head = { x: 0.5, y: 0.3 }
  // The head goes to the upper left of the tail, then lower left, lower right and back to its
  // first place.
  for (const [x, y] of [
    [0.1, 0.2],
    [0.15, 0.8],
    [0.6, 0.75],
    [0.5, 0.3],
  ]) {
    // In the first round this is -0.4 of the width and -0.1 of the height.
    const [dx, dy] = [(x - head.x) * width, (y - head.y) * height]
    const grip = cornerAt(head)
    drag([grip, { x: grip.x + dx / 2, y: grip.y + dy / 2 }, { x: grip.x + dx, y: grip.y + dy }])
    renderObjects()
    expect(ends()).toEqual([
      ['0.30', '0.50'],
      [x.toFixed(2), y.toFixed(2)],
    ])
    // The next round has to take hold where this one let go.
    Object.assign(head, { x, y })
  }
})

test('after the pull of a slider the arrow keys move the object again', async () => {
  const shape = add({ type: 'shape', kind: 'rect' })
  const slider = document.querySelector<HTMLInputElement>('#pptRibbon [data-field="strokeWidth"]')!
  pull(slider, 9)
  await nextEvent()
  key('ArrowRight')
  // A slider with the focus would take the arrow key itself; its value of 9 shows that the key
  // went to the shape.
  expect([shape.x > 0.3, slider.value]).toEqual([true, '9'])
})

test('words are put in place of others in the selected text, and one that is missing is told', () => {
  const text = add({ type: 'text', text: '山高山低' })
  const replace = (wanted: string, other: string) => {
    press(document.querySelector('[data-drops="ttFind"]')!)
    enter('ttFindOld', wanted)
    enter('ttFindNew', other)
    press(document.querySelector('#ttFind .primary')!)
  }
  // `$&` stands for the match in String.replace, so this proves that the words are put in
  // literally.
  replace('山', '$&峰')
  expect(text).toMatchObject({ text: '$&峰高$&峰低' })
  replace('山', '岭')
  expect($('toast').textContent).toBe('没有找到「山」')
  // One undo brings back the first text, so the search that found nothing left no step.
  undo()
  expect(slideObjects()).toMatchObject([{ text: '山高山低' }])
})

test('a new text looks like the one that was selected last, and hides no other', () => {
  const look = { size: 44, color: '#aa2200', align: 'center' } as const
  add({ type: 'text', text: '山', ...look })
  for (let times = 0; times < 3; times++) runCommand('prepAddText')
  const texts = slideObjects().slice(1)
  expect(texts).toMatchObject([look, look, look])
  // insertText asks for the same box each time, so three different places show that the new texts
  // were moved apart.
  expect(new Set(texts.map(({ x, y }) => `${x.toFixed(3)} ${y.toFixed(3)}`)).size).toBe(3)
})

import { beforeAll, beforeEach, expect, test } from 'vitest'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { makeInnerPage } from '../src/embeds/inner/inner-page'
import { addSlide } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { lessonSel, selectObjects } from '../src/lesson/page/selection'
import {
  type ImageObject,
  newObjectId,
  type ObjectTypes,
  type PageObject,
  type TextObject,
} from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { cropTo } from '../src/objects/picture/crop'
import { drag, onPage, openWorkbench, press } from './workbench'

beforeAll(openWorkbench)
beforeEach(() => addSlide())

/** One of each type. */
const OBJECTS: { [Type in keyof ObjectTypes]: () => object } = {
  text: () => ({ text: '山', bg: '#ffffff', bgAlpha: 1 }),
  shape: () => ({ fill: '#ffffff' }),
  img: () => ({ src: 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=' }),
  chart: () => ({ values: [1, 2], bg: '#ffffff' }),
  table: () => ({ rows: 2, cols: 2 }),
  snode: () => ({ kind: 'bubble' }),
  media: () => ({ src: 'data:,' }),
  page: () => makeInnerPage(1),
  live: () => ({}),
  model: () => ({ name: '模型' }),
}

/** A place of the page that lies so far from the middle of something that is turned, along its own sides. */
function fromMiddle([x, y]: number[], across: number, down: number, degrees: number) {
  const angle = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return onPage(x + across * cos - down * sin, y + across * sin + down * cos)
}

const SIDES = [[-1, -1], [1, -1], [1, 1], [-1, 1]] // biome-ignore format: pairs

const [MIDDLE, WIDTH, HEIGHT] = [[400, 240], 240, 120]

function put(type: keyof ObjectTypes, look: object): PageObject {
  const place = {
    x: (MIDDLE[0] - WIDTH / 2) / 960,
    y: (MIDDLE[1] - HEIGHT / 2) / 540,
    w: WIDTH / 960,
    h: HEIGHT / 540,
  }
  const object = { ...OBJECTS[type](), id: newObjectId(), type, ...place, ...look } as PageObject
  slideObjects().push(object)
  renderObjects()
  return object
}

/** The box on the screen around what is drawn of an object. */
function drawnBox({ id }: PageObject) {
  const boxes = [...document.querySelectorAll(`#pageWrap [data-obj="${id}"]`)].map((part) =>
    part.getBoundingClientRect(),
  )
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
    return [...$('decoMarks').querySelectorAll('.deco-grip')].map((grip) => {
      const { x, y, width, height } = grip.getBoundingClientRect()
      return { x: x + width / 2, y: y + height / 2 }
    })
  }
  selectObjects([put('shape', { rot: 30 })])
  const middle = fromMiddle(MIDDLE, 0, 0, 0)
  for (const corner of [0, 1, 2, 3]) {
    const before = grips()
    const { x, y } = before[corner]
    const to = { x: x + (x - middle.x) / 5, y: y + (y - middle.y) / 5 }
    drag([before[corner], middle, to])
    const after = grips()
    expect(Math.hypot(after[corner].x - to.x, after[corner].y - to.y)).toBeLessThan(2)
    const [stays, was] = [after[3 - corner], before[3 - corner]]
    expect(Math.hypot(stays.x - was.x, stays.y - was.y)).toBeLessThan(2)
  }
})

test('a mirrored picture is mirrored the way that it says', () => {
  const ways = [{}, { flipX: true }, { flipY: true }].map((look) => {
    const { id } = put('img', look)
    const { a, d } = document
      .querySelector<SVGGraphicsElement>(`[data-obj="${id}"] image`)!
      .getScreenCTM()!
    return [a > 0, d > 0]
  })
  expect(ways).toEqual([[true, true], [false, true], [true, false]]) // biome-ignore format: pairs
})

test('a mirrored picture is cut where it is seen to be', () => {
  const picture = put('img', { flipX: true }) as ImageObject
  const { x, w } = picture
  cropTo(picture, { l: 0.25 })
  expect(picture.crop).toEqual({ l: 0, t: 0, r: 0.25, b: 0 })
  expect([picture.x, picture.w]).toEqual([expect.closeTo(x + w / 4), expect.closeTo(0.75 * w)])
})

test('words stand at the side that they are aligned to', () => {
  const isBeside = (['left', 'center', 'right'] as const).map((align) => {
    const { id } = put('text', { align })
    const words = document.querySelector(`[data-obj="${id}"] text`)!.getBoundingClientRect()
    const [left, right] = [-1, 1].map((side) => fromMiddle(MIDDLE, (side * WIDTH) / 2, 0, 0).x)
    return [words.left - left, right - words.right].map((gap) => gap > 0 && gap < 20)
  })
  expect(isBeside).toEqual([[true, false], [false, false], [false, true]]) // biome-ignore format: pairs
})

test('the words of a cell stand as high in it as they should', () => {
  const heights = ['top', 'middle', 'bottom'].map((valign) => {
    const { id } = put('table', { rows: 1, cols: 1, cells: [['山']], tbStyle: { valign } })
    const words = document.querySelector(`[data-obj="${id}"] text`)!.getBoundingClientRect()
    const [top, bottom] = [-1, 1].map((side) => fromMiddle(MIDDLE, 0, (side * HEIGHT) / 2, 0).y)
    return Math.floor((3 * (words.y + words.height / 2 - top)) / (bottom - top))
  })
  expect(heights).toEqual([0, 1, 2])
})

/** Looks of a text, with what is seen of them. */
const LETTERS: [look: object, seen: string][] = [
  [{}, 'Ab normal none'],
  [{ italic: true }, 'Ab italic none'],
  [{ underline: true }, 'Ab normal underline'],
  [{ strike: true }, 'Ab normal line-through'],
  [{ textCase: 'upper' }, 'AB normal none'],
  [{ textCase: 'lower' }, 'ab normal none'],
  [{ list: 'bullet' }, '• Ab normal none'],
  [{ list: 'number' }, '1. Ab normal none'],
]

test('letters look as they were made to', () => {
  const seen = LETTERS.map(([look]) => {
    const { id } = put('text', { text: 'Ab', ...look })
    const words = document.querySelector(`[data-obj="${id}"] text`)!
    const { fontStyle, textDecorationLine } = getComputedStyle(words)
    return `${words.textContent} ${fontStyle} ${textDecorationLine}`
  })
  expect(seen).toEqual(LETTERS.map(([, seen]) => seen))
  const text = put('text', { text: 'Ab' }) as TextObject
  selectObjects([text])
  const turned = [1, 2, 3].map(() => {
    runCommand('text-case')
    renderObjects()
    return document.querySelector(`[data-obj="${text.id}"] text`)!.textContent
  })
  expect(turned).toEqual(['AB', 'ab', 'Ab'])
  text.text = '黄土高原'
  runCommand('text-case')
  expect([text.textCase, $('toast').textContent]).toEqual(['', expect.stringContaining('没有字母')])
})

test('objects come to lie over and under the others as they are told', () => {
  const [, , moved] = [1, 2, 3, 4, 5].map(() => put('shape', {}))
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
  const told = ['objLock', 'objLock', 'objHide', 'objHide'].map((act) => {
    runCommand(act)
    return $('toast').textContent!.split('：')[0]
  })
  expect(told).toEqual(['已锁定', '已解锁', '授课时不再显示', '授课时恢复显示'])
})

test('a press in a turned table marks the cell that is drawn there', () => {
  for (const rot of [0, 40, 90, 200]) {
    selectObjects([put('table', { rows: 2, cols: 3, rot })])
    const cells = [[-80, -30], [0, 30], [80, 30], [80, -30]] // biome-ignore format: pairs
    for (const [across, down] of cells) {
      const place = fromMiddle(MIDDLE, across, down, rot)
      press(place)
      renderObjects()
      const { x, y, width, height } = document
        .querySelector('.table-marked')!
        .getBoundingClientRect()
      expect(Math.hypot(x + width / 2 - place.x, y + height / 2 - place.y)).toBeLessThan(3)
    }
    slideObjects().pop()
  }
})

/** The parts of a chart that stand for its values. */
const partsOf = (kind: string, values: number[], parts: string) => {
  const { id } = put('chart', { kind, values, labels: ['甲', '乙', '丙'] })
  const found = document.querySelectorAll<SVGGeometryElement>(`[data-obj="${id}"] ${parts}`)
  return [...found].slice(-values.length)
}

test('bars, lines and slices of a chart are as large as their values', () => {
  const [gain, loss] = partsOf('bar', [20, -10], 'rect').map((bar) => bar.getBoundingClientRect())
  expect([gain.height / loss.height, loss.top - gain.bottom]).toEqual([
    expect.closeTo(2, 1),
    expect.closeTo(0, 0),
  ])
  const heights = partsOf('line', [-10, 0, 10], 'circle').map(
    (dot) => dot.getBoundingClientRect().y,
  )
  expect(heights[0] - heights[1]).toBeCloseTo(heights[1] - heights[2], 0)
  expect(heights[0]).toBeGreaterThan(heights[1])
  for (const [kind, parts] of Object.entries({ line: 'circle', bar: 'rect' })) {
    const [up, down] = partsOf(kind, [20, -10], parts).map((part) => part.getBoundingClientRect())
    const ends =
      kind === 'line' ? [up, down].map(({ y, height }) => y + height / 2) : [up.top, down.bottom]
    const texts = [...document.querySelectorAll('#decoObjects > :last-child text')]
    const levels = ['20', '-10'].map((value) => {
      const { y, height } = texts
        .find(({ textContent }) => textContent === value)!
        .getBoundingClientRect()
      return y + height / 2
    })
    for (const [n, end] of ends.entries()) expect(Math.abs(end - levels[n])).toBeLessThan(4)
    const middles = [up, down].map(({ x, width }) => x + width / 2)
    const names = ['甲', '乙'].map((name) => {
      const { x, width } = texts
        .find(({ textContent }) => textContent === name)!
        .getBoundingClientRect()
      return x + width / 2
    })
    for (const [n, name] of names.entries()) expect(Math.abs(middles[n] - name)).toBeLessThan(2)
  }
  // Three quarters from the top clockwise, then the last one.
  const slices = partsOf('pie', [3, 1], 'path')
  const { x, y, width, height } = slices[0].getBBox()
  const covers = [
    [0.7, 0.3],
    [0.7, 0.7],
    [0.3, 0.7],
    [0.3, 0.3],
  ].map(([across, down]) =>
    slices.findIndex((slice) =>
      slice.isPointInFill(new DOMPoint(x + across * width, y + down * height)),
    ),
  )
  expect(covers).toEqual([0, 0, 0, 1])
})

/** What shapes cover of their box: its upper edge, its middle and its lower edge. */
const COVERED: Record<string, Record<string, string>> = {
  shape: {
    rect: '### ### ###',
    ellipse: '·#· ### ·#·',
    line: '··# ·#· #··',
    arrow: '··# ·#· #··',
    tri: '·#· ·#· ###',
    star: '·#· ·#· ···',
  },
  snode: {
    triangle: '·#· ·#· ###',
    diamond: '·#· ### ·#·',
    bubble: '### ### ···',
    bracket: '··# ··· ··#',
    cross: '#·# ·#· #·#',
  },
}

test('shapes have their shape', () => {
  const rows = [-1, 0, 1].map((down) => [-1, 0, 1].map((across) => [across, down]))
  const coverOf = (type: string, kind: string) => {
    const { id } = put(type as 'shape', { kind, strokeWidth: 14, radius: 0 })
    const parts = [...document.querySelectorAll<SVGGeometryElement>(`[data-obj="${id}"] :not(g)`)]
    const isCovered = ([across, down]: number[]) => {
      const at = [MIDDLE[0] + across * 0.48 * WIDTH, MIDDLE[1] + down * 0.48 * HEIGHT]
      const point = new DOMPoint(...at)
      const isFilled = (part: Element) => part.getAttribute('fill') !== 'none'
      return parts.some(
        (part) => part.isPointInStroke(point) || (isFilled(part) && part.isPointInFill(point)),
      )
    }
    return rows.map((row) => row.map((spot) => (isCovered(spot) ? '#' : '·')).join('')).join(' ')
  }
  const covered = Object.entries(COVERED).map(([type, kinds]) => [
    type,
    Object.fromEntries(Object.keys(kinds).map((kind) => [kind, coverOf(type, kind)])),
  ])
  expect(Object.fromEntries(covered)).toEqual(COVERED)
})

/*
 * Puts objects on a lesson page and checks what is seen or read back: places on the screen, pixels
 * in a picture of the page, names in lists, and records after saving and opening. What is expected
 * stands in tables of looks and results. A test makes an object from each row, measures it in the
 * same notation and compares whole tables, so that a failure shows every row that differs. Each
 * test starts on a new page, and a kind made up here, `compass`, is entered before the workbench
 * opens.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { record, text, withDefault } from '../src/core/basics/read-value'
import { runCommand } from '../src/core/joints/commands'
import { $, mk } from '../src/core/markup/element'
import { addSlide } from '../src/lesson/deck/pages'
import { drawObjects } from '../src/lesson/list/slide-cards'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { addObject } from '../src/lesson/page/edit-objects'
import { selectObjects } from '../src/lesson/page/selection'
import { pagePicture } from '../src/lesson/pictures/page-picture'
import { applySlideBg } from '../src/lesson/records/backgrounds'
import {
  type ObjectBase,
  type ObjectKind,
  type ObjectTypes,
  objectKinds,
  type PageObject,
  type TextObject,
} from '../src/lesson/records/objects'
import { pageToScreen } from '../src/lesson/records/page-scale'
import { activePage, LESSON, type Page, slideObjects, slideOf } from '../src/lesson/records/state'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { fromMiddle, HEIGHT, MIDDLE, OBJECTS, partsOf, put, WIDTH } from './objects'
import { doublePress, key, openWorkbench, press, rightPress } from './workbench'

/**
 * `type` is a plain string because this kind is not among the known object types, which is also
 * why its object is cast when it is added.
 */
interface Compass extends ObjectBase {
  type: string
  north?: string
}

/**
 * All that a new kind has to bring: a name for menus, a drawing, the fields to read from a saved
 * lesson, and what a double press and its menu do. Drawing manages without `north`, while reading
 * fills in 北 when the field is missing. The test of the compass relies on that.
 */
const compass: ObjectKind<Compass> = {
  name: ({ north }) => `指北针 ${north}`,
  icon: '<svg/>',
  draw(group, { north = '' }) {
    mk('text', {}, group).textContent = north
  },
  read: record({ north: withDefault(text, '北') }),
  open(object) {
    object.north = 'N'
  },
  menu: (object) => [{ label: '换方向', run: () => (object.north = '南') }],
}

beforeAll(async () => {
  Object.assign(objectKinds, { compass })
  await openWorkbench()
})
beforeEach(() => addSlide())

test('a mirrored picture is mirrored the way that it says', () => {
  const ways = [{}, { flipX: true }, { flipY: true }].map((look) => {
    const { id } = put('img', look)
    // In the matrix to the screen, `a` is the scale across and `d` the scale down. An object that
    // isn't turned has both positive, and mirroring makes one of them negative.
    const { a, d } = document
      .querySelector<SVGGraphicsElement>(`[data-obj="${id}"] image`)!
      .getScreenCTM()!
    return [a > 0, d > 0]
  })
  expect(ways).toEqual([[true, true], [false, true], [true, false]]) // biome-ignore format: pairs
})

test('words stand at the side that they are aligned to', () => {
  const isBeside = (['left', 'center', 'right'] as const).map((align) => {
    const { id } = put('text', { align })
    const words = document.querySelector(`[data-obj="${id}"] text`)!.getBoundingClientRect()
    const [left, right] = [-1, 1].map((side) => fromMiddle(MIDDLE, (side * WIDTH) / 2, 0, 0).x)
    // Near an edge means inside the box and less than 20 pixels away from it. Centred words are
    // near neither edge, so both gaps give false.
    return [words.left - left, right - words.right].map((gap) => gap > 0 && gap < 20)
  })
  expect(isBeside).toEqual([[true, false], [false, false], [false, true]]) // biome-ignore format: pairs
})

test('the words of a cell stand as high in it as they should', () => {
  const heights = ['top', 'middle', 'bottom'].map((valign) => {
    const { id } = put('table', { rows: 1, cols: 1, cells: [['山']], tbStyle: { valign } })
    const words = document.querySelector(`[data-obj="${id}"] text`)!.getBoundingClientRect()
    const [top, bottom] = [-1, 1].map((side) => fromMiddle(MIDDLE, 0, (side * HEIGHT) / 2, 0).y)
    // Tells in which third of the cell the middle of the words lies. At half the height, 3 × 0.5
    // is 1.5 and gives 1; at a tenth it gives 0, and at nine tenths 2.
    return Math.floor((3 * (words.y + words.height / 2 - top)) / (bottom - top))
  })
  expect(heights).toEqual([0, 1, 2])
})

test('a cell shows as much of its text as it has room for, and that some is missing', () => {
  const words = '黄土高原东起太行山西至乌鞘岭面积约六十四万平方千米'
  const look = {
    rows: 1,
    cols: 2,
    colW: [1, 3],
    cells: [[words, words]],
    tbStyle: { font: 16, pad: 4 },
  }
  const table = put('table', { ...look, h: 0.13 })
  // The upper left corner of an object that is `put`, counted from its middle: half the width to
  // the left and half the height up.
  const [left, top] = [-1, -1].map((side, n) => side * ([WIDTH, HEIGHT][n] / 2))
  // The columns share the width as 1 to 3, so the wall between them lies a quarter of the width
  // from the left.
  const [start, wall] = [0, WIDTH / 4].map((across) => fromMiddle(MIDDLE, left + across, top, 0))
  const lines = partsOf(table, 'text').map((line) => ({
    text: line.textContent!,
    box: line.getBoundingClientRect(),
  }))
  // Both cells hold the same words, so only the place of a line tells which cell it belongs to.
  const cells = [
    lines.filter(({ box }) => box.x < wall.x),
    lines.filter(({ box }) => box.x >= wall.x),
  ]
  const [short, long] = cells.map((cell) => cell.map(({ text }) => text).join(''))
  expect(short).toMatch(/^黄土高原.*…$/)
  // Without the dots at its end, the short text must be an exact beginning of the words: no
  // character may get lost where a line breaks.
  expect(words.startsWith(short.slice(0, -1))).toBe(true)
  expect(long).toBe(words)
  // The height of 0.13 is a part of the page's 540 units, so the table ends 70.2 units below its
  // top.
  const bottom = fromMiddle(MIDDLE, left, top + 0.13 * 540, 0).y
  for (const { box } of cells[0]) {
    // The one pixel more at the bottom allows for rounding.
    expect([box.x > start.x, box.right < wall.x, box.bottom < bottom + 1]).toEqual([
      true,
      true,
      true,
    ])
  }
})

/** Looks of a text, the buttons that give them, and what is seen then. */
const LETTERS: [look: object, act: string, seen: string][] = [
  [{}, '', 'Ab 500 normal none'],
  [{ bold: true }, 'text-bold', 'Ab 700 normal none'],
  [{ italic: true }, 'text-italic', 'Ab 500 italic none'],
  [{ underline: true }, 'text-underline', 'Ab 500 normal underline'],
  [{ strike: true }, 'text-strike', 'Ab 500 normal line-through'],
  [{ list: 'bullet' }, 'text-bullet', '• Ab 500 normal none'],
  [{ list: 'number' }, 'text-number', '1. Ab 500 normal none'],
  [{ textCase: 'upper' }, 'text-case', 'AB 500 normal none'],
]

test('letters look as they were made to, by their record and by buttons', () => {
  // Draws first, because a command changes the record, and what is measured has to be the drawing
  // of it.
  const seen = (text: PageObject) => {
    renderObjects()
    const [words] = partsOf(text, 'text')
    const { fontWeight, fontStyle, textDecorationLine } = getComputedStyle(words)
    return `${words.textContent} ${fontWeight} ${fontStyle} ${textDecorationLine}`
  }
  // Each look is made twice, once from the record and once by the button, and both have to be seen
  // as the same text in the table.
  const both = LETTERS.map(([look, act]) => {
    const made = put('text', { text: 'Ab' })
    selectObjects([made])
    runCommand(act)
    return [seen(put('text', { text: 'Ab', ...look })), seen(made)]
  })
  expect(both).toEqual(LETTERS.map(([, , look]) => [look, look]))
  const text = put('text', { text: 'Ab' }) as TextObject
  selectObjects([text])
  // Starting from no case, the button goes to capitals, then to small letters, then back to the
  // text as it was written.
  const turned = [1, 2, 3].map(() => {
    runCommand('text-case')
    renderObjects()
    return document.querySelector(`[data-obj="${text.id}"] text`)!.textContent
  })
  expect(turned).toEqual(['AB', 'ab', 'Ab'])
  // These characters have no case, so the button changes nothing and says why.
  text.text = '黄土高原'
  runCommand('text-case')
  expect([text.textCase, $('toast').textContent]).toEqual(['', expect.stringContaining('没有字母')])
})

/** What becomes of two lines of text: how far they are from the left and from the top, how long, and how far apart. */
const TYPE: [look: object, left: string, top: string, width: string, gap: string][] = [
  [{ size: 56 }, '=', '+', '+', '+'],
  [{ lineHeight: 2.6 }, '=', '+', '=', '+'],
  [{ letterSpacing: 12 }, '=', '=', '+', '='],
  [{ padding: 36 }, '+', '+', '=', '='],
  [{ indent: 2 }, '+', '=', '=', '='],
  [{ baseline: 'sub' }, '=', '=', '-', '='],
]

test('lines are set as they were chosen to be, and a highlight lies behind them', () => {
  // Measures two lines: the left edge, the middle and the width of the first, and how far the
  // middles of the two are apart. These are the four columns of `TYPE`.
  const set = (look: object) => {
    const [one, two] = partsOf(put('text', { text: 'Abcd\nAbcd', ...look }), 'tspan').map((line) =>
      line.getBoundingClientRect(),
    )
    const middle = ({ y, height }: DOMRect) => y + height / 2
    return [one.x, middle(one), one.width, middle(two) - middle(one)]
  }
  const plain = set({})
  const changes = TYPE.map(([look]) => {
    const ways = set(look).map((value, n) => value - plain[n])
    // Differences of less than two pixels count as none: 1.4 gives `=`, while 3 gives `+` and -3
    // gives `-`.
    return [look, ...ways.map((way) => (Math.abs(way) < 2 ? '=' : way > 0 ? '+' : '-'))]
  })
  expect(changes).toEqual(TYPE)

  for (const align of ['left', 'center', 'right']) {
    for (const list of ['', 'number']) {
      const text = put('text', { text: 'Abcd\nAb', hilite: '#ffff00', bg: '', align, list })
      // The number of a list can be a part of its own, so only parts with an A are taken as the
      // words of a line.
      const words = partsOf(text, 'tspan').filter(({ textContent }) => /A/.test(textContent!))
      const bands = partsOf(text, 'rect')
      expect(bands).toHaveLength(2)
      for (const [n, word] of words.entries()) {
        const [at, band] = [word, bands[n]].map((part) => part.getBoundingClientRect())
        // Left edge, right edge and middle height of the words against those of their band. The
        // largest of the three distances has to stay below 12 pixels, so a band of the wrong line
        // or at the wrong side fails.
        const off = [
          at.left - band.left,
          at.right - band.right,
          at.y + at.height / 2 - band.y - band.height / 2,
        ]
        expect(Math.max(...off.map(Math.abs)), `${align} ${list}`).toBeLessThan(12)
      }
    }
  }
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
  // Nine spots, row by row from the upper left, in steps of -1, 0 and 1 from the middle. Each row
  // gives one group of three signs in `COVERED`.
  const rows = [-1, 0, 1].map((down) => [-1, 0, 1].map((across) => [across, down]))
  const coverOf = (type: string, kind: string) => {
    const { id } = put(type as 'shape', { kind, strokeWidth: 14, radius: 0 })
    const parts = [...document.querySelectorAll<SVGGeometryElement>(`[data-obj="${id}"] :not(g)`)]
    const isCovered = ([across, down]: number[]) => {
      // Half the size would be the very edge, so 0.48 of it stays just inside. A corner without
      // `#` is therefore really left out by the shape.
      const at = [MIDDLE[0] + across * 0.48 * WIDTH, MIDDLE[1] + down * 0.48 * HEIGHT]
      const point = new DOMPoint(...at)
      // An open line has an inside for the browser as well, so the area of a part counts only if
      // it is filled. Its stroke counts in any case.
      const isFilled = (part: Element) => part.getAttribute('fill') !== 'none'
      return parts.some(
        (part) => part.isPointInStroke(point) || (isFilled(part) && part.isPointInFill(point)),
      )
    }
    return rows.map((row) => row.map((spot) => (isCovered(spot) ? '#' : '·')).join('')).join(' ')
  }
  // Builds the result from the keys of the table, so both have the same form and can be compared
  // as a whole.
  const covered = Object.entries(COVERED).map(([type, kinds]) => [
    type,
    Object.fromEntries(Object.keys(kinds).map((kind) => [kind, coverOf(type, kind)])),
  ])
  expect(Object.fromEntries(covered)).toEqual(COVERED)
})

const COLOURS: Record<string, number[]> = {
  white: [255, 255, 255],
  red: [255, 0, 0],
  pink: [255, 128, 128],
  blue: [0, 0, 255],
  pale: [128, 128, 255],
}

/** The names of the colours at places of a page, each once. Its picture has two pixels to each of the page. */
function coloursAt(pen: CanvasRenderingContext2D, ...places: number[][]) {
  const names = places.map(([x, y]) => {
    const { data } = pen.getImageData(Math.round(2 * x), Math.round(2 * y), 1, 1)
    // The distance between two colours, taken over red, green and blue. The nearest name wins, so
    // small differences from rounding or smoothing don't matter: 255, 127, 127 is still pink.
    const away = (name: string) =>
      Math.hypot(...COLOURS[name].map((part, channel) => part - data[channel]))
    return Object.keys(COLOURS).reduce((one, other) => (away(other) < away(one) ? other : one))
  })
  // Sorted, so that a dashed edge gives `blue+red` wherever its first dash begins.
  return [...new Set(names)].sort().join('+')
}

/**
 * A red square as a picture that needs no server. The markup is encoded because it holds signs,
 * such as quotes and brackets, that don't belong in an address.
 */
const RED = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><path fill="red" d="M0 0h1v1H0z"/></svg>')}`

const BORDER = { borderWidth: 12, borderColor: '#0000ff' }
const FRAMED = { src: RED, ...BORDER }
/**
 * The text is a single space, so that no letter covers the spot in the middle.
 */
const BOXED = { text: ' ', bg: '#ff0000', bgAlpha: 1, radius: 0, ...BORDER }
const DRAWN = { fill: '#ff0000', stroke: '#0000ff', strokeWidth: 12, radius: 0 }
const FILLED = { rows: 1, cols: 1, cellStyle: { '0,0': { fill: '#ff0000' } }, tbStyle: BORDER }

/** What is seen of objects that are red with a blue edge: in their middle, along that edge and in a corner. */
const SEEN: [type: keyof ObjectTypes, look: object, seen: string][] = [
  ['shape', DRAWN, 'red blue blue'],
  ['shape', { ...DRAWN, fillAlpha: 0.5 }, 'pink blue blue'],
  ['shape', { ...DRAWN, alpha: 0.5 }, 'pink pale pale'],
  ['shape', { ...DRAWN, dash: true }, 'red blue+red blue'],
  ['shape', { ...DRAWN, radius: 30 }, 'red blue white'],
  ['shape', { ...DRAWN, strokeWidth: 0 }, 'red red red'],
  ['snode', { ...DRAWN, kind: 'bubble', fillAlpha: 1 }, 'red blue blue'],
  ['snode', { ...DRAWN, kind: 'bubble', fillAlpha: 0.5 }, 'pink blue blue'],
  ['text', BOXED, 'red blue blue'],
  ['text', { ...BOXED, bgAlpha: 0.5 }, 'pink blue blue'],
  ['text', { ...BOXED, borderAlpha: 0 }, 'red red red'],
  ['text', { ...BOXED, borderStyle: 'dashed' }, 'red blue+red blue'],
  ['text', { ...BOXED, radius: 30 }, 'red blue white'],
  ['img', FRAMED, 'red blue blue'],
  ['img', { ...FRAMED, borderWidth: 0 }, 'red red red'],
  ['img', { ...FRAMED, alpha: 0.5 }, 'pink pale pale'],
  ['img', { ...FRAMED, borderStyle: 'dashed' }, 'red blue+red blue'],
  ['img', { ...FRAMED, radius: 30 }, 'red blue white'],
  ['chart', { bg: '#ff0000', values: [] }, 'red red red'],
  ['table', FILLED, 'red blue blue'],
]

/** The colours of the rows of a table, from the first on. */
const BANDS: [look: object, seen: string][] = [
  [{ head: true, zebra: true }, 'red blue white blue white'],
  [{ head: false, zebra: true }, 'white blue white blue white'],
  [{ head: true, zebra: false }, 'red white white white white'],
  [{ head: true, zebra: true, merge: [[0, 0, 1, 0]] }, 'red red blue white blue'],
  [
    { head: false, zebra: false, cellStyle: { '3,0': { fill: '#ff0000' } } },
    'white white white red white',
  ],
]

test('colours, edges and corners are those that were chosen, also in pictures', async () => {
  Object.assign(activePage()!, { bg: 'blank', bgManual: 1 })
  applySlideBg()
  const [W, H] = [120, 80]
  // Six objects in a row, 150 units apart and with 120 from row to row. The eighth, with n = 7,
  // starts at 170 and 140. The twenty looks fill four rows, which end at 460, where the tables
  // begin.
  const places = SEEN.map((_, n) => [20 + 150 * (n % 6), 20 + 120 * Math.floor(n / 6)])
  for (const [n, [type, look]] of SEEN.entries()) {
    const [x, y] = places[n]
    // Records hold places and sizes as parts of the page, which is 960 by 540 units.
    put(type, { x: x / 960, y: y / 540, w: W / 960, h: H / 540, ...look })
  }
  const tops = BANDS.map(([look], n) => {
    const place = { x: (20 + 100 * n) / 960, y: 460 / 540, w: 80 / 960, h: 75 / 540 }
    const fills = { fill: '#ffffff', headFill: '#ff0000', zebraBg: '#0000ff', borderWidth: 0 }
    // The look goes both into the style and into the record, because `head` and `zebra` are read
    // from the one, `merge` and `cellStyle` from the other.
    put('table', { rows: 5, cols: 2, tbStyle: { ...fills, ...look }, ...look, ...place })
    // The first spot is the middle of the first cell: the columns are 40 units wide and the rows
    // 15 high. Each further row is looked at 15 units lower.
    return [20 + 100 * n + 20, 460 + 7]
  })
  // This width gives two pixels for each unit of the page, as `coloursAt` counts them.
  const pen = (await pagePicture(1920)).getContext('2d')!
  const bands = tops.map(([x, y]) =>
    [0, 1, 2, 3, 4].map((row) => coloursAt(pen, [x, y + 15 * row])).join(' '),
  )
  expect(bands).toEqual(BANDS.map(([, seen]) => seen))
  const seen = places.map(([x, y]) => {
    // Thirty spots along the upper edge, two units inside it. A solid edge shows one colour there,
    // while a dashed one shows its dashes and what lies in the gaps.
    const edge = Array.from({ length: 30 }, (_, n) => [x + 40 + n, y + 2])
    // The corner spot is two units from both edges, so a rounded corner leaves it white.
    const areas = [[[x + W / 2, y + H / 3]], edge, [[x + 2, y + 2]]]
    // If the whole object is half transparent this gives `pink pale pale`; if only its fill is,
    // the edge keeps its colour and it gives `pink blue blue`.
    return areas.map((area) => coloursAt(pen, ...area)).join(' ')
  })
  expect(seen).toEqual(SEEN.map(([, , seen]) => seen))
})

/** What objects are called in lists, menus and messages. */
const NAMES: [type: keyof ObjectTypes, record: object, name: string][] = [
  ['text', { text: ' 黄土高原\n东起太行山，西至乌鞘岭' }, '黄土高原 东起太行山，西…'],
  ['text', { text: '' }, '（空文字）'],
  ['shape', { kind: 'arrow' }, '形状·箭头'],
  ['snode', { kind: 'bubble' }, '形状·对话气泡'],
  ['img', {}, '图片'],
  ['chart', { kind: 'pie' }, '饼图'],
  ['chart', { title: '气温' }, '图表「气温」'],
  ['table', { rows: 3, cols: 4 }, '表格 3×4'],
  ['media', { kind: 'audio' }, '音频'],
  ['media', { name: '瀑布.mp4' }, '视频「瀑布.mp4」'],
  ['page', { title: '页中页 12' }, '图 12'],
  ['live', { kind: '3d' }, '三维地形框'],
  ['live', {}, '地图框'],
  ['model', { name: '阶地' }, '阶地'],
]

test('objects are called what they are', () => {
  for (const [type, record] of NAMES) put(type, record)
  const rows = [...$('objList').querySelectorAll('.lyr-name')]
  const names = rows.map(({ textContent }) => textContent!.trim())
  // The list has the object that was put last at its top, so it is turned round to match the
  // table.
  expect(names.reverse()).toEqual(NAMES.map(([, , name]) => name))
})

test('words on cards stay in them and apart, and the sign of a film points to the right', () => {
  const name = '河流阶地的形成与黄土高原的沟壑.mp4'
  const cards: [keyof ObjectTypes, object][] = [
    ['media', { name }],
    ['media', { name, kind: 'audio' }],
    ['media', { name, src: 'blob:gone' }],
    ['model', { name }],
    ['page', { title: name }],
  ]
  for (const [type, record] of cards) {
    // Three sizes for each card, as the words are long enough to get into each other's way where
    // room is short.
    put(type, { ...record, w: 0.25, h: 0.2 })
    put(type, { ...record, w: 0.4, h: 0.4 })
    put(type, { ...record, w: 0.14, h: 0.13 })
  }
  const drawing = drawObjects(slideOf()!)
  // Boxes can only be measured in a drawing that is part of the document, so it is hung in here
  // and taken out at the end.
  document.body.append(drawing)
  for (const group of drawing.children) {
    // The first rectangle of a group is taken as the card, which everything else has to lie
    // within.
    const [card] = [...group.querySelectorAll('rect')].map((part) => part.getBBox())
    const texts = [...group.querySelectorAll('text')].map((part) => part.getBBox())
    expect(texts.length).toBeGreaterThan(0)
    const isIn = ({ x, y, width, height }: DOMRect) =>
      Math.min(x - card.x, y - card.y) > 0 &&
      x + width < card.x + card.width &&
      y + height < card.y + card.height
    // Two texts are apart if they stand side by side, or if their tops differ by more than half
    // the height of the first. Boxes of lines are higher than their letters and may overlap a
    // little: with a height of 20, a distance of 11 is enough.
    const isFree = (one: DOMRect, other: DOMRect) =>
      other.x >= one.x + one.width ||
      one.x >= other.x + other.width ||
      Math.abs(other.y - one.y) > one.height / 2
    const buttons = [...group.querySelectorAll('circle')].map((part) => part.getBBox())
    expect([...texts, ...buttons].every(isIn), group.textContent!).toBe(true)
    // Compares each text with those after it, so each pair is looked at once.
    const areFree = texts.every((one, n) => texts.slice(n + 1).every((other) => isFree(one, other)))
    expect(areFree, group.textContent!).toBe(true)
  }
  const sign = drawing.querySelector('polygon')!
  const { x, y, width, height } = sign.getBBox()
  // Takes places as parts of the sign's own box, so the check holds for any size of the card.
  const covers = (across: number, down: number) =>
    sign.isPointInFill(new DOMPoint(x + across * width, y + down * height))
  // A triangle that points to the right is high at its left side and narrow at its tip. So it
  // covers a high spot on the left and the middle on the right, but not a high spot on the right.
  expect([covers(0.1, 0.2), covers(0.9, 0.5), covers(0.9, 0.2)]).toEqual([true, true, false])
  drawing.remove()
})

test('a type of object needs nothing but its entry in the table', async () => {
  const object = { id: 'd1', type: 'compass', north: '北', x: 0.1, y: 0.1, w: 0.3, h: 0.3 }
  addObject(object as unknown as PageObject)
  const drawn = () => {
    renderObjects()
    return $('decoSvg').textContent
  }
  // The box of the object reaches from 96 to 384 across and from 54 to 216 down, so this spot lies
  // in it.
  const [x, y] = pageToScreen(150, 100)
  expect(drawn()).toBe('北')
  doublePress({ x, y })
  expect(drawn()).toBe('N')
  rightPress({ x, y })
  // The menu bears the name that the kind gives the object, which has been N since the double
  // press.
  const menu = document.querySelector('[role=menu][aria-label="指北针 N"]')!
  press(menu.querySelector('button')!)
  // Ctrl+D doubles the object, so the direction is drawn twice.
  key('d', { ctrlKey: true })
  expect(drawn()).toBe('南南')

  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  // Takes the direction out of the second object only. After opening, the first keeps 南, and the
  // second gets 北 from the default in `read`.
  delete saved.lesson.slides.at(-1).deco[1].north
  expect(await projRestore(saved)).toBe(true)
  expect(slideObjects()).toMatchObject([{ north: '南' }, { north: '北' }])
  expect($('spList').lastElementChild!.textContent).toContain('南北')
})

/** What a lesson says, and what is on its current page: without maps and pictures of pages. */
function said() {
  // Leaves out the map and the pictures of pages, which may differ after opening. Objects go
  // through it too, as they can carry such fields themselves.
  const plain = ({ env, thumb, thumbV, __thumbAt, ...page }: Partial<Page>) => page
  const { cur, footerCfg, showRuler, showGuides, showGrid } = LESSON
  const { deco, ...page } = slideOf()!
  const objects = deco.map((object) => plain(object as object))
  return { page: plain(page), objects, cur, footerCfg, showRuler, showGuides, showGrid }
}

test('a lesson that is opened says all that was saved', async () => {
  const looks = [
    { rot: 20, anim: { fx: 'fly', start: 'after', dur: 2 } },
    { hideInTeach: true, gid: 'g' },
    { locked: true, gid: 'g', link: '#2' },
    { flipX: true, hidden: true },
  ]
  for (const [n, type] of (Object.keys(OBJECTS) as (keyof ObjectTypes)[]).entries()) {
    // The looks are given out in turn, so the fifth kind gets the first look again, and the places
    // differ so that no two objects lie exactly on each other.
    put(type, { x: n / 20, y: n / 30, w: 0.2, h: 0.1, ...looks[n % looks.length] })
  }
  const own = { transition: 'wipe', autoSec: 12, rehearseSec: 7, layout: 'two' }
  Object.assign(slideOf()!, { ...own, hidden: true, showNum: true, numOff: true })
  LESSON.footerCfg = { on: true, pos: 'tl', text: '高一' }
  // Each switch is saved once on and once off, so one that merely falls back to its default when a
  // lesson is opened fails in one of the rounds.
  for (const isOn of [true, false]) {
    Object.assign(LESSON, { showRuler: isOn, showGuides: !isOn, showGrid: isOn })
    // `said` hands out parts of the living records, so a copy is kept for the comparison.
    const before = structuredClone(said())
    expect(await projRestore(JSON.parse(JSON.stringify(await projSnapshot())))).toBe(true)
    // Opening may add fields with defaults, but every field that was there before must come back
    // the same.
    expect(said()).toMatchObject(before)
  }
})

/*
 * Checks that `textLines` ends lines in the same places at different page sizes on the screen,
 * that it keeps the rules for what may stand at their ends, and that a very long text is drawn
 * wherever it reaches the page. One workbench serves all tests, and none removes the objects it
 * adds. The first and last tests render and read the drawn `tspan`s; the second calls `textLines`
 * directly.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { slideObjects } from '../../lesson/records/state'
import { textLines } from './text-lines'

beforeAll(openWorkbench)

const base = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }

/** The lines of all texts as they are drawn. */
function drawnLines(): (string | null)[] {
  renderObjects()
  return [...$('decoSvg').querySelectorAll('tspan')].map((line) => line.textContent)
}

test('a text has the same lines in the editor and in class', () => {
  const text = '黄土高原东起太行山，西至乌鞘岭，面积约64万平方千米（Loess Plateau）。'
  addObject({ id: 'dx', type: 'text', text, size: 23, ...base, w: 0.31 })
  const lines = drawnLines()
  const { width } = $('decoSvg').getBoundingClientRect()
  lessonStartTeach()
  // The page must really have another size now, or equal lines would prove nothing.
  expect($('decoSvg').getBoundingClientRect().width).not.toBeCloseTo(width, 0)
  expect(drawnLines()).toEqual(lines)
  lessonEndTeach()
  // A text that fits on one line would pass the comparison without being wrapped.
  expect(lines.length).toBeGreaterThan(2)
})

test('lines are filled to the edge; numbers, words and signs stay where they belong', () => {
  // Five Chinese characters of 20 px fill the 100 px exactly. In the second case a comma may not
  // begin a line, so 五 goes down with it and the first line keeps only four.
  const cases: [text: string, lines: string[]][] = [
    ['一二三四五六七', ['一二三四五', '六七']],
    ['一二三四五，六七', ['一二三四', '五，六七']],
    ['一二三四（五六', ['一二三四', '（五六']],
    ['一二三四64万', ['一二三四', '64万']],
    ['一二三四km²', ['一二三四', 'km²']],
    ['一二三 20℃', ['一二三', '20℃']],
    ['一二三 Gobi', ['一二三', 'Gobi']],
    ['一\n\n二', ['一', '', '二']],
    ['Llanfairpwllgwyngyll', ['Llanfairp', 'wllgwyng', 'yll']],
  ]
  // The preset padding of 10 would leave room for only four characters.
  const look = { type: 'text', size: 20, padding: 0, ...base } as const
  for (const [text, lines] of cases) {
    const drawn = textLines({ id: 'dx', text, ...look }, 100).map((line) => line.text)
    expect(drawn).toEqual(lines)
  }
  // Numbers count paragraphs, not lines: the wrapped rest of the first has an empty marker.
  const list = textLines({ id: 'dx', text: '一二三四五六\n七', list: 'number', ...look }, 100)
  expect(list.map(({ marker }) => marker)).toEqual(['1. ', '', '2. '])
})

test('a text much longer than the page fills it wherever it is moved', () => {
  const text = Array.from({ length: 2000 }, (_, index) => index).join('\n')
  const look = { size: 20, lineHeight: 1, padding: 0, text }
  const object = {
    id: 'long',
    type: 'text',
    ...look,
    x: 0.5,
    y: 0,
    w: 0.1,
    h: 40_000 / 540,
  } as const
  addObject({ ...object })
  // Lines are 20 px apart, so 540 px of page height show 27. Turned by 90° they stand side by
  // side, and 960 px of width show 48.
  const places: [x: number, y: number, rot: number, lines: number][] = [
    [0.5, 0, 0, 27],
    [0.5, -0.9, 0, 27],
    [0.5, -1.8, 0, 27],
    [0.5, -50, 0, 27],
    [0.5, -36, 90, 48],
    [15, -36, 90, 48],
  ]
  const page = $('decoSvg').getBoundingClientRect()
  for (const [x, y, rot, lines] of places) {
    Object.assign(slideObjects().at(-1)!, { x, y, rot })
    renderObjects()
    const seen = [...$('decoSvg').querySelectorAll('[data-obj="long"] tspan')].filter((line) => {
      const { left, right, top, bottom } = line.getBoundingClientRect()
      const [across, down] = [(left + right) / 2 - page.left, (top + bottom) / 2 - page.top]
      return across > 0 && across < page.width && down > 0 && down < page.height
    })
    // A line on the very edge may fall on either side of it.
    expect(Math.abs(seen.length - lines), `${x} ${y} ${rot}`).toBeLessThan(2)
  }
})

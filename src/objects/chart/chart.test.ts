/*
 * Checks charts from typed text to drawn shapes. The first tests call the axis and the data reader
 * directly, the next one goes through the dialog as a user would, and the last ones draw charts on
 * fresh slides and measure the SVG. The measuring tests work backwards: they recover values from
 * the positions of marks and axis numbers, and shares from the colours found around the pie, so
 * they hold for any drawing that reads correctly.
 */
import { beforeAll, expect, test } from 'vitest'
import { doublePress, enter, key, openWorkbench, press } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { newObjectId } from '../../lesson/records/objects'
import { pageToScreen } from '../../lesson/records/page-scale'
import { slideObjects } from '../../lesson/records/state'
import { axisFor } from './axis'
import { readData } from './data-text'
import type { ChartKind, ChartObject } from './record'

beforeAll(openWorkbench)

test('axes go in round steps, below zero and between whole numbers', () => {
  // Each case holds the values, the expected lines and the digits after the point. For -18.4 and
  // 23 the step is 20, so the axis runs from floor(-0.92) = -1 step to ceil(1.15) = 2 steps, which
  // is -20 to 40. Without values the highest counts as 1, which gives steps of 0.25.
  const cases: [number[], number[], number][] = [
    [[12, 24], [0, 10, 20, 30], 0],
    [[1.5, 0.2], [0, 0.5, 1, 1.5], 1],
    [[-18.4, 23], [-20, 0, 20, 40], 0],
    [[], [0, 0.25, 0.5, 0.75, 1], 2],
  ]
  for (const [values, ticks, digits] of cases) {
    const axis = axisFor(values)
    expect([axis.ticks, axis.digits]).toEqual([ticks, digits])
  }
})

test('data is read as it comes from a spreadsheet, and a line that cannot be read is named', () => {
  // A line without a label is named after its position, here the third. A line without a value is
  // only counted in `left` and does not throw.
  const { items, left } = readData('广东,"1,234"\n山东\t12.5万\n，7\n只有标签\n')
  expect(items).toEqual([
    { label: '广东', value: 1234 },
    { label: '山东', value: 125000 },
    { label: '项3', value: 7 },
  ])
  expect(left).toBe(1)
  const typed = readData('一月，12。5\n二月，1２\n三月，－3')
  expect(typed.items.map(({ value }) => value)).toEqual([12.5, 12, -3])
  // A comma may group digits or part the label from the value. In 海拔8,848米 it groups, as nothing
  // else parts the two, while 组1,120 must stay label 组1 with value 120 and not become 1120.
  const [peak, ...groups] = [
    '海拔8,848米\n高差：1，234，567\n甲,100',
    '组1,120\n组2,98',
    '1,120\nCO2,410',
  ].map((text) => readData(text).items.map(({ label, value }) => `${label}=${value}`))
  expect(peak).toEqual(['海拔=8848', '高差=1234567', '甲=100'])
  expect(groups.flat()).toEqual(['组1=120', '组2=98', '1=120', 'CO2=410'])
  // Only what is shown says in which unit the values are.
  const months = Array.from({ length: 12 }, (_, n) => `第${n + 1}个月的降水量合计,${n}米`)
  // Twelve items fit, so the two millimetre lines are left over and must not turn the metres into
  // another unit. The long label is cut to ten characters.
  const year = readData([...months, '合计,66毫米', '均值,5毫米'].join('\n'))
  expect([year.items.length, year.left, year.items[11]]).toEqual([
    12,
    2,
    { label: '第12个月的降水量合', value: 11 },
  ])
  expect(() => readData('一月,3\n二月\t12\t13')).toThrow('第 2 行有不止一列')
  expect(() => readData('一月,很多')).toThrow('第 1 行的数值不是数字')
})

// A list holds the values expected in order; a string is the message expected instead. Values with
// different units are brought to one: 2487万 and 14.1亿 become 2487 and 141000, both in 万. A bare
// number beside them, such as 8500, makes all of them plain numbers. Text that could be read in
// two ways must be refused rather than guessed.
test.each<[string, number[] | string]>([
  ['长江⇥6 300¦黄河⇥5\u2009464¦珠江⇥2\u00a0320.5', [6300, 5464, 2320.5]],
  ['上海⇥2487万¦全国⇥14.1亿', [2487, 141000]],
  ['上海⇥2487 万人¦广东⇥1.27亿人¦某镇⇥8500', [24870000, 127000000, 8500]],
  ['甲⇥8.12百万¦乙⇥3千万', [8.12, 30]],
  ['甲⇥2千¦乙⇥3百人¦丙⇥2千米', [2000, 300, 2]],
  ['亚洲⇥46.4亿¦非洲⇥13.4亿', [46.4, 13.4]],
  ['哈尔滨⇥−18.3¦海口⇥＋１８．３', [-18.3, 18.3]],
  ['雨量⇥12 mm¦森林⇥35%¦面积⇥12 km2¦人口⇥12（2020年）¦质量⇥5.97E+24 kg', [12, 35, 12, 12, 5.97e24]],
  ['泰山⇥1545米¦珠峰⇥8.849千米', [1545, 8849]],
  ['流域⇥180 万km²¦湖⇥4400平方千米¦林⇥3公顷', [180000000, 440000, 3]],
  ['甲⇥5米/秒¦乙⇥0.01 千米/秒¦落差⇥3千米', [5, 10, 3]],
  ['甲⇥5米/秒¦乙⇥18千米/时', '第 1 行的单位换算不了'],
  ['甲⇥90分钟¦乙⇥2小时', '第 1 行的单位换算不了'],
  ['一⇥3¦地球⇥5.97×10²⁴', '第 2 行的数值读不准'],
  ['一⇥10⁴', '第 1 行的数值读不准'],
  ['一⇥12 3', '第 1 行的数值读不准'],
  ['一⇥12 3456', '第 1 行的数值读不准'],
  ['一⇥1.2.3', '第 1 行的数值读不准'],
  ['一⇥1米5', '第 1 行的数值读不准'],
  ['一⇥1亿2000万', '第 1 行的数值读不准'],
])('%s gives these values, or no other ones', (written, values) => {
  // The visible signs ⇥ and ¦ keep each case on one line and readable in the test's name; here
  // they become the tab and the line break.
  const read = () => readData(written.replaceAll('⇥', '\t').replaceAll('¦', '\n'))
  if (typeof values === 'string') expect(read).toThrow(values)
  else expect(read().items.map(({ value }) => value)).toEqual(values)
})

const HARBIN = [-18.4, -13.8, -3.5, 7.4, 15.1, 20.8, 23, 21.3, 14.6, 5.9, -5.4, -14.9]

test('a climate chart is inserted, shown below zero, edited and undone', async () => {
  runCommand('chartLine')
  enter('chData', HARBIN.map((value, month) => `${month + 1}月,${value}`).join('\n'))
  press('chOk')
  expect($('toast').textContent).toContain('已插入')
  const [chart] = slideObjects()
  expect(chart).toMatchObject({ type: 'chart', kind: 'line', values: HARBIN })
  // Queried anew at each call, because drawing may replace the circles.
  const dots = () => $('decoSvg').querySelectorAll('circle')
  await expect.poll(() => dots().length).toBe(12)
  // The zero line is recognised by its stroke alone, so a change to that colour's opacity in the
  // drawing code breaks this lookup.
  const zero = [...$('decoSvg').querySelectorAll('line')].find((line) =>
    line.getAttribute('stroke')!.includes('.40'),
  )!
  const [january] = dots()
  // In SVG y grows downwards, so a value below zero has the larger y.
  expect(Number(january.getAttribute('cy'))).toBeGreaterThan(Number(zero.getAttribute('y1')))
  const labels = [...$('decoSvg').querySelectorAll('text')].filter((text) =>
    /月/.test(text.innerHTML),
  )
  const boxes = labels.map((label) => label.getBoundingClientRect())
  // The first test assumes that `a` stands left of `b`, which fits because each label is compared
  // with later ones only. Labels that overlap sideways must be at least one height apart.
  const isBeside = (a: DOMRect, b: DOMRect) =>
    a.right < b.left || Math.abs(a.top - b.top) >= a.height
  expect(labels.length).toBe(12)
  expect(boxes.every((box, at) => boxes.slice(at + 1).every((next) => isBeside(box, next)))).toBe(
    true,
  )

  // Places are stored as fractions of the page, so they are scaled to 960 by 540 before being
  // turned into screen coordinates.
  const [x, y] = pageToScreen((chart.x + chart.w / 2) * 960, (chart.y + chart.h / 2) * 540)
  doublePress({ x, y })
  enter('chTitle', '哈尔滨气温')
  press('chOk')
  expect($('toast').textContent).toContain('已更新')
  await expect.poll(() => $('decoSvg').textContent).toContain('哈尔滨气温')
  // The first undo takes back the new title, the second the insertion.
  key('z', { ctrlKey: true })
  key('z', { ctrlKey: true })
  expect(slideObjects()).toEqual([])
})

/** A chart that is as large as the page, with its parts. */
function draw(kind: ChartKind, values: number[], look: Partial<ChartObject> = {}) {
  addSlide()
  // There are twelve characters to number the labels with, so a series may have at most twelve
  // values. None of these labels reads as a number, which lets the tests tell them from the axis.
  const labels = values.map((_, n) => `第${'一二三四五六七八九十百千'[n]}个`)
  const place = { x: 0.1, y: 0.1, w: 0.8, h: 0.8 }
  // `look` is spread last so that a test can override the place too, such as a narrower `w`.
  const own = { id: newObjectId(), type: 'chart', kind, values, labels, ...place, ...look } as const
  const { id } = addObject(own)
  renderObjects()
  const parts = <E extends SVGGraphicsElement>(name: string) => [
    ...document.querySelectorAll<E>(`#decoObjects [data-obj="${id}"] ${name}`),
  ]
  const texts = parts('text').map((text) => ({ text: text.textContent!, box: text.getBBox() }))
  // Finds a label by its exact text, so it throws when the label was shortened or left out.
  const boxOf = (label: string) => texts.find(({ text }) => text === label)!.box
  return { parts, texts, labels, boxOf }
}

const middle = ({ x, width }: DOMRect) => x + width / 2
const level = ({ y, height }: DOMRect) => y + height / 2

const SERIES = [[3, 7, 5], [-2, -9, -4], [12.5, -3, 4.2, 0], [0.002, 0.005], [1200, 45000, 800]] // biome-ignore format: rows

test.each(['bar', 'line'] as const)('the values of a %s chart can be read off it', (kind) => {
  for (const values of SERIES) {
    const { parts, texts, labels, boxOf } = draw(kind, values, { color: '#123456' })
    // Texts that read as numbers are those of the axis.
    const scale = texts.filter(({ text }) => Number.isFinite(Number(text)))
    const [low, high] = [scale[0], scale.at(-1)!]
    // Value per unit of height, negative when larger numbers stand higher. With 0 at y 200 and 10
    // at y 100 it is -0.1, and a mark at y 150 reads as 0 + (150 - 200) * -0.1 = 5.
    const perPixel = (Number(high.text) - Number(low.text)) / (level(high.box) - level(low.box))
    const valueAt = (y: number) => Number(low.text) + (y - level(low.box)) * perPixel
    const marks = parts(kind === 'bar' ? '[fill="#123456"]' : 'circle').map((mark) =>
      mark.getBBox(),
    )
    expect(marks).toHaveLength(values.length)
    for (const [n, mark] of marks.entries()) {
      const { y, height } = mark
      // A dot shows its value at its centre. A bar has two ends, of which one must lie at zero:
      // for -9 the top reads 0 and the bottom -9.
      const ends = kind === 'line' ? [level(mark)] : [y, y + height]
      const wanted =
        kind === 'line' ? [values[n]] : [Math.max(0, values[n]), Math.min(0, values[n])]
      for (const [at, end] of ends.entries()) {
        // Dividing by the scale turns the error into drawing units, so one limit suits both 0.002
        // and 45000.
        const error = Math.abs(valueAt(end) - wanted[at]) / Math.abs(perPixel)
        expect(error, `${values}`).toBeLessThan(4)
      }
      expect(Math.abs(middle(mark) - middle(boxOf(labels[n])))).toBeLessThan(1)
    }
    // All axis numbers must lie on the line drawn through the first and the last, which proves the
    // scale is even.
    for (const { text, box } of scale) {
      expect(Math.abs(valueAt(level(box)) - Number(text)) / Math.abs(perPixel)).toBeLessThan(1)
    }
  }
})

test('the slices of a pie are as large as their shares, clockwise from the top, in the colours of their names', () => {
  // Covers zero and negative values, which get no slice, a slice larger than half, and a single
  // value that fills the whole disc.
  for (const values of [[5, 1, 3, 0, 2, -4], [1, 8], [7]]) {
    const { parts, labels, boxOf } = draw('pie', values)
    // The first rectangle is the card; the others are the colour squares beside the names, one for
    // each value.
    const squares = parts('rect').slice(1)
    const slices = parts<SVGGeometryElement>(':is(path, circle)')
    const discs = slices.map((slice) => slice.getBBox())
    const [left, right] = [Math.min, Math.max].map((most, n) =>
      most(...discs.map(({ x, width }) => x + n * width)),
    )
    const top = Math.min(...discs.map(({ y }) => y))
    const radius = (right - left) / 2
    // Takes 200 points clockwise from the top at 0.8 of the radius and notes the colour under
    // each. The added half step keeps the first point off the border at the very top.
    const around = Array.from({ length: 200 }, (_, n) => {
      const angle = ((n + 0.5) / 100) * Math.PI
      const [x, y] = [Math.sin(angle), -Math.cos(angle)].map((way) => 0.8 * radius * way)
      const at = new DOMPoint(left + radius + x, top + radius + y)
      return slices.find((slice) => slice.isPointInFill(at))!.getAttribute('fill')
    })
    const total = values.reduce((sum, value) => sum + Math.max(0, value), 0)
    let begin = 0
    for (const [n, value] of values.entries()) {
      const [square, name] = [squares[n].getBBox(), boxOf(labels[n])]
      expect([name.x > square.x, Math.abs(level(name) - level(square)) < 6]).toEqual([true, true])
      // In the first series the total is 11, so the value 5 should cover 5 / 11, or about 91 of
      // the 200 points.
      const share = Math.max(0, value) / total
      const own = around.flatMap((fill, at) =>
        fill === squares[n].getAttribute('fill') ? [at] : [],
      )
      expect(Math.abs(own.length / 200 - share)).toBeLessThan(0.011)
      // The first point of a colour shows where its slice begins, which must be where the shares
      // before it end. Values without a slice have no such point.
      if (own.length) expect(Math.abs(own[0] / 200 - begin)).toBeLessThan(0.011)
      begin += share
    }
  }
})

test('no words of a chart leave its card or lie over others, however many and large they are', () => {
  // Number of values, width of the card as a fraction of the page, and size of the letters.
  const cases = [[2, 0.8, 1], [7, 0.5, 2], [12, 0.3, 1.75]] // biome-ignore format: rows
  for (const kind of ['bar', 'line', 'pie'] as const) {
    for (const [count, w, letters] of cases) {
      // Two values give -4 and -1, so the pie is also drawn with nothing to share out; longer
      // series have both signs.
      const values = Array.from({ length: count }, (_, n) => 3 * n - 4)
      const { parts, texts } = draw(kind, values, { w, letters, title: '各省人口与面积' })
      const [card] = parts('rect').map((part) => part.getBBox())
      const isIn = ({ x, y, width, height }: DOMRect) =>
        x > card.x - 1 &&
        x + width < card.x + card.width + 1 &&
        y > card.y &&
        y + height < card.y + card.height
      // Boxes of text are taller than the letters in them, so lines may come as close as 0.6 of
      // the smaller height.
      const isFree = (one: DOMRect, other: DOMRect) =>
        other.x > one.x + one.width - 1 ||
        one.x > other.x + other.width - 1 ||
        Math.abs(level(other) - level(one)) > 0.6 * Math.min(one.height, other.height)
      const wrong = texts.filter(
        ({ box }, n) => !isIn(box) || texts.slice(n + 1).some((other) => !isFree(box, other.box)),
      )
      expect(wrong, `${kind} ${count}`).toEqual([])
    }
  }
})

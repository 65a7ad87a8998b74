import { beforeAll, expect, test } from 'vitest'
import { doublePress, enter, key, openWorkbench, press } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { pageToScreen } from '../../lesson/records/page-scale'
import { slideObjects } from '../../lesson/records/state'
import { axisFor } from './axis'
import { readData } from './data-text'

beforeAll(openWorkbench)

test('axes go in round steps, below zero and between whole numbers', () => {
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
  const { items, left } = readData('广东,"1,234"\n山东\t12.5万\n，7\n只有标签\n')
  expect(items).toEqual([
    { label: '广东', value: 1234 },
    { label: '山东', value: 125000 },
    { label: '项3', value: 7 },
  ])
  expect(left).toBe(1)
  const typed = readData('一月，12。5\n二月，1２\n三月，－3')
  expect(typed.items.map(({ value }) => value)).toEqual([12.5, 12, -3])
  const [peak, ...groups] = [
    '海拔8,848米\n高差：1，234，567\n甲,100',
    '组1,120\n组2,98',
    '1,120\nCO2,410',
  ].map((text) => readData(text).items.map(({ label, value }) => `${label}=${value}`))
  expect(peak).toEqual(['海拔=8848', '高差=1234567', '甲=100'])
  expect(groups.flat()).toEqual(['组1=120', '组2=98', '1=120', 'CO2=410'])
  expect(() => readData('一月,3\n二月\t12\t13')).toThrow('第 2 行有不止一列')
  expect(() => readData('一月,很多')).toThrow('第 1 行的数值不是数字')
})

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
  const dots = () => $('decoSvg').querySelectorAll('circle')
  await expect.poll(() => dots().length).toBe(12)
  const zero = [...$('decoSvg').querySelectorAll('line')].find((line) =>
    line.getAttribute('stroke')!.includes('.40'),
  )!
  const [january] = dots()
  expect(Number(january.getAttribute('cy'))).toBeGreaterThan(Number(zero.getAttribute('y1')))
  const labels = [...$('decoSvg').querySelectorAll('text')].filter((text) =>
    /月/.test(text.innerHTML),
  )
  const boxes = labels.map((label) => label.getBoundingClientRect())
  const isBeside = (a: DOMRect, b: DOMRect) =>
    a.right < b.left || Math.abs(a.top - b.top) >= a.height
  expect(labels.length).toBe(12)
  expect(boxes.every((box, at) => boxes.slice(at + 1).every((next) => isBeside(box, next)))).toBe(
    true,
  )

  const [x, y] = pageToScreen((chart.x + chart.w / 2) * 960, (chart.y + chart.h / 2) * 540)
  doublePress({ x, y })
  enter('chTitle', '哈尔滨气温')
  press('chOk')
  expect($('toast').textContent).toContain('已更新')
  await expect.poll(() => $('decoSvg').textContent).toContain('哈尔滨气温')
  key('z', { ctrlKey: true })
  key('z', { ctrlKey: true })
  expect(slideObjects()).toEqual([])
})

import { $, h, setText } from '../../core/markup/element'
import { BANDS, type Band, CBANDS } from './bands'
import { CN_ATLAS, CN_ELEV, CN_PREC } from './base-data'
import { partWord } from './country'
import { popOf } from './populations'
import { hasLayer, ST, type Topic, V } from './state'

const head = (text: string) => h('b', {}, text)
const hint = (text: string) => h('p', {}, text)

const bandRow = ([, colour, label]: Band) =>
  h('div', {}, h('i', { style: `background: ${colour}` }), label)

const highFirst = (bands: Band[]) => [...bands].reverse().map(bandRow)

const lineRow = (style: string, label: string) =>
  h('div', {}, h('i', { class: 'as-line', style: `border-top: ${style}` }), label)

const hasPopulation = () => !!CN_ATLAS.sub?.some(({ n }) => popOf(V.drilled, n))

function drilledLegend(): HTMLElement[] {
  const word = partWord(V.drilled)
  if (hasPopulation()) return [head('常住人口（万人）'), ...CBANDS.map(bandRow)]
  return [
    head(`各${word}人口待接入`),
    hint(`当前只显示${word}边界与名称。`),
    hint('人口需逐个从统计年鉴整理，不编造数值。'),
  ]
}

function populationLegend(): HTMLElement[] {
  const rain = hasLayer('band') && !hasLayer('elev')
  return [
    head('常住人口（万人）'),
    ...BANDS.map(bandRow),
    ...(rain ? [head('叠加 · 年降水量（毫米）'), ...CN_PREC.bands.map(bandRow)] : []),
  ]
}

const LEGENDS: Record<Topic, () => HTMLElement[]> = {
  pop: populationLegend,
  climate: () => [
    head('年降水量（毫米）'),
    ...highFirst(CN_PREC.bands),
    lineRow('2.6px dashed #a8206b', '洋红线 = 等降水量线'),
    hint('800 mm 一线即秦岭—淮河：湿润区与半湿润区的分界'),
  ],
  relief: () => [
    head('高度（米）'),
    ...highFirst(CN_ELEV.bands),
    lineRow('3px solid #b02a5b', '三级阶梯界线'),
    hint('第一级：青藏高原；第二级：三大高原与三大盆地；第三级：东部平原与丘陵'),
  ],
}

export function renderLegend() {
  $('asLegend').replaceChildren(...(V.drilled ? drilledLegend() : LEGENDS[ST.topic]()))
}

const TITLES: Record<Topic, [title: string, below: string]> = {
  pop: ['中国 · 常住人口', '2020 年第七次全国人口普查'],
  climate: ['中国 · 年降水量', '年等降水量线（mm）· 干湿地区分界'],
  relief: ['中国 · 地形地势', '三级阶梯 · 主要地形单元'],
}

function drilledTitle(): [string, string] {
  const word = partWord(V.drilled)
  return [
    `${V.drilled} · 各${word}`,
    hasPopulation()
      ? `2020 年第七次全国人口普查 · 各${word}常住人口`
      : `人口数据待接入，当前只显示${word}边界`,
  ]
}

export function renderTitle() {
  const [title, below] = V.drilled ? drilledTitle() : TITLES[ST.topic]
  const [line, small] = $('asTitle').children
  setText(line, title)
  setText(small, below)
}

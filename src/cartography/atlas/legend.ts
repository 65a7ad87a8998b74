/*
 * Writes the legend and the title of the map from the state. Both split the same way: with a
 * province drilled into they speak of its parts and their populations, otherwise of the layers
 * seen of the whole country. Legend rows are built as new elements and replace the old ones
 * together, so nothing of an earlier state stays behind. Line colours come from the module that
 * the map uses too, which keeps the two alike.
 */
import { $, h, setText } from '../../core/markup/element'
import { BANDS, type Band, CBANDS, PLAIN } from './bands'
import { CN_ATLAS, CN_ELEV, CN_PREC } from './base-data'
import { partWord } from './country'
import { HU_COLOR, isohyetColor, STEP_COLOR } from './lines'
import { popOf } from './populations'
import { isSeen, ST, V } from './state'

const head = (text: string) => h('b', {}, text)
const hint = (text: string) => h('p', {}, text)

const bandRow = ([, colour, label]: Band) =>
  h('div', {}, h('i', { style: `background: ${colour}` }), label)

const highFirst = (bands: Band[]) => [...bands].reverse().map(bandRow)

const lineRow = (style: string, label: string) =>
  h('div', {}, h('i', { class: 'as-line', style }), label)

/** The populations that are known of the parts of the province shown; 0 for the others. */
const partPopulations = () => (CN_ATLAS.sub ?? []).map(({ n }) => popOf(V.drilled, n))

/**
 * One known population is enough for the colour scale; the row for missing data is added only
 * where at least one part has 0. With none known, or no parts loaded, `some` is false and the
 * hints stand instead.
 */
function drilledLegend(): HTMLElement[] {
  const people = partPopulations()
  if (people.some(Boolean)) {
    const plain: Band[] = people.every(Boolean) ? [] : [[0, PLAIN, '暂无数据']]
    return [head('常住人口（万人）'), ...[...CBANDS, ...plain].map(bandRow)]
  }
  const word = partWord(V.drilled)
  return [
    head(`各${word}人口待接入`),
    hint(`当前只显示${word}边界与名称。`),
    hint('人口需逐个从统计年鉴整理，不编造数值。'),
  ]
}

function colourRows(): HTMLElement[] {
  const withPeople = isSeen('popOn')
  const people = [head('常住人口（万人）'), ...BANDS.map(bandRow)]
  // Over the population colours the rain bands keep their own order and are marked as an overlay;
  // alone they are listed in reverse.
  const rain = withPeople
    ? [head('叠加 · 年降水量（毫米）'), ...CN_PREC.bands.map(bandRow)]
    : [head('年降水量（毫米）'), ...highFirst(CN_PREC.bands)]
  return [
    ...(withPeople ? people : []),
    ...(isSeen('elev') ? [head('高度（米）'), ...highFirst(CN_ELEV.bands)] : []),
    ...(isSeen('band') ? rain : []),
  ]
}

/** A dash for each of the isohyets, in its colour. */
function isohyetSample(): string {
  // Each isohyet takes 26% of the width, 20% dash and 6% gap: the second runs from 26% to 46%, and
  // a fourth would end at 98%. A fifth would start beyond the right edge.
  const dashes = CN_ATLAS.isohyets.map(({ mm }, n) => {
    const [from, to] = [26 * n, 26 * n + 20]
    return `${isohyetColor(mm)} ${from}% ${to}%, transparent ${to}% ${from + 26}%`
  })
  return `height: 3px; background: linear-gradient(90deg, ${dashes})`
}

function isohyetRows(): HTMLElement[] {
  const label = ST.topic === 'climate' ? '洋红线 = 等降水量线' : '等降水量线（毫米）'
  const boundary = '800 mm 一线即秦岭—淮河：湿润区与半湿润区的分界'
  return [lineRow(isohyetSample(), label), hint(boundary)]
}

const stepRows = () => [
  lineRow(`border-top: 3px solid ${STEP_COLOR}`, '三级阶梯界线'),
  hint('第一级：青藏高原；第二级：三大高原与三大盆地；第三级：东部平原与丘陵'),
]

function countryLegend(): HTMLElement[] {
  return [
    ...colourRows(),
    ...(isSeen('hui') ? [lineRow(`border-top: 3px dashed ${HU_COLOR}`, '胡焕庸线')] : []),
    ...(isSeen('iso') ? isohyetRows() : []),
    ...(isSeen('step') ? stepRows() : []),
  ]
}

export function renderLegend() {
  $('asLegend').replaceChildren(...(V.drilled ? drilledLegend() : countryLegend()))
}

function drilledTitle(): [string, string] {
  const word = partWord(V.drilled)
  return [
    `${V.drilled} · 各${word}`,
    partPopulations().some(Boolean)
      ? `2020 年第七次全国人口普查 · 各${word}常住人口`
      : `人口数据待接入，当前只显示${word}边界`,
  ]
}

/** The colours name the map, and what else is seen stands below. */
function countryTitle(): [string, string] {
  const colours = [
    isSeen('popOn') && '常住人口',
    isSeen('elev') && '地形地势',
    isSeen('band') && '年降水量',
  ]
  const others = [
    (isSeen('popOn') || isSeen('city')) && '2020 年第七次全国人口普查',
    isSeen('iso') && '年等降水量线（mm）· 干湿地区分界',
    isSeen('step') && '三级阶梯',
    isSeen('units') && '主要地形单元',
  ]
  // Population and rain together give "常住人口与年降水量"; with no colours on, the map is named after its
  // provinces.
  const name = colours.filter(Boolean).join('与') || '省级行政区'
  return [`中国 · ${name}`, others.filter(Boolean).join(' · ')]
}

export function renderTitle() {
  const [title, below] = V.drilled ? drilledTitle() : countryTitle()
  // The title element must hold its two lines as its first two children, in this order.
  const [line, small] = $('asTitle').children
  setText(line, title)
  setText(small, below)
}

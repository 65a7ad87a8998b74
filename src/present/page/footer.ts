import './footer.css'
import { on } from '../../core/announce'
import { $, mk } from '../../core/element'
import { toast } from '../../core/messages'
import { decoRedraw } from '../../lesson/deco-layer'
import { DECO_FONT, withPresets } from '../../lesson/objects'
import { LESSON, slideOf } from '../../lesson/state'
import { pushUndo } from '../../mapview/history'

declare module '../../lesson/state' {
  interface Lesson {
    /** Pages of other programs' files bear a number also when none is chosen here. */
    showNum?: boolean
  }
}

/** Where a page number can stand; "tl" is the lower left corner, as files have it. */
type Corner = 'br' | 'bc' | 'tr' | 'tl'

const PRESETS = { on: false, pos: 'br' as Corner, text: '' }

type Footer = typeof PRESETS

/** Page number and footer of all pages. Changes replace the record, which undo steps keep. */
const footer = (): Footer => withPresets((LESSON.footerCfg ?? {}) as Partial<Footer>, PRESETS)

/** The record itself, for callers from outside. */
export const footerCfg = () => (LESSON.footerCfg ??= { ...PRESETS })

function change(part: Partial<Footer>) {
  pushUndo()
  LESSON.footerCfg = { ...footer(), ...part }
  decoRedraw()
}

/** Page pixels from the edges of the page to a line of text at its side, above it and below. */
const SIDE = 16
const BOTTOM = 13
const TOP = 20

type Anchor = 'start' | 'middle' | 'end'

/** With an edge that lets it be read on maps, too. Pictures know no style sheet. */
const LOOK = {
  fill: 'rgba(35,52,72,.62)',
  'font-family': DECO_FONT,
  'paint-order': 'stroke',
  stroke: 'rgba(255,255,255,.7)',
  'stroke-width': 3,
  'stroke-linejoin': 'round',
}

function write(group: Element, text: string, anchor: Anchor, size: number, W: number, y: number) {
  const x = { start: SIDE, middle: W / 2, end: W - SIDE }[anchor]
  mk('text', { x, y, 'text-anchor': anchor, 'font-size': size, ...LOOK }, group).textContent = text
}

/** Draws the number of the page and the footer: they belong to the page wherever it is shown. */
export function drawFooter(group: SVGGElement, W: number, H: number) {
  const page = slideOf()
  if (!page || !LESSON.mode || page.type === 'model') return
  const { on: isOn, pos, text } = footer()
  const isChosen = isOn && !page.numOff
  if (!isChosen && !page.showNum && !LESSON.showNum) return
  const place = isChosen ? pos : 'br'
  const y = place === 'tr' ? TOP : H - BOTTOM
  const line = mk('g', { class: place === 'tr' ? 'page-head' : 'page-foot' }, group)
  const anchor = { br: 'end', bc: 'middle', tr: 'end', tl: 'start' }[place] as Anchor
  write(line, `${LESSON.cur + 1} / ${LESSON.slides.length}`, anchor, 12, W, y)
  if (isChosen && text) write(line, text, place === 'tl' ? 'end' : 'start', 11, W, y)
}

const place = () => $<HTMLSelectElement>('ptNumSel')
const words = () => $<HTMLInputElement>('ptFootIn')

function changePlace() {
  const { value, selectedOptions } = place()
  const isOn = value !== 'off'
  change(isOn ? { on: true, pos: value as Corner } : { on: false })
  toast(isOn ? `页码已应用到全部页面（${selectedOptions[0].text}）` : '已关闭页码', 2200)
}

function changeWords() {
  const text = words().value.trim()
  if (text === footer().text) return
  change({ text })
  toast(text ? '页脚已应用到全部页面' : '页脚已清空', 2200)
}

function showFooter() {
  const { on: isOn, pos, text } = footer()
  place().value = isOn ? pos : 'off'
  if (document.activeElement !== words()) words().value = text
  for (const field of [place(), words()]) field.disabled = LESSON.mode !== 'prep'
}

export function startFooter() {
  place().addEventListener('change', changePlace)
  words().addEventListener('change', changeWords)
  // An undo or another project brings its own.
  for (const fact of ['page', 'mode'] as const) on(fact, showFooter)
  showFooter()
}

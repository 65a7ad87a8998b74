import { isBeingTyped, lendsTyped, lendValue } from '../../core/input/typing'
import { on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $, mk } from '../../core/markup/element'
import { S } from '../../core/state/state'
import type { Area, PageSize } from '../../core/windows/in-sight'
import { toast } from '../../core/windows/messages'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { OBJECT_FONT, withPresets } from '../../lesson/records/objects'
import { PAGE_H } from '../../lesson/records/page-scale'
import { LESSON, slideOf } from '../../lesson/records/state'
import { fitMapFrame, isFitted } from '../../mapview/hand/fits'
import { pushUndo } from '../../mapview/undo/history'
import { lookNow } from '../../terrain3d/settings'

declare module '../../lesson/records/state' {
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
  // A finished map has less room above a last line.
  const wasFitted = S.mapMode && isFitted()
  pushUndo()
  LESSON.footerCfg = { ...footer(), ...part }
  redrawObjects()
  if (wasFitted) fitMapFrame()
  else redraw()
}

/** Page pixels from the edges of the page to a line of text at its side, above it and below. */
const SIDE = 16
const BOTTOM = 13
const TOP = 20
/** Page pixels that a line below takes. */
const FOOT = 28

type Anchor = 'start' | 'middle' | 'end'

/** Whether the page has the dark ground of the 3D view. */
const isDark = () => S.view3d && !S.mapHidden && !lookNow().isLight

/**
 * With an edge that lets it be read on any ground. Both are opaque: what shines through takes the
 * contrast. Pictures know no style sheet.
 */
const lookOf = () => ({
  fill: isDark() ? '#dbe3ea' : '#4a5768',
  'font-family': OBJECT_FONT,
  'paint-order': 'stroke',
  stroke: isDark() ? '#0f1a24' : 'white',
  'stroke-width': 3,
  'stroke-linejoin': 'round',
})

function write(group: Element, text: string, anchor: Anchor, size: number, W: number, y: number) {
  const x = { start: SIDE, middle: W / 2, end: W - SIDE }[anchor]
  const place = { x, y, 'text-anchor': anchor, 'font-size': size }
  mk('text', { ...place, ...lookOf() }, group).textContent = text
}

/** What the current page writes at its edge: the chosen line, or the number that its file asks for. */
function currentLine(): { place: Corner; text?: string } | undefined {
  const page = slideOf()
  if (!page || !LESSON.mode || page.type === 'model') return undefined
  const { on: isOn, pos, text } = footer()
  if (isOn && !page.numOff) return { place: pos, text }
  return page.showNum || LESSON.showNum ? { place: 'br' } : undefined
}

/** The room that the last line of the page takes, over its whole width. */
export function lastLinePlace({ W, H }: PageSize): Area[] {
  const { place = 'tr' } = currentLine() ?? {}
  return place === 'tr' ? [] : [{ left: 0, right: W, top: H - (H * FOOT) / PAGE_H, bottom: H }]
}

/** Draws the number of the page and the footer: they belong to the page wherever it is shown. */
export function drawFooter(group: SVGGElement, W: number, H: number) {
  const { place, text } = currentLine() ?? {}
  if (!place) return
  const y = place === 'tr' ? TOP : H - BOTTOM
  const line = mk('g', { class: place === 'tr' ? 'page-head' : 'page-foot' }, group)
  const anchor = { br: 'end', bc: 'middle', tr: 'end', tl: 'start' }[place] as Anchor
  write(line, `${LESSON.cur + 1} / ${LESSON.slides.length}`, anchor, 12, W, y)
  if (text) write(line, text, place === 'tl' ? 'end' : 'start', 11, W, y)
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
  if (!text) toast('页脚已清空', 2200)
  else if (footer().on) toast('页脚已应用到全部页面', 2200)
  else toast('页脚随页码一起显示：在上面的「页码」里选一个位置，页面上才看得到', 4200)
}

function showFooter() {
  const { on: isOn, pos, text } = footer()
  place().value = isOn ? pos : 'off'
  if (!isBeingTyped(words())) words().value = text
  for (const field of [place(), words()]) field.disabled = LESSON.mode !== 'prep'
}

export function startFooter() {
  place().addEventListener('change', changePlace)
  words().addEventListener('change', changeWords)
  lendsTyped(words(), (text) => lendValue(LESSON, 'footerCfg', { ...footer(), text: text.trim() }))
  // An undo or another project brings its own.
  for (const fact of ['page', 'mode'] as const) on(fact, showFooter)
  on('view', redrawObjects)
  on('settings', (ids) => ids.includes('d3Bg') && redrawObjects())
  showFooter()
}

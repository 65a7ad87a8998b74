import './text-look.css'
import { on } from '../core/announce'
import { $, setText } from '../core/element'
import { tip } from '../core/messages'
import { decoRedraw } from '../lesson/deco-layer'
import type { PageObject, TextObject } from '../lesson/objects'
import { lessonSel } from '../lesson/selection'
import { LESSON } from '../lesson/state'
import { editSeries } from '../mapview/edit-series'
import { pushUndo } from '../mapview/history'

type Align = NonNullable<TextObject['align']>

function selectedText(): TextObject | undefined {
  const object = lessonSel()
  return object?.type === 'text' ? object : undefined
}

const size = () => $<HTMLInputElement>('prepFontSize')
const color = () => $<HTMLInputElement>('prepColor')

/** What a new text looks like: as the one that was selected last, or as the ribbon was set since. */
export const nextText = { size: 28, color: '#1a2432', align: 'left' as Align }

export const isBold = () => !!selectedText()?.bold

export function toggleBold() {
  const text = selectedText()
  if (!text) return tip('先点一下文字框再点加粗', 2400)
  pushUndo()
  text.bold = !text.bold
}

export const isAligned = (wanted: Align) => nextText.align === wanted

/** Aligns the selected text, and the texts that are inserted next. */
export function alignText(align: Align) {
  const text = selectedText()
  if (text && (text.align ?? 'left') !== align) {
    pushUndo()
    text.align = align
  }
  nextText.align = align
}

/** Shows the look of the selected object, else that of the next text. */
function showLook() {
  for (const field of [size(), color()]) field.disabled = LESSON.mode !== 'prep'
  const text = selectedText()
  if (text) {
    nextText.size = text.size || 28
    nextText.color = text.color || '#1a2432'
    nextText.align = text.align ?? 'left'
  }
  const object = lessonSel()
  size().value = String(nextText.size)
  setText($('prepFontSizeV'), String(nextText.size))
  color().value = object?.type === 'shape' ? object.stroke || '#d94f2b' : nextText.color
}

type Type = PageObject['type']

/** Has a field change selected objects of these types, as one undo step while it is moved. */
function bindLook(field: HTMLInputElement, types: Type[], change: (object?: PageObject) => void) {
  const series = editSeries()
  field.addEventListener('input', () => {
    const object = lessonSel()
    if (object && types.includes(object.type)) series.begin()
    change(object)
    decoRedraw()
  })
  field.addEventListener('change', series.end)
}

function changeSize(object?: PageObject) {
  nextText.size = size().valueAsNumber
  if (object?.type === 'text') object.size = nextText.size
  setText($('prepFontSizeV'), String(nextText.size))
}

function changeColor(object?: PageObject) {
  if (object?.type === 'shape') object.stroke = color().value
  else nextText.color = color().value
  if (object?.type === 'text') object.color = nextText.color
}

export function startDecoRibbon() {
  bindLook(size(), ['text'], changeSize)
  bindLook(color(), ['text', 'shape'], changeColor)
  for (const fact of ['selection', 'mode'] as const) on(fact, showLook)
  showLook()
}

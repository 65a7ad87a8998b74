import './deco-text-editor.css'
import { on } from '../core/announce'
import { h } from '../core/element'
import { toast } from '../core/messages'
import { pushUndo } from '../mapview/history'
import { commitTextInput, openTextInput } from '../mapview/text-input'
import { boxOf } from './deco-box'
import { showAsEdited } from './deco-layer'
import { textHeight, textLook } from './deco-text'
import type { PageObject, TextObject } from './objects'
import { PAGE_H, pageScale } from './page-scale'

/** Lines of a field stand in the middle of their height, those of the drawing a little lower. */
const LOWER = 0.1

/** Gives the field the look of the drawn text, in page pixels, so that nothing moves or wraps anew. */
function dress({ style }: HTMLTextAreaElement, object: TextObject) {
  const { fontSize, lineHeight, padding, indent, ...look } = textLook(object)
  const { w, h: height, turn } = boxOf(object)
  const { bg, bgAlpha = 1, align = 'left', textAlpha = 1 } = object
  style.width = `${w}px`
  style.minHeight = `${height}px`
  const lower = lineHeight * LOWER
  const left = align === 'left' ? padding + indent : padding
  style.padding = `${padding + lower}px ${padding}px ${Math.max(0, padding - lower)}px ${left}px`
  style.font = `${object.italic ? 'italic' : 'normal'} ${look.weight} ${fontSize}px ${look.font}`
  style.lineHeight = `${lineHeight}px`
  style.letterSpacing = `${look.spacing}px`
  style.color = `color-mix(in srgb, ${look.color} ${textAlpha * 100}%, transparent)`
  style.textAlign = align
  style.backgroundColor = bg ? `color-mix(in srgb, ${bg} ${bgAlpha * 100}%, transparent)` : ''
  style.borderRadius = `${look.radius}px`
  style.transformOrigin = `${w / 2}px ${height / 2}px`
  style.transform = `rotate(${turn}deg)`
}

function keepText(object: TextObject, text: string) {
  if (text === object.text) return
  pushUndo()
  object.text = text
  // The box has grown with what was typed, and stays so.
  object.h = Math.max(object.h, textHeight(object) / PAGE_H)
  toast('文字已更新', 1400)
}

/** Opens a text for typing, in its own place on the page. */
export function editDecoText(object: PageObject) {
  if (object.type !== 'text') return
  const field = h('textarea', {
    'aria-label': '文字',
    spellcheck: 'false',
    // A window that goes to the back takes the focus along, but the teacher comes back to it.
    onblur: () => document.activeElement !== field && commitTextInput(),
    onkeydown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) commitTextInput()
    },
  })
  field.value = object.text
  dress(field, object)
  const editor = h('div', { class: 'deco-editor' }, field)
  const place = () => {
    const { x, y } = boxOf(object)
    const scale = pageScale()
    editor.style.transform = `scale(${scale}) translate(${x}px, ${y}px)`
  }
  const stayInPlace = on('frame size', place)
  openTextInput(editor, (isKept) => {
    stayInPlace()
    if (isKept) keepText(object, field.value)
    showAsEdited()
  })
  place()
  showAsEdited(object)
  field.focus({ preventScroll: true })
  field.select()
}

import './text-input.css'
import { $, h } from '../core/element'
import { closesOnEscape } from '../core/escape'
import { addAnnotation, newAnnotation } from './annotate'
import type { MapTool } from './pointer'
import { screenToDem } from './view'

/** The one floating text editor, whoever opened it: map text, names, texts on pages. */
const EDITOR = 'txtInput'

function closeTextInput() {
  $(EDITOR)?.remove()
}

/** Ends an edit before the page changes. A field of several lines saves when it loses the focus. */
export function commitTextInput() {
  $(EDITOR)?.querySelector('textarea')?.blur()
  closeTextInput()
}

/** Asks for a text on the map, with its left end at a stage pixel. */
export function showTextInput(sx: number, sy: number) {
  closeTextInput()
  const commit = () => {
    const text = field.value.trim()
    const [x, y] = screenToDem(sx, sy)
    if (text) addAnnotation({ ...newAnnotation('text', [{ x, y }]), text })
    closeTextInput()
  }
  const field = h('input', {
    type: 'text',
    placeholder: '输入文字，回车确认',
    'aria-label': '文字标注',
    onkeydown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && !event.isComposing) commit()
    },
  })
  const button = h('button', { type: 'button', class: 'btn primary', onclick: commit }, '确定')
  const editor = h('div', { id: EDITOR, style: `left:${sx}px;top:${sy}px` }, field, button)
  $('pageWrap').append(editor)
  closesOnEscape(editor, closeTextInput)
  field.focus()
}

export const textTool: MapTool = ({ sx, sy }) => {
  showTextInput(sx, sy)
  return undefined
}

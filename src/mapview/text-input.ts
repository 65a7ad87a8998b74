import './text-input.css'
import { $, h } from '../core/element'
import { closesOnEscape } from '../core/escape'
import { placeWindow } from '../core/movable'
import { addAnnotation, newAnnotation } from './annotate'
import type { MapTool } from './pointer'
import { screenToDem } from './view'

/** The one floating text editor, whoever opened it: map text, names, texts on pages. */
const EDITOR = 'txtInput'

let whenEnded: ((isKept: boolean) => void) | undefined

function endTextInput(isKept: boolean) {
  const editor = $(EDITOR)
  if (!editor) return
  // Its field loses the focus when it goes, which must not end it once more.
  editor.removeAttribute('id')
  editor.remove()
  whenEnded?.(isKept)
}

function closeTextInput() {
  endTextInput(false)
}

/** Ends an edit before the page changes. What was typed is kept by the editors that keep it. */
export function commitTextInput() {
  endTextInput(true)
}

/**
 * Puts an editor over the page; the one that was open ends. `ended` hears whether what was typed
 * shall be kept: Escape gives it up.
 */
export function openTextInput(editor: HTMLElement, ended?: (isKept: boolean) => void) {
  commitTextInput()
  editor.id = EDITOR
  whenEnded = ended
  $('pageWrap').append(editor)
  closesOnEscape(editor, closeTextInput)
}

/** Asks for a text on the map, with its left end at a stage pixel. */
function showTextInput(sx: number, sy: number) {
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
  const editor = h('div', {}, field, button)
  openTextInput(editor)
  placeWindow(editor, sx, sy)
  field.focus()
}

export const textTool: MapTool = ({ sx, sy }) => {
  showTextInput(sx, sy)
  return undefined
}

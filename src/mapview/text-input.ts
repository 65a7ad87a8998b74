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

interface Question {
  value?: string
  placeholder: string
  /** Its name for screen readers. */
  label: string
  /** Only Escape gives up what was typed: a press elsewhere, too, ends the edit and keeps it. */
  keeps?: boolean
  done(text: string): void
}

/** Asks for a line of text, in a box with its corner at a stage pixel. Answers the box. */
export function askForText(sx: number, sy: number, question: Question): HTMLElement {
  const { value = '', placeholder, label, keeps, done } = question
  let isDone = false
  const commit = () => {
    isDone = true
    commitTextInput()
  }
  const field = h('input', {
    type: 'text',
    value,
    placeholder,
    'aria-label': label,
    onkeydown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && !event.isComposing) commit()
    },
  })
  const button = h('button', { type: 'button', class: 'btn primary', onclick: commit }, '确定')
  const editor = h('div', {}, field, button)
  const pressed = ({ target }: Event) => {
    if (keeps && !editor.contains(target as Node)) commitTextInput()
  }
  openTextInput(editor, (isKept) => {
    window.removeEventListener('pointerdown', pressed, true)
    if (isDone || (keeps && isKept)) done(field.value.trim())
  })
  window.addEventListener('pointerdown', pressed, true)
  placeWindow(editor, sx, sy)
  field.select()
  return editor
}

export const textTool: MapTool = ({ sx, sy }) => {
  askForText(sx, sy, {
    placeholder: '输入文字，回车确认',
    label: '文字标注',
    done(text) {
      const [x, y] = screenToDem(sx, sy)
      if (text) addAnnotation({ ...newAnnotation('text', [{ x, y }]), text })
    },
  })
  return undefined
}

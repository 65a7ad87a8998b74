import { closesOnEscape } from '../../core/input/escape'
import { isComposed } from '../../core/input/input'
import { lendWhatIsTyped, takeTyped } from '../../core/input/typing'
import { announce } from '../../core/joints/announce'
import { $, h } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { placeWindow } from '../../core/windows/movable'
import { carryContent } from '../../terrain/grid/regrid'
import { pointTool } from '../hand/pointer'
import { drawingCarriage, groundOf, snapView } from '../view/ground'
import { screenToDem, viewGround } from '../view/view'
import { addAnnotation, newAnnotation } from './annotate'

/** The one floating text editor, whoever opened it: map text, names, texts on pages. */
const EDITOR = 'txtInput'

/** Puts what is typed where it will stand. Answers the call that takes it back. */
export type Lend = () => () => void

/** Notes where the typing is. Answers the call that goes on with it there, in an editor of its own. */
export type GoOn = () => () => void

/** Hears whether what was typed shall be kept: Escape gives it up. Whether the typing goes on, `goesOn` tells. */
export type Ended = (isKept: boolean, goesOn?: boolean) => void

let whenEnded: Ended | undefined
let lendDraft: Lend | undefined
let noteTyping: GoOn | undefined

function endTextInput(isKept: boolean, goesOn?: boolean) {
  const editor = $(EDITOR)
  if (!editor) return
  // Its field loses the focus when it goes, which must not end it once more.
  editor.removeAttribute('id')
  editor.remove()
  lendDraft = undefined
  noteTyping = undefined
  whenEnded?.(isKept, goesOn)
}

/** Whether something is being typed there. */
export const isTextInputOpen = () => !!$(EDITOR)

/** Gives up what was typed, as Escape does. */
export function closeTextInput() {
  endTextInput(false)
}

/**
 * Has what is being typed count, before the page changes or is saved: the editor on the page ends, and a
 * field of the panels takes what stands in it.
 */
export function commitTextInput() {
  endTextInput(true)
  takeTyped()
}

/** Whether nothing has the keys but the page, and what waits there for an input method. */
const isForPage = (focused: Element | null) =>
  !focused || focused === document.body || focused.matches('[data-waits]')

/**
 * Has what is being typed on the page count. The answer lets the typing go on, if what it goes into is still
 * there and nothing else has got the keys.
 */
export function pauseTextInput(): () => void {
  const goOn = noteTyping?.()
  endTextInput(true, !!goOn)
  takeTyped()
  return () => {
    if (!isTextInputOpen() && isForPage(document.activeElement)) goOn?.()
  }
}

/** Does something in the middle of typing on the page: what was typed is an edit before it. */
export function amidTyping<T>(act: () => T): T {
  const goOn = pauseTextInput()
  const done = act()
  goOn()
  return done
}

/** Does work that is to find what is being typed, as if it were kept already. */
export function withDraft<T>(work: () => T): T {
  const lent = [lendDraft?.(), lendWhatIsTyped()]
  try {
    return work()
  } finally {
    for (const takeBack of lent) takeBack?.()
  }
}

/**
 * Puts an editor over the page; the one that was open ends. By `lend` the autosave takes along what is being
 * typed. Without `goOn` the typing ends with whatever else is done.
 */
export function openTextInput(editor: HTMLElement, ended: Ended, lend: Lend, goOn?: GoOn) {
  endTextInput(true)
  // An input method has begun in it already, and would lose its first letter.
  if (!editor.contains(document.activeElement)) takeTyped()
  editor.id = EDITOR
  whenEnded = ended
  lendDraft = lend
  noteTyping = goOn
  editor.addEventListener('input', () => announce('edit'))
  // One that lies there already would lose the focus.
  if (!editor.isConnected) $('pageWrap').append(editor)
  closesOnEscape(editor, closeTextInput)
}

interface Question {
  value?: string
  placeholder: string
  /** Its name for screen readers. */
  label: string
  /** Where the look of the text is chosen: a press there leaves the edit open, and the keys with it. */
  looks?: string
  /** Takes the text, unless Escape gave it up. */
  done(text: string): void
  /** Puts a text where it will stand. Answers the call that takes it back. */
  lend(text: string): () => void
}

/**
 * Asks for a line of text, in a box with its corner at a stage pixel, until a press elsewhere ends the edit.
 * Answers the box.
 */
export function askForText(sx: number, sy: number, question: Question): HTMLElement {
  const { value = '', placeholder, label, looks, done, lend } = question
  const typed = () => field.value.trim()
  const field = h('input', {
    type: 'text',
    value,
    placeholder,
    'aria-label': label,
    onkeydown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && !isComposed(event)) commitTextInput()
    },
  })
  const button = h(
    'button',
    { type: 'button', class: 'btn primary', onclick: commitTextInput },
    '确定',
  )
  const editor = h('div', {}, field, button)
  const belongs = ({ target }: Event) =>
    editor.contains(target as Node) || !!(looks && (target as Element).closest?.(looks))
  const pressed = (event: Event) => {
    if (!belongs(event)) commitTextInput()
  }
  const keepKeys = (event: Event) => {
    if (event.target !== field && belongs(event)) event.preventDefault()
  }
  const ended = (isKept: boolean) => {
    window.removeEventListener('pointerdown', pressed, true)
    window.removeEventListener('mousedown', keepKeys, true)
    if (isKept) done(typed())
  }
  openTextInput(editor, ended, () => lend(typed()))
  window.addEventListener('pointerdown', pressed, true)
  window.addEventListener('mousedown', keepKeys, true)
  placeWindow(editor, sx, sy)
  field.select()
  return editor
}

/** The text lands on the layer where it was begun, whichever is current by then. */
export const textTool = pointTool(({ sx, sy, x, y }) => {
  const [ground, begun, layer] = [viewGround(), snapView(S.view), curLayer()]
  const owner = () => (layer && S.layers.includes(layer) ? layer : curLayer())
  /** It stands where its editor does, unless the map shows other ground by now. */
  const made = (text: string) => {
    const isSame = viewGround() === ground
    const [left, top] = isSame ? screenToDem(sx, sy) : [x, y]
    const from = isSame ? snapView(S.view) : begun
    const scale = 1 / from.view.k
    const annotation = { ...newAnnotation('text', [{ x: left, y: top }]), text, scale }
    const to = owner()
    if (to) carryContent({ annotations: [annotation] }, drawingCarriage(from, groundOf(to)))
    return annotation
  }
  askForText(sx, sy, {
    placeholder: '输入文字，回车确认',
    label: '文字标注',
    looks: '#annoColors',
    done: (text) => text && addAnnotation(made(text), owner()),
    lend(text) {
      const annotations = owner()?.annotations
      if (!text || !annotations) return () => {}
      annotations.push(made(text))
      return () => void annotations.pop()
    },
  })
})

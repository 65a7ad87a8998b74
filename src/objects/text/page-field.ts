import { on } from '../../core/joints/announce'
import { h, type Properties } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { keepForRedo } from '../../lesson/deck/deck-history'
import { pageScale } from '../../lesson/records/page-scale'
import { type Ended, type GoOn, type Lend, openTextInput } from '../../mapview/tools/text-input'
import { leaveWriting } from './while-writing'

const growsByItself = CSS.supports('field-sizing', 'content')

/** Makes a field as high as its text, where the browser doesn't. */
function fitHeight(field: HTMLTextAreaElement) {
  if (growsByItself) return
  field.style.height = '0'
  field.style.height = `${field.scrollHeight}px`
}

/** A field for typing on the page, in which `openOnPage` shows it. */
export function pageField(properties: Properties): HTMLTextAreaElement {
  const field = h('textarea', {
    spellcheck: 'false',
    // A window that goes to the back takes the focus along, but the teacher comes back to it.
    onblur: (event: FocusEvent) =>
      field.closest('#txtInput') && document.activeElement !== field && leaveWriting(event),
    ...properties,
  })
  for (const type of ['focus', 'input']) field.addEventListener(type, () => fitHeight(field))
  return field
}

/** The letters that are marked, by the places before the first and behind the last; the same for the caret. */
export type Marked = readonly [from: number, to: number]

/** The caret behind the last letter, wherever that is. */
export const BEHIND: Marked = [Infinity, Infinity]

export function markedLetters({
  selectionStart,
  selectionEnd,
  value,
}: HTMLTextAreaElement): Marked {
  return selectionStart === value.length ? BEHIND : [selectionStart, selectionEnd]
}

/** Gives a field the keys, with these letters marked; all of them when none are named. */
export function focusLetters(field: HTMLTextAreaElement, marked: Marked = [0, Infinity]) {
  field.focus({ preventScroll: true })
  const { length } = field.value
  field.setSelectionRange(Math.min(marked[0], length), Math.min(marked[1], length))
}

interface Typing {
  ended: Ended
  lend: Lend
  goOn: GoOn
}

/** A layer for a box with its corner at this place in page pixels, in which it is laid out. */
export function layOnPage(box: HTMLElement, x: number, y: number): HTMLElement {
  const layer = box.parentElement ?? h('div', { class: 'on-page' }, box)
  layer.style.transform = `scale(${pageScale()}) translate(${x}px, ${y}px)`
  return layer
}

/**
 * Follows the typing in an editor. The answer puts back what the browser's undo took out of its field last,
 * and is false when there is nothing: its redo goes with the field.
 */
function followUndone(editor: HTMLElement): () => boolean {
  const field = editor.querySelector('textarea')!
  let last = field.value
  let undone: string | undefined
  editor.addEventListener('input', (event) => {
    const { inputType } = event as InputEvent
    if (inputType === 'historyUndo') undone ??= last
    else if (inputType !== 'historyRedo') undone = undefined
    last = field.value
  })
  return () => {
    if (undone !== undefined) field.value = undone
    return undone !== undefined
  }
}

/** Opens an editor on the page, with its corner at this place in page pixels. */
export function openOnPage(box: HTMLElement, x: number, y: number, { ended, lend, goOn }: Typing) {
  const editor = layOnPage(box, x, y)
  const stayInPlace = on('frame size', () => layOnPage(box, x, y))
  const putBackUndone = followUndone(editor)
  const end: Ended = (isKept, goesOn) => {
    stayInPlace()
    if (!isKept && keepForRedo(lend)) toast('没有保留刚才输入的文字。要找回，按 Ctrl+Y', 4000)
    ended(isKept, goesOn)
    if (isKept && putBackUndone()) keepForRedo(lend)
  }
  openTextInput(editor, end, lend, goOn)
}

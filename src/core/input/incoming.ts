import { withRaisedDigits } from '../markup/raised-digits'
import { S } from '../state/state'
import { isField } from './input'

/** Takes what is dropped. Answers true when it took it: nobody else acts then. */
export type DropHandler = (event: DragEvent) => boolean

/** Puts what is selected on the clipboard. Answers true when it did. */
export type CopyHandler = (data: DataTransfer) => boolean

/** Takes what is pasted outside of text fields. Answers true when it took it. */
export type PasteHandler = (data: DataTransfer) => boolean

/** Who is asked about a drop, a copy and a paste, in order. `start.ts` fills them. */
export const dropHandlers: DropHandler[] = []
export const copyHandlers: CopyHandler[] = []
export const pasteHandlers: PasteHandler[] = []

/** Where files and symbols may be dropped: the stage, and elements whose markup says so. */
const PLACES = '#stage, [data-drop]'

let marked: Element | null = null

/** Shows where a drop would land. */
function mark(place: Element | null) {
  if (place !== marked) marked?.classList.remove('dragover', 'dropsym')
  marked = place
  place?.classList.add('dragover')
  place?.classList.toggle('dropsym', !!S.symDrag)
}

/**
 * The place under a dragged file or symbol. Anything else that is dragged belongs to others. The
 * page itself never takes a file: it would be replaced by it.
 */
function placeFor(event: DragEvent): Element | null {
  const hasFiles = !!event.dataTransfer?.types.includes('Files')
  if (event.defaultPrevented || !(hasFiles || S.symDrag)) return null
  const place = event.target instanceof Element ? event.target.closest(PLACES) : null
  if (place || hasFiles) event.preventDefault()
  if (!place && hasFiles) event.dataTransfer!.dropEffect = 'none'
  return place
}

function hearDrops() {
  for (const type of ['dragenter', 'dragover'] as const) {
    window.addEventListener(type, (event) => mark(placeFor(event)))
  }
  window.addEventListener('dragleave', (event) => {
    if (!event.relatedTarget) mark(null)
  })
  window.addEventListener('drop', (event) => {
    const place = placeFor(event)
    mark(null)
    if (place) dropHandlers.some((handler) => handler(event))
  })
}

/** Texts are copied by the browser, from fields and from wherever some are marked. */
function hearCopy(event: ClipboardEvent) {
  const { clipboardData, target } = event
  if (!clipboardData || isField(target) || !getSelection()?.isCollapsed) return
  if (copyHandlers.some((handler) => handler(clipboardData))) event.preventDefault()
}

/** Fields take plain text, in which 10²⁴ would become 1024. */
function pasteIntoField(event: ClipboardEvent, data: DataTransfer) {
  const plain = data.getData('text/plain')
  const text = withRaisedDigits(plain, data.getData('text/html'))
  if (text === plain) return
  event.preventDefault()
  const details = { bubbles: true, inputType: 'insertFromPaste', data: text }
  // The command alone doesn't tell this, as a paste does. It keeps the way back for the field's own undo.
  event.target!.dispatchEvent(new InputEvent('beforeinput', details))
  document.execCommand('insertText', false, text)
}

function hearPaste(event: ClipboardEvent) {
  const { clipboardData, target } = event
  if (!clipboardData) return
  if (isField(target)) return pasteIntoField(event, clipboardData)
  if (pasteHandlers.some((handler) => handler(clipboardData))) event.preventDefault()
}

export function startIncoming() {
  hearDrops()
  window.addEventListener('copy', hearCopy)
  window.addEventListener('paste', hearPaste)
}

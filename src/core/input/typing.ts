import { announce } from '../joints/announce'

/*
 * Fields of ribbon, columns and tool windows that edit the lesson need no keys of their own: this file and
 * `field-keys.ts` have them for all. They take what was typed at `change`; whoever shows a value in one
 * asks `isBeingTyped` first, and `lendsTyped` says where the autosave puts what isn't taken yet. Forms,
 * searches and chats are no such fields: they lie in a `form`, or their `role` says so. `commitTextInput`
 * has all that is being typed count, on the page too; `amidTyping` lets the typing go on after it.
 */

type TextField = HTMLInputElement | HTMLTextAreaElement

/** What is typed into a field and not taken yet: fields take it when they tell a change. */
interface Typed {
  field: TextField
  /** What the field held when nothing was typed. */
  before: string
  now: string
  /** The browser's undo was the last to change it, so that its redo has something to bring back. */
  isUndone?: boolean
}

let typed: Typed | undefined

/** Forms, searches and chats edit no lesson; names on the map end in their own way. */
const OTHERS = 'form, [role=form], [role=search], [role=dialog], #txtInput:not(.on-page)'

/**
 * Whether what is typed into a field of the panels, or on a page, goes into the lesson. Of questions by the
 * host only the box around them can be seen.
 */
export const editsLesson = (field: Element): boolean =>
  field.matches('input, textarea') && !field.closest(OTHERS)

/** Whether somebody types into a field just now: until that is taken, nothing else may be shown there. */
export const isBeingTyped = (field: Element | null): boolean => !!typed && typed.field === field

/** Whether there is anything in the field that isn't taken yet. */
const holdsTyped = (field: Element | null) => isBeingTyped(field) && typed!.now !== typed!.before

/**
 * Whether undo or redo is the browser's in this field, as there is typing to undo. Else it is the program's,
 * and the browser has nothing to bring back any more.
 */
export function undoesTyping(field: Element, step: 'undo' | 'redo'): boolean {
  if (!editsLesson(field)) return true
  const comesBack = step === 'redo' && isBeingTyped(field) && !!typed!.isUndone
  if (holdsTyped(field) || comesBack) return true
  typed = undefined
  return false
}

/** Has a field take what is typed there, as if it were left. The focus stays. */
export function takeTyped() {
  const { activeElement: field } = document
  if (!holdsTyped(field)) return
  const { selectionStart, selectionEnd } = field as TextField
  ;(field as TextField).blur()
  ;(field as TextField).focus({ preventScroll: true })
  ;(field as TextField).setSelectionRange(selectionStart, selectionEnd)
}

/** Puts a text where it will stand. Answers the call that takes it back. */
type LendText = (text: string) => () => void

const lenders = new WeakMap<Element, LendText>()

/** Says where what is typed will stand, for the autosave, which takes it along and leaves the field alone. */
export function lendsTyped(field: Element, lend: LendText) {
  lenders.set(field, lend)
}

/** Gives a record another value for a while. Answers the call that takes it back. */
export function lendValue<T, K extends keyof T>(record: T, key: K, value: T[K]): () => void {
  const before = key in (record as object) ? { [key]: record[key] } : undefined
  record[key] = value
  return () => {
    if (before) Object.assign(record as object, before)
    else delete record[key]
  }
}

/** Puts what is being typed where it will stand. Answers the call that takes it back. */
export function lendWhatIsTyped(): (() => void) | undefined {
  return typed && lenders.get(typed.field)?.(typed.field.value)
}

function beforeInput(event: InputEvent) {
  const field = event.target as TextField
  if (!editsLesson(field)) return
  // The browser's undo goes on to fields that were left. What they took is the program's to undo.
  if (event.inputType.startsWith('history') && field !== document.activeElement) {
    event.preventDefault()
  } else if (typed?.field === field) typed.now = field.value
  else typed = { field, before: field.value, now: field.value }
}

function hearInput(event: Event) {
  if (!typed || typed.field !== event.target) return
  const { field, before, now } = typed
  typed.isUndone = (event as InputEvent).inputType === 'historyUndo'
  // The browser finds no way back from full-width digits that were written anew: all goes at once.
  if (typed.isUndone && field.value === now) field.value = before
  typed.now = field.value
}

function forget({ target }: Event) {
  if (typed?.field === target) typed = undefined
}

export function startTyping() {
  window.addEventListener('beforeinput', beforeInput, true)
  window.addEventListener('input', hearInput, true)
  // What stands in a field isn't where the lesson was saved.
  window.addEventListener(
    'input',
    ({ target }) => isBeingTyped(target as Element) && announce('edit'),
  )
  // Whoever takes it may write into the field, as for a number beyond its limits.
  window.addEventListener('change', forget, true)
  window.addEventListener('focusout', forget, true)
}

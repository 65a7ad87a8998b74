import { $ } from '../markup/element'
import { slackOf } from './fingers'
import { undoesTyping } from './typing'

/*
 * One router each: presses on the stage go through `pointerHandlers`, keys through `keyHandlers`, drops,
 * copies and pastes through the lists of `incoming.ts`, until one takes them. The busy overlay holds
 * presses and keys before all of these. Whatever opens registers with `closesOnEscape`. On the map,
 * `mapTools` says what the active tool does with a press and `hitTests` what can be hit. A press whose
 * release nobody tells of ends by itself (`held.ts`).
 */

/** Hears what is pressed on the stage. Answers true when it took the press: nobody else acts then. */
export interface PointerHandler {
  press?(event: PointerEvent): boolean
  double?(event: MouseEvent): boolean
  menu?(event: MouseEvent): boolean
}

/** Hears keys. Answers true when it took the key. */
export interface KeyHandler {
  /** Also hears keys typed into a text field or a list. */
  inFields?: boolean
  key(event: KeyboardEvent): boolean
}

/** Who hears presses and keys, in order. `start.ts` fills both. */
export const pointerHandlers: PointerHandler[] = []
export const keyHandlers: KeyHandler[] = []

const SLIDERS = '[type=range], [type=color]'
const FIELDS = `input:not([type=button], [type=checkbox], [type=radio], ${SLIDERS}), textarea:not([data-waits]), select`

/**
 * Whether what is typed or pasted goes into this element. A field that only waits for an input method
 * to begin, which `data-waits` says, leaves keys and clipboard to whatever is selected.
 */
export function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.matches(FIELDS) || target.isContentEditable)
}

/** Whether a key types a letter, a digit or a sign. */
export const isLetter = (event: KeyboardEvent): boolean =>
  event.key.length === 1 && !holdsCtrl(event) && !event.altKey

/** Whether Enter presses this element, when it has the focus. */
export function isButton(target: EventTarget | null): boolean {
  return target instanceof Element && !!target.closest('button, a, summary')
}

/** Ctrl, or the key that stands for it on other systems. */
export function holdsCtrl({ ctrlKey, metaKey }: KeyboardEvent | MouseEvent): boolean {
  return ctrlKey || metaKey
}

/** Whether a key belongs to an input method, which is choosing letters: it ends and moves nothing else. */
export const isComposed = ({ isComposing, keyCode }: KeyboardEvent): boolean =>
  isComposing || keyCode === 229

/** The step through the history that a key asks for. */
export function stepAsked(event: KeyboardEvent): 'undo' | 'redo' | undefined {
  const key = event.key.toLowerCase()
  if (!holdsCtrl(event) || event.altKey || (key !== 'z' && key !== 'y')) return undefined
  return key === 'z' && !event.shiftKey ? 'undo' : 'redo'
}

/** Lets an element hear a press until its release, wherever the pointer goes. */
export function holdPointer(element: HTMLElement, { isTrusted, pointerId }: PointerEvent) {
  // Otherwise the frame of an embedded page swallows the moves of a drag that crosses it.
  if (isTrusted) element.setPointerCapture(pointerId)
}

/** What ends the presses that are followed, by pointer id, when something else becomes of them. */
const followed = new Map<number, (event: PointerEvent) => void>()

/**
 * Hears the pointer of a press until its release, and no other: boards feel many fingers at once. A
 * finger is heard once it has strayed farther than one that taps. Answers the call that ends it before.
 */
export function followPress(
  press: PointerEvent,
  move: (event: PointerEvent) => void,
  end: (event: PointerEvent) => void = () => {},
): () => void {
  const { pointerId, clientX, clientY } = press
  const slack = slackOf(press, 0)
  let isTap = true
  const heard = new AbortController()
  const hear = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: typeof move) =>
    window.addEventListener(type, (event) => event.pointerId === pointerId && act(event), {
      signal: heard.signal,
    })
  const stop = () => {
    heard.abort()
    followed.delete(pointerId)
  }
  const release = (event: PointerEvent) => {
    stop()
    end(event)
  }
  hear('pointermove', (event) => {
    isTap &&= Math.hypot(event.clientX - clientX, event.clientY - clientY) < slack
    if (!isTap) move(event)
  })
  hear('pointerup', release)
  hear('pointercancel', release)
  followed.set(pointerId, release)
  return stop
}

/** Whether what a press has begun goes on. */
export const isFollowed = ({ pointerId }: PointerEvent) => followed.has(pointerId)

/** Takes back what a press has begun, as when the system cancels it. */
export function giveUpPress({ pointerId }: PointerEvent) {
  followed.get(pointerId)?.(new PointerEvent('pointercancel', { pointerId }))
}

/**
 * Acts with the click that ends a press, if one does. Opened before it, a field would lose the focus
 * again to the finger.
 */
export function afterClick(act: () => void) {
  const heard = new AbortController()
  const end = ({ type }: Event) => {
    heard.abort()
    if (type === 'click') act()
  }
  for (const type of ['click', 'pointerdown']) {
    window.addEventListener(type, end, { capture: true, signal: heard.signal })
  }
}

/** Whether a key or press goes to a dialog of the host, which lies above everything, beside the body. */
export const isForHost = ({ target }: Event) => !document.body.contains(target as Node)

/** Gives the keys that are typed next to the stage, not to the button that was pressed before. */
export function giveKeysToStage() {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Keys that move a slider, or open a colour field. */
const SLIDER_KEYS = /^(Arrow.*|Page.*|Home|End|Enter| )$/

/** Whether a key edits what it goes to. Sliders and lists have no undo of their own. */
function isTyping(event: KeyboardEvent): boolean {
  const { target, key } = event
  const has = (selector: string) => target instanceof Element && target.matches(selector)
  if (has(SLIDERS)) return SLIDER_KEYS.test(key)
  if (!isField(target) || (has('select') && holdsCtrl(event))) return false
  const step = stepAsked(event)
  return !step || undoesTyping(target as Element, step)
}

/** Ends the way of an event when somebody took it. */
export function take(event: Event, taken: boolean) {
  if (!taken) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

export function startInput() {
  // Browsers lead the press of a finger to the nearest thing that hears clicks. The page hears only
  // pointers: it would lose its presses to the buttons beside it.
  $('desk').addEventListener('click', () => {})

  const stage = $('stage')
  const route = (
    type: 'pointerdown' | 'dblclick' | 'contextmenu',
    part: 'press' | 'double' | 'menu',
  ) =>
    stage.addEventListener(
      type,
      (event) =>
        take(
          event,
          pointerHandlers.some((handler) => handler[part]?.(event as PointerEvent)),
        ),
      true,
    )
  route('pointerdown', 'press')
  route('dblclick', 'double')
  route('contextmenu', 'menu')

  // The browser's own menu is for texts. A finger that rests on a button would open it as well, and
  // one that lifts from the menu that its rest has opened.
  window.addEventListener('contextmenu', (event) => {
    if (!isField(event.target) && !String(getSelection())) event.preventDefault()
  })

  window.addEventListener('keydown', (event) => {
    if (isComposed(event)) return
    const typing = isTyping(event)
    take(
      event,
      keyHandlers.some((handler) => (handler.inFields || !typing) && handler.key(event)),
    )
  })
}

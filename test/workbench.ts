import body from 'virtual:document-body'
import { parseHtml } from '../src/core/markup/markup'
import { pageToScreen } from '../src/lesson/records/page-scale'
import { start } from '../src/start'
import { useLocalServices } from './services/own-services'

/**
 * Opens the workbench in the page of a test, which then acts as a user does: by what is on the
 * screen. Each test file has a page of its own; call this once, before anything else.
 */
export async function openWorkbench() {
  openHome()
  press('btnStart')
  await idle()
}

/** Test files share one browser: each keeps its projects, and its last workspace, to itself. */
function useOwnProjects() {
  const open = indexedDB.open.bind(indexedDB)
  const own = crypto.randomUUID()
  indexedDB.open = (name, version) =>
    open(name.startsWith('tolvane-projects') ? `${name} ${own}` : name, version)
}

/** The program as it starts: with the home page over the workbench. */
export function openHome() {
  useLocalServices()
  useOwnProjects()
  document.body.replaceChildren(parseHtml(body))
  start()
}

/** Answers in the next task, in which the next event of a user would come. */
export const nextEvent = () => new Promise((resolve) => setTimeout(resolve))

/** Answers when no work covers the window any more: before that nobody can press anything. */
export async function idle() {
  await nextEvent()
  const overlay = document.getElementById('loading')!
  while (overlay.classList.contains('show')) await new Promise(requestAnimationFrame)
}

/** A place on the screen: an element's centre, or window coordinates. */
type Place = string | Element | { x: number; y: number }

/** A place of the lesson page, in its pixels of 960 × 540. */
export function onPage(x: number, y: number): { x: number; y: number } {
  const [left, top] = pageToScreen(x, y)
  return { x: left, y: top }
}

function point(place: Place): { x: number; y: number } {
  if (typeof place === 'object' && !(place instanceof Element)) return place
  const element = typeof place === 'string' ? document.getElementById(place) : place
  if (!element) throw new Error(`Nothing on the screen has the id ${place}`)
  const box = element.getBoundingClientRect()
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** Whether an element can be pressed: nothing lies over its centre. */
export function isOnTop(element: Element): boolean {
  const { x, y } = point(element)
  return element.contains(document.elementFromPoint(x, y))
}

/** The words of a part of the screen that can be read, with blanks between its pieces. */
export function readable(part: string | Element): string {
  const host = typeof part === 'string' ? document.getElementById(part)! : part
  const texts = document.createTreeWalker(host, NodeFilter.SHOW_TEXT)
  const read: string[] = []
  while (texts.nextNode()) {
    const { parentElement, nodeValue } = texts.currentNode
    if (parentElement?.checkVisibility()) read.push(nodeValue!.trim())
  }
  return read.filter(Boolean).join(' ')
}

type Modifiers = Pick<MouseEventInit, 'shiftKey' | 'ctrlKey' | 'altKey' | 'button' | 'detail'>

const KINDS = { pointerdown: 1, pointermove: 1, pointerup: 0, mousedown: 1, mouseup: 0 }

/** Sends an event to whatever lies on top at this place, as the pointer would. */
function send(type: string, place: { x: number; y: number }, options: PointerEventInit = {}) {
  const target = document.elementFromPoint(place.x, place.y) ?? document.body
  const details: PointerEventInit = {
    bubbles: true,
    cancelable: true,
    composed: true,
    clientX: place.x,
    clientY: place.y,
    pointerId: 1,
    isPrimary: true,
    pointerType: 'mouse',
    buttons: KINDS[type as keyof typeof KINDS] ?? 0,
    ...options,
  }
  const event = type.startsWith('pointer')
    ? new PointerEvent(type, details)
    : new MouseEvent(type, details)
  target.dispatchEvent(event)
  return target
}

/** Presses and releases, then clicks. */
export function press(place: Place, options?: Modifiers) {
  const at = point(place)
  const target = send('pointerdown', at, options)
  if (target instanceof HTMLElement) target.focus()
  send('pointerup', at, options)
  send('click', at, options)
}

export function doublePress(place: Place) {
  press(place, { detail: 1 })
  press(place, { detail: 2 })
  send('dblclick', point(place))
}

export function rightPress(place: Place) {
  for (const type of ['pointerdown', 'pointerup', 'contextmenu']) {
    send(type, point(place), { button: 2 })
  }
}

/** Presses an entry of the menu that is open. */
export function choose(label: string) {
  const entries = [...document.querySelectorAll('.menu button')]
  press(entries.find(({ textContent }) => textContent?.includes(label))!)
}

/** Presses at the first place, moves over the others and releases at the last. */
export function drag(places: Place[], options?: Modifiers, beforeRelease?: () => void) {
  const way = places.map(point)
  send('pointerdown', way[0], options)
  for (const at of way.slice(1)) send('pointermove', at, options)
  beforeRelease?.()
  send('pointerup', way.at(-1)!, options)
}

/** What one of the fingers on a board does. Finger 1 is the first to come and the last to go. */
export function finger(type: string, id: number, place: Place) {
  send(type, point(place), { pointerType: 'touch', pointerId: id, isPrimary: id === 1 })
}

/** Presses a key where the focus is: `key('z', { ctrlKey: true })`. */
export function key(name: string, options: KeyboardEventInit = {}) {
  const target = document.activeElement ?? document.body
  const details = { key: name, bubbles: true, cancelable: true, ...options }
  if (target.dispatchEvent(new KeyboardEvent('keydown', details)))
    target.dispatchEvent(new KeyboardEvent('keyup', details))
}

export const undo = () => key('z', { ctrlKey: true })
export const redo = () => key('y', { ctrlKey: true })

/** Puts a value into a field and tells it, as typing or choosing does. */
export function enter(id: string, value: string | boolean) {
  const field = document.getElementById(id) as HTMLInputElement
  if (typeof value === 'boolean') field.checked = value
  else field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.dispatchEvent(new Event('change', { bubbles: true }))
}

/**
 * Pulls a slider by the pointer over these values. It moves before it gets the focus. As in browsers, one that is let go where it was taken
 * tells no change.
 */
export function pull(slider: HTMLInputElement, ...values: number[]) {
  const before = slider.value
  const tell = (event: Event) => slider.dispatchEvent(event)
  tell(new PointerEvent('pointerdown', { bubbles: true }))
  for (const value of values) {
    slider.value = String(value)
    tell(new Event('input', { bubbles: true }))
    slider.focus()
  }
  tell(new PointerEvent('pointerup', { bubbles: true }))
  if (slider.value !== before) tell(new Event('change', { bubbles: true }))
}

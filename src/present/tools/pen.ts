import { holdPointer, type PointerLayer } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { screenToPage } from '../../lesson/records/page-scale'
import { heldTool, hold, isOnPage } from './held'
import { beginStroke, extendStroke, type Stroke } from './ink'

/** Red, blue and black, in turn. */
const COLORS = ['#e53935', '#1e63d8', '#14181f']

let color = 0

/** Shows on the button what the pen will write with. */
function chooseColor(next: number) {
  color = next % COLORS.length
  $('teachPen').style.setProperty('--pen', COLORS[color])
}

/** Takes the pen; then its next colour; after the last one it is put away. */
export function stepPen() {
  if (heldTool() !== 'pen') return hold('pen')
  chooseColor(color + 1)
  if (!color) hold()
}

/** The stroke that is being written, and the pointer that writes it. */
let writing: { stroke: Stroke; pointer: number } | undefined

const isWriting = (event: Event) => heldTool() === 'pen' && isOnPage(event)

/**
 * While the pen is held, presses on the page write and do nothing else, however long they rest. The
 * right button of a mouse still has the menu.
 */
export const penPointer: PointerLayer = {
  press(event) {
    if (!isWriting(event)) return false
    if (event.button === 0 && !writing) {
      const stroke = { color: COLORS[color], points: [screenToPage(event.clientX, event.clientY)] }
      writing = { stroke, pointer: event.pointerId }
      holdPointer($('teachInk'), event)
      beginStroke(stroke)
    }
    return true
  },
  double: isWriting,
  menu: (event) => isWriting(event) && (event as PointerEvent).pointerType !== 'mouse',
}

/** The browser sends one event a frame, and in it all places where the pen was meanwhile. */
function write(event: PointerEvent) {
  if (event.pointerId !== writing?.pointer) return
  const places = event.getCoalescedEvents()
  const points = (places.length ? places : [event]).map(({ clientX, clientY }) =>
    screenToPage(clientX, clientY),
  )
  extendStroke(writing.stroke, points)
}

export function startPen() {
  const end = () => {
    writing = undefined
  }
  const lift = ({ pointerId }: PointerEvent) => pointerId === writing?.pointer && end()
  window.addEventListener('pointermove', write)
  window.addEventListener('pointerup', lift)
  window.addEventListener('pointercancel', lift)
  // What is written goes on no other page.
  for (const fact of ['page', 'mode'] as const) on(fact, end)
  chooseColor(0)
}

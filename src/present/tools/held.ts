import { closesOnEscape } from '../../core/input/escape'
import { isByFinger } from '../../core/input/fingers'
import type { PointerHandler } from '../../core/input/input'
import { announce, on } from '../../core/joints/announce'
import { $, setAttr } from '../../core/markup/element'

/** What the teacher holds over the page: a pen that writes on it, or a pointer of light. */
type HeldTool = 'pen' | 'laser'

let held: HeldTool | undefined

export const heldTool = () => held

/** Where the pointer was last, in the window. */
let [x, y] = [0, 0]

/** The dot is where the pointer is, also when it is switched on by a key. */
function placeDot() {
  if (held !== 'laser') return
  const { left, top } = $('stage').getBoundingClientRect()
  $('teachDot').style.translate = `${x - left}px ${y - top}px`
}

let forget = () => {}

/** Takes a tool in place of the one before, or puts it away. */
export function hold(tool?: HeldTool) {
  held = tool
  forget()
  // It is held over the windows: Escape puts it away before it closes one.
  if (tool) forget = closesOnEscape($('teachDot'), () => hold())
  setAttr($('stage'), 'data-held', tool ?? null)
  placeDot()
  announce('class tool')
}

export const toggleLaser = () => hold(held === 'laser' ? undefined : 'laser')

function followPointer(event: PointerEvent) {
  ;[x, y] = [event.clientX, event.clientY]
  placeDot()
}

export const isOnPage = ({ target }: Event) => $('desk').contains(target as Node)

const isPointing = (event: Event) => held === 'laser' && isByFinger() && isOnPage(event)

/**
 * A mouse points without a press, and its presses act as ever. A finger has to touch the page to point,
 * which does nothing else then.
 */
export const laserPointer: PointerHandler = {
  press: isPointing,
  double: isPointing,
  menu: isPointing,
}

export function startHeldTools() {
  on('mode', () => hold())
  for (const type of ['pointermove', 'pointerdown'] as const) {
    window.addEventListener(type, followPointer, true)
  }
}

import './tools.css'
import { announce, on } from '../../core/announce'
import { $, setAttr } from '../../core/element'
import { LESSON } from '../../lesson/state'

/** What the teacher holds over the page: a pen that writes on it, or a pointer of light. */
type HeldTool = 'pen' | 'laser'

let held: HeldTool | undefined

export const heldTool = () => held

/** Takes a tool in place of the one before, or puts it away. */
export function hold(tool?: HeldTool) {
  held = tool
  setAttr($('stage'), 'data-held', tool ?? null)
  announce('class tool')
}

export const toggleLaser = () => hold(held === 'laser' ? undefined : 'laser')

/** The dot is where the pointer is, also when it is switched on by a key. */
function moveDot({ clientX, clientY }: PointerEvent) {
  if (LESSON.mode !== 'teach') return
  const { left, top } = $('stage').getBoundingClientRect()
  $('teachDot').style.translate = `${clientX - left}px ${clientY - top}px`
}

export function startHeldTools() {
  on('mode', () => hold())
  for (const type of ['pointermove', 'pointerdown'] as const) {
    window.addEventListener(type, moveDot, true)
  }
}

import { clamp } from '../basics/numbers'
import { followPress, holdPointer } from '../input/input'

type Follow = (at: PointerEvent) => void

/** Follows the pointer from a press on `handle` to its release. `start` may refuse the press. */
export function onDrag(handle: HTMLElement, start: (press: PointerEvent) => Follow | undefined) {
  handle.addEventListener('pointerdown', (press) => {
    const isControl = (press.target as Element).closest('button, input, select, a')
    const follow = press.button || isControl ? undefined : start(press)
    if (!follow) return
    press.preventDefault()
    holdPointer(handle, press)
    followPress(press, follow)
  })
}

/** Puts a floating box into the one around it, `edge` pixels from its border at least. */
export function placeWindow(panel: HTMLElement, left: number, top: number, edge = 0) {
  const room = panel.offsetParent ?? document.documentElement
  const x = clamp(left, edge, Math.max(edge, room.clientWidth - panel.offsetWidth - edge))
  const y = clamp(top, edge, Math.max(edge, room.clientHeight - panel.offsetHeight - edge))
  const place = { left: `${x}px`, top: `${y}px`, right: 'auto', bottom: 'auto', transform: 'none' }
  Object.assign(panel.style, place)
}

/** The same, with the place in pixels of the screen. */
export function placeOnScreen(panel: HTMLElement, left: number, top: number, edge = 0) {
  const room = panel.offsetParent?.getBoundingClientRect()
  placeWindow(panel, left - (room?.left ?? 0), top - (room?.top ?? 0), edge)
}

/** Lets the style sheet place it again. */
export function unplace({ style }: HTMLElement) {
  for (const side of ['left', 'top', 'right', 'bottom', 'transform']) style.removeProperty(side)
}

/** Pixels between a bar and what it belongs to, and between the bar and the edge of its room. */
const SPACE = 12

/** Where a bar of this length begins: after a span when there is room, else before it. */
function beside([from, to]: [number, number], length: number, room: [number, number]): number {
  const [after, before] = [to + SPACE, from - SPACE - length]
  return after + length + SPACE <= room[1] || before < room[0] + SPACE ? after : before
}

/**
 * Puts a small bar beside what it belongs to, where there is room: a lying one below or above, a
 * standing one on the right or left.
 */
export function placeBeside(bar: HTMLElement, { left, right, top, bottom }: DOMRect) {
  const room = (bar.offsetParent ?? document.documentElement).getBoundingClientRect()
  const { offsetWidth: width, offsetHeight: height } = bar
  if (height > width) {
    const x = beside([left, right], width, [room.left, room.right])
    placeOnScreen(bar, x, (top + bottom - height) / 2, SPACE)
  } else {
    const y = beside([top, bottom], height, [room.top, room.bottom])
    placeOnScreen(bar, left, y, SPACE)
  }
}

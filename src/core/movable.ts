import { holdPointer } from './input'
import { clamp } from './numbers'

type Follow = (at: PointerEvent) => void

/** Follows the pointer from a press on `handle` to its release. `start` may refuse the press. */
export function onDrag(handle: HTMLElement, start: (press: PointerEvent) => Follow | undefined) {
  handle.addEventListener('pointerdown', (press) => {
    const isControl = (press.target as Element).closest('button, input, select, a')
    const follow = press.button || isControl ? undefined : start(press)
    if (!follow) return
    press.preventDefault()
    holdPointer(handle, press)
    const end = () => {
      window.removeEventListener('pointermove', follow)
      window.removeEventListener('pointerup', end)
      window.removeEventListener('pointercancel', end)
    }
    window.addEventListener('pointermove', follow)
    window.addEventListener('pointerup', end)
    window.addEventListener('pointercancel', end)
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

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

/** Fixes a floating window where it is now, whatever placed it there, inside the box around it. */
export function placeWindow(panel: HTMLElement, left: number, top: number) {
  const room = panel.offsetParent ?? document.documentElement
  const x = clamp(left, 0, Math.max(0, room.clientWidth - panel.offsetWidth))
  const y = clamp(top, 0, Math.max(0, room.clientHeight - panel.offsetHeight))
  const place = { left: `${x}px`, top: `${y}px`, right: 'auto', bottom: 'auto', transform: 'none' }
  Object.assign(panel.style, place)
}

/** Windows that the user has put somewhere. */
const settled = new WeakSet<HTMLElement>()

/** The places that a window may take by itself: shares of the free width and height, best first. */
export type Places = [across: number, down: number][]

/** Space that a window keeps from the edges and from what it must not hide, in pixels. */
const GAP = 14

/**
 * Moves a window off some places of the screen, unless the user has put it where it is or there is
 * no better place.
 */
export function keepClear(panel: HTMLElement, points: { x: number; y: number }[], places: Places) {
  const room = panel.offsetParent
  if (!room || settled.has(panel)) return
  const { left, top } = room.getBoundingClientRect()
  const { offsetWidth: width, offsetHeight: height } = panel
  const hides = (x: number, y: number) =>
    points.some((point) => {
      const [across, down] = [point.x - left - x, point.y - top - y]
      return across > -GAP && across < width + GAP && down > -GAP && down < height + GAP
    })
  const box = panel.getBoundingClientRect()
  if (!hides(box.left - left, box.top - top)) return
  for (const [across, down] of places) {
    const x = GAP + across * (room.clientWidth - width - 2 * GAP)
    const y = GAP + down * (room.clientHeight - height - 2 * GAP)
    if (!hides(x, y)) return placeWindow(panel, x, y)
  }
}

/** Lets the user move a floating window by its head. It stays inside the box around it. */
export function letMove(panel: HTMLElement, head: HTMLElement, mayMove = () => true) {
  const stayInside = new ResizeObserver(() => {
    const isPlaced = panel.style.left && panel.offsetWidth && mayMove()
    if (isPlaced) placeWindow(panel, panel.offsetLeft, panel.offsetTop)
  })
  for (const box of [panel, panel.parentElement]) if (box) stayInside.observe(box)
  onDrag(head, (press) => {
    if (!mayMove()) return undefined
    const box = panel.getBoundingClientRect()
    const room = (panel.offsetParent ?? document.documentElement).getBoundingClientRect()
    const dx = press.clientX - box.left + room.left
    const dy = press.clientY - box.top + room.top
    return (at) => {
      settled.add(panel)
      placeWindow(panel, at.clientX - dx, at.clientY - dy)
    }
  })
}

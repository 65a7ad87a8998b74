import { clamp } from './numbers'

type Follow = (at: PointerEvent) => void

/** Follows the pointer from a press on `handle` to its release. `start` may refuse the press. */
export function onDrag(handle: HTMLElement, start: (press: PointerEvent) => Follow | undefined) {
  handle.addEventListener('pointerdown', (press) => {
    const isControl = (press.target as Element).closest('button, input, select, a')
    const follow = press.button || isControl ? undefined : start(press)
    if (!follow) return
    press.preventDefault()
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

/** Lets the user move a floating window by its head. */
export function letMove(panel: HTMLElement, head: HTMLElement, mayMove = () => true) {
  onDrag(head, (press) => {
    if (!mayMove()) return undefined
    const box = panel.getBoundingClientRect()
    const room = (panel.offsetParent ?? document.documentElement).getBoundingClientRect()
    const dx = press.clientX - box.left + room.left
    const dy = press.clientY - box.top + room.top
    return (at) => placeWindow(panel, at.clientX - dx, at.clientY - dy)
  })
}

import { $ } from '../markup/element'
import { isFinger, slackOf } from './fingers'

interface Held {
  from: PointerEvent
  last: PointerEvent
  /** A finger that only rests on the page draws nothing. */
  isPull: boolean
}

/** The presses that go on, by pointer id. */
const presses = new Map<number, Held>()

function begin(event: PointerEvent) {
  const { pointerId, pointerType, isPrimary } = event
  // The first one of a touch: the system may have kept the end of the last one to itself.
  for (const [id, { from }] of presses) {
    if (isPrimary && from.pointerType === pointerType) presses.delete(id)
  }
  presses.set(pointerId, { from: event, last: event, isPull: !isFinger(event) })
}

/** Ends a press where its pointer was last, for everybody who waits for that. */
function letGo({ last }: Held) {
  const { pointerId, pointerType, isPrimary, clientX, clientY } = last
  const target = last.target as Element
  if (target.hasPointerCapture?.(pointerId)) target.releasePointerCapture(pointerId)
  const place = { pointerId, pointerType, isPrimary, clientX, clientY }
  const how = { bubbles: true, cancelable: true, composed: true }
  const heard = target.isConnected ? target : document.body
  heard.dispatchEvent(new PointerEvent('pointerup', { ...place, ...how }))
}

/** Nobody tells of a button that is let go while the computer sleeps, but the next move has none. */
function follow(event: PointerEvent) {
  const press = presses.get(event.pointerId)
  if (!press) return
  if (!event.buttons && press.from.buttons) return letGo(press)
  press.last = event
  const { clientX, clientY } = press.from
  const way = Math.hypot(event.clientX - clientX, event.clientY - clientY)
  press.isPull ||= way > slackOf(event, 0)
}

const end = ({ pointerId }: PointerEvent) => void presses.delete(pointerId)

/** Whether something on the page is being drawn or moved in one pull. */
export const isPulling = () =>
  [...presses.values()].some(
    ({ from, isPull }) => isPull && $('stage').contains(from.target as Node),
  )

export function startHeldPresses() {
  window.addEventListener('pointerdown', begin, true)
  window.addEventListener('pointermove', follow, true)
  window.addEventListener('pointerup', end, true)
  window.addEventListener('pointercancel', end, true)
}

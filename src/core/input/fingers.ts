/*
 * Fingers have rules of their own, each in one place. This one says how far they stray and reach, and that
 * nothing is under them (`by-finger` in style sheets). `finger-presses.ts` lets buttons and fields answer
 * several at once, and one that rests on them; `finger-sliders.ts` lets panels scroll; `finger-pulls.ts`
 * keeps browsers from losing the tap after a quick pull. From the second finger on a map both zoom it,
 * unless one has drawn for a while and the other is a palm (`mapview/hand/touch.ts`).
 */

/** Pixels that a finger strays while it taps, and half the room that it needs to hit something. */
const SLACK = 10
const REACH = 12

/** Whether an event comes from a finger: it trembles, is wide, and hovers over nothing. */
export const isFinger = (event: Event) => (event as PointerEvent).pointerType === 'touch'

/** Pixels that a press may stray and still be a tap. */
export const slackOf = (press: Event, ofMouse: number) => (isFinger(press) ? SLACK : ofMouse)

/** Whether the pointer that was used last is a finger, or a pen of the board. Its computer has a mouse, too. */
let isLast = false

export const isByFinger = () => isLast

/** Pixels that two taps may lie apart and still be at one place. */
export const slackNow = (ofMouse: number) => (isLast ? SLACK : ofMouse)

/** Pixels around a small thing that still hit it. */
export const reachNow = (ofMouse: number) => (isLast ? Math.max(REACH, ofMouse) : ofMouse)

/** Style sheets ask for `by-finger`: nothing is under the pointer then, whatever `:hover` says. */
function note({ pointerType }: PointerEvent) {
  const isNow = pointerType === 'touch' || pointerType === 'pen'
  if (isNow === isLast) return
  isLast = isNow
  document.body.classList.toggle('by-finger', isLast)
}

export function startFingers() {
  for (const type of ['pointerdown', 'pointermove'] as const)
    window.addEventListener(type, note, true)
}

/** Pixels that a finger strays while it taps, and half the room that it needs to hit something. */
const SLACK = 10
const REACH = 12

/** Whether an event comes from a finger: it trembles, is wide, and hovers over nothing. */
export const isFinger = (event: Event) => (event as PointerEvent).pointerType === 'touch'

/** Pixels that a press may stray and still be a tap. */
export const slackOf = (press: Event, ofMouse: number) => (isFinger(press) ? SLACK : ofMouse)

/** Whether the pointer that was used last is a finger. A board's computer has a mouse, too. */
let isLast = false

/** Pixels around a small thing that still hit it. */
export const reachNow = (ofMouse: number) => (isLast ? Math.max(REACH, ofMouse) : ofMouse)

/** Style sheets ask for `by-finger`: nothing is under the pointer then, whatever `:hover` says. */
function note(event: Event) {
  if (isFinger(event) === isLast) return
  isLast = !isLast
  document.body.classList.toggle('by-finger', isLast)
}

export function startFingers() {
  for (const type of ['pointerdown', 'pointermove']) window.addEventListener(type, note, true)
}

/**
 * Browsers take every quick pull for a scroll that goes on by itself, also where nothing scrolls, and the
 * next tap for the one that stops it: it would press nothing. So the page keeps the moves to itself.
 *
 * Runs in models, too, as a text: it reaches nothing of this file.
 */
export function startFingerPulls() {
  /** Whether a finger pulls what it touches there, as style sheets say by `touch-action`, or scrolls. */
  const isPulled = (element: Element | null): boolean => {
    if (!element) return false
    const { touchAction, overflow } = getComputedStyle(element)
    const scrolls = /auto|scroll/.test(overflow)
    return touchAction === 'none' || (!scrolls && isPulled(element.parentElement))
  }
  /** What lies on something that is pulled may still scroll. */
  const keep = (move: Event) => {
    if (move.target === move.currentTarget) move.preventDefault()
  }
  const begin = ({ target }: Event) => {
    if (isPulled(target as Element)) target!.addEventListener('touchmove', keep, { passive: false })
  }
  window.addEventListener('touchstart', begin, { capture: true, passive: true })
}

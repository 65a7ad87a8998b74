import { isFinger, slackOf } from './fingers'
import { take } from './input'

/**
 * Browsers set a slider where a finger touches it, also when that only begins to scroll the panel. Nobody
 * hears of it before the finger has gone sideways or is lifted; when it scrolls, the old value is back.
 */
function wait(press: PointerEvent) {
  const slider = press.target
  if (!isFinger(press) || !(slider instanceof HTMLInputElement) || slider.type !== 'range') return
  const before = slider.value
  let isScrolling = false
  const waiting = new AbortController()
  const how = { capture: true, signal: waiting.signal }
  const putBack = () => {
    isScrolling = true
    slider.value = before
  }
  const hold = (event: Event) => {
    if (event.target !== slider) return
    if (isScrolling) putBack()
    take(event, true)
  }
  const follow = ({ type, pointerId, clientX }: PointerEvent) => {
    if (pointerId !== press.pointerId) return
    if (type === 'pointercancel') return putBack()
    const isSideways = Math.abs(clientX - press.clientX) > slackOf(press, 0)
    if (type === 'pointermove' && !isSideways) return
    waiting.abort()
    if (slider.value !== before) slider.dispatchEvent(new Event('input', { bubbles: true }))
  }
  // The browser goes on setting it until the finger is lifted, and then tells a change.
  const end = ({ target }: Event) => {
    if (isScrolling && target === slider) setTimeout(() => waiting.abort())
  }
  for (const type of ['input', 'change']) window.addEventListener(type, hold, how)
  for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
    window.addEventListener(type, follow, how)
  }
  window.addEventListener('touchend', end, how)
}

export function startFingerSliders() {
  window.addEventListener('pointerdown', wait, true)
}

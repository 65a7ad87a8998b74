import { isFinger, slackOf } from './fingers'
import { take } from './input'

const tell = (slider: HTMLInputElement) =>
  slider.dispatchEvent(new Event('input', { bubbles: true }))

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
  const hear = <K extends keyof WindowEventMap>(type: K, act: (event: WindowEventMap[K]) => void) =>
    window.addEventListener(type, act, { capture: true, signal: waiting.signal })
  const ofPress = (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === press.pointerId) act(event)
  }
  const set = () => {
    waiting.abort()
    if (slider.value !== before) tell(slider)
  }
  const hold = (event: Event) => {
    if (event.target !== slider) return
    if (isScrolling) slider.value = before
    take(event, true)
  }
  hear('input', hold)
  hear('change', hold)
  hear(
    'pointermove',
    ofPress(({ clientX }) => Math.abs(clientX - press.clientX) > slackOf(press, 0) && set()),
  )
  hear('pointerup', ofPress(set))
  hear(
    'pointercancel',
    ofPress(() => {
      isScrolling = true
      slider.value = before
    }),
  )
  // The browser goes on setting it until the finger is lifted, and then tells a change.
  hear('touchend', ({ target }) => {
    if (isScrolling && target === slider) setTimeout(() => waiting.abort())
  })
}

export function startFingerSliders() {
  window.addEventListener('pointerdown', wait, true)
}

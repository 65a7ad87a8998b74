import { setText } from '../../core/markup/element'

/** Seconds until another code may be asked for, where the server tells none. */
const USUAL = 60

/** Keeps a button from being pressed again for some seconds, which `words` tells on it. */
export function coolDown(button: HTMLButtonElement, words: (left: number) => string) {
  const label = button.textContent!
  let end = 0
  let clock: ReturnType<typeof setInterval> | undefined
  const render = () => {
    const left = Math.ceil((end - performance.now()) / 1000)
    button.disabled = left > 0
    setText(button, left > 0 ? words(left) : label)
    if (left <= 0) clearInterval(clock)
  }
  return (seconds?: number) => {
    end = performance.now() + 1000 * Math.max(1, Math.round(seconds || USUAL))
    clearInterval(clock)
    clock = setInterval(render, 500)
    render()
  }
}

import { isField } from '../../core/input/input'
import { announce } from '../../core/joints/announce'
import type { Layer } from '../../core/state/state'
import { isInSeries, PAUSE, record, settleEdit, stepNow } from './history'

let timer: ReturnType<typeof setTimeout> | undefined

/** What the running series changes, where somebody says it. */
let changing: unknown

const isSlider = (target: EventTarget | null) =>
  target instanceof Element && target.matches('[type=range]')

/** A slider is being pulled. */
let isPulled = false

/** Whether more is to come, however long the pause: a slider is held, or a field has the focus. */
function isHeld(): boolean {
  const { activeElement } = document
  return isPulled || isField(activeElement) || !!activeElement?.matches('[type=color]')
}

/**
 * Makes one of a series of changes, such as each move of a slider, each letter of a name or each press
 * of an arrow key: together they are one undo step. Nobody has to end it. That happens at the release,
 * when the field is left, 600 ms after the last key, and before any other edit, undo, or change of page
 * or mode. If all is then as it was before, there is no step, and what was undone can still be redone.
 *
 * `change` writes content or look of the current layer, or of `other`, or anything that a history part
 * keeps; it doesn't add or remove layers. It hears whether it is the first of its series. A change of
 * something else than `what` begins another one.
 */
export function editInSeries(change: (isFirst: boolean) => void, other?: Layer, what?: unknown) {
  if (what !== changing) endSeries()
  changing = what
  const isFirst = !isInSeries()
  if (isFirst) record(stepNow(other), true)
  clearTimeout(timer)
  if (!isHeld()) timer = setTimeout(endSeries, PAUSE)
  change(isFirst)
  // The autosave counts each of them: it may write in the middle of a series.
  if (isFirst) announce('history')
  announce('edit')
}

/** Ends the running series, if there is one. */
export function endSeries() {
  clearTimeout(timer)
  if (isInSeries()) settleEdit()
}

export function startEditSeries() {
  const press = ({ target }: Event) => {
    isPulled = isSlider(target)
    if (!isPulled) return
    // Browsers give it the focus only after its first change, which would end the series there.
    const slider = target as HTMLElement
    slider.focus({ preventScroll: true })
    endSeries()
  }
  const release = () => {
    isPulled = false
    if (!isHeld()) endSeries()
  }
  window.addEventListener('pointerdown', press, true)
  window.addEventListener('pointerup', release, true)
  window.addEventListener('pointercancel', release, true)
  window.addEventListener('focusin', endSeries)
  window.addEventListener('focusout', endSeries)
  // Sliders tell a change at every key.
  window.addEventListener('change', ({ target }) => !isSlider(target) && endSeries())
}

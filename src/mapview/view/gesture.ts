import type { View } from '../../core/state/records'
import { S } from '../../core/state/state'

/** The view of the last exact frame: where the picture that now moves was drawn. */
let drawn: View | undefined
let transform = ''

/** Moves all layers of the map together. */
function moveLayers(text: string) {
  if (text === transform) return
  transform = text
  for (const { style } of document.querySelectorAll<HTMLElement>('#pageWrap > .map-layer')) {
    style.transform = text
  }
}

/** How the picture of one view is carried to another: scaled about its centre, then shifted. */
function carry(from: View, to: View): string {
  const dx = ((from.x - to.x) * to.k).toFixed(2)
  const dy = ((from.y - to.y) * to.k).toFixed(2)
  return `translate(${dx}px,${dy}px) scale(${(to.k / from.k).toFixed(5)})`
}

/** Moves the picture of the last exact frame to the present view. False when there is none. */
export function gestureApply(): boolean {
  const { view } = S
  if (!drawn || !(drawn.k > 0) || !(view.k > 0) || !Number.isFinite(view.x + view.y)) return false
  moveLayers(carry(drawn, view))
  return true
}

/** Takes the shared transform off, before an exact frame. */
export function gestureClear() {
  moveLayers('')
}

/** Notes the view that has just been drawn: the next gesture starts from here. */
export function gestureOrigin() {
  drawn = { ...S.view }
}

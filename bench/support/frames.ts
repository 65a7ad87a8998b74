import { S } from '../../src/core/state/state'
import { draw2d } from '../../src/mapview/view/frame'

/** So many display frames make one measurement. */
export const FRAMES = 30

/** Sixty frames a second, with three to start on, to end on and for the exact frame at the release. */
export const DRAG_GOAL = Math.round(((FRAMES + 3) * 1000) / 60)

export const nextFrame = () => new Promise(requestAnimationFrame)

export async function eachFrame(step: (n: number) => void) {
  for (let n = 0; n < FRAMES; n++) {
    step(n)
    await nextFrame()
  }
  await nextFrame()
}

function moveBy(dx: number, dy: number) {
  S.view.x -= dx / S.view.k
  S.view.y -= dy / S.view.k
  draw2d()
}

export async function drag() {
  S.fastPan = true
  await eachFrame((n) => moveBy(n % 20 < 10 ? 7 : -7, n % 10 < 5 ? 4 : -4))
  S.fastPan = false
  draw2d()
}

export const redrawExactly = () => eachFrame((n) => moveBy(n % 2 ? 3 : -3, n % 2 ? 2 : -2))

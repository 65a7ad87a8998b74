/*
 * Turns a press on a thing of the sheet into a gesture that stores its offset in the map's
 * settings. Drawing waits for the next frame, and the sheet goes before the bar, which is placed
 * by the new rectangles.
 */
import type { Gesture, MapPoint } from '../../mapview/hand/pointer'
import { record, stepNow } from '../../mapview/undo/history'
import { onNextFrame } from '../../mapview/view/frame'
import { stageSize } from '../../mapview/view/view'
import { syncFxBar } from './bar'
import { drawSheet, findPlaced } from './draw'
import { keepOn, smallness } from './pieces'
import { type FxKey, mapFx } from './settings'
import { toSheet } from './window'

const drawSoon = onNextFrame(() => {
  drawSheet()
  syncFxBar()
})

/** Moves a thing on the sheet with the pointer, as far as the page goes. */
export function moveOnSheet(key: FxKey, press: MapPoint): Gesture | boolean {
  const placed = findPlaced(key)
  if (!placed) return true
  const { piece, rect } = placed
  const [home] = piece.places
  const from = toSheet(press.sx, press.sy)
  const moveTo = (dx: number, dy: number) => {
    Object.assign(mapFx()[key], { dx, dy })
    drawSoon()
  }
  const { x: w, y: h } = toSheet(...stageSize())
  const [before, step] = [mapFx()[key], stepNow()]
  return {
    move({ sx, sy }) {
      const at = toSheet(sx, sy)
      // Counts from the press, not from the last move. With rect.x 100, a pointer going from 40 to
      // 55 gives 115; if home.x is 90 and smallness 0.5, dx becomes 50.
      const moved = { ...rect, x: rect.x + at.x - from.x, y: rect.y + at.y - from.y }
      const { x, y } = keepOn({ x: 0, y: 0, w, h }, moved)
      moveTo((x - home.x) / smallness(), (y - home.y) / smallness())
    },
    end: () => record(step),
    drop: () => moveTo(before.dx, before.dy),
  }
}

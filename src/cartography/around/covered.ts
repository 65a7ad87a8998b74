import { isWholePage, part } from '../../core/state/easel'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { mapInnerBox } from '../../mapview/hand/fits'
import { screenToDem, stageSize } from '../../mapview/view/view'
import type { Rect } from './pieces'

/** Where things stood on each sheet when it was last drawn. */
const places = new WeakMap<Element, Rect[]>()

export function notePlaces(sheet: Element, placed: { rect: Rect }[]) {
  places.set(
    sheet,
    placed.map(({ rect }) => rect),
  )
}

/** Room between a thing and the numbers of the lines. */
const GAP = 4

/** What the paper around the map and the things on it hide, in the view's units. */
export function coveredBySheet(): Box[] {
  if (!isWholePage() || !S.mapMode || S.mapHidden) return []
  const [W, H] = stageSize()
  const unit = growth()
  const { x0, y0, x1, y1 } = mapInnerBox(W, H)
  const things = places.get(part('aroundMap')) ?? []
  return [
    { x0: 0, y0: 0, x1: W, y1: y0 },
    { x0: 0, y0: y1, x1: W, y1: H },
    { x0: 0, y0, x1: x0, y1 },
    { x0: x1, y0, x1: W, y1 },
    ...things.map(({ x, y, w, h }) => ({
      x0: (x - GAP) * unit,
      y0: (y - GAP) * unit,
      x1: (x + w + GAP) * unit,
      y1: (y + h + GAP) * unit,
    })),
  ].map((box) => {
    const [left, top] = screenToDem(box.x0, box.y0)
    const [right, bottom] = screenToDem(box.x1, box.y1)
    return { x0: left, y0: top, x1: right, y1: bottom }
  })
}

import type { Box, Route } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { landsSeen, wholeStage } from '../../mapview/contours/land-seen'
import { placesOnStage, viewAffine } from '../../mapview/view/view'

type Place = [x: number, y: number]

/** Whether the box around places on the stage reaches into an area of it. */
export function isAnyIn(places: Place[], { x0, y0, x1, y1 }: Box): boolean {
  const [xs, ys] = [places.map(([x]) => x), places.map(([, y]) => y)]
  return (
    Math.max(...xs) >= x0 && Math.min(...xs) <= x1 && Math.max(...ys) >= y0 && Math.min(...ys) <= y1
  )
}

/** Where places in cells of a layer stand on the stage; none where the map doesn't have them. */
export function toStage(layer: Layer, places: Place[]): Place[] {
  const to = viewAffine(layer)
  return to ? placesOnStage(places, to) : []
}

/** Whether a line of a layer reaches into an area of the stage. */
export function isLineIn(layer: Layer, line: Route['pts'], area: Box): boolean {
  const places = toStage(layer, line)
  return places.some((place, n) => isAnyIn([places[n - 1] ?? place, place], area))
}

/** The stage, and the whole of each land that is seen on it. */
export const areasInSight = (): Box[] => [
  wholeStage(),
  ...landsSeen().flatMap((land) => {
    const [from, to] = toStage(land, [[0, 0], [land.work.cols, land.work.rows]]) // biome-ignore format: pairs
    return from ? { x0: from[0], y0: from[1], x1: to[0], y1: to[1] } : []
  }),
]

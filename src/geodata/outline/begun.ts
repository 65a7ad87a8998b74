import type { ViewPlace } from '../../core/state/records'
import { type Begun, S } from '../../core/state/state'
import { drawingCarriage, snapView } from '../../mapview/view/ground'
import { carryPlaces } from '../../terrain/grid/regrid'

/** What a new drawing notes of the page and the ground that it begins on. */
export const beginHere = () => ({
  pts: [],
  undone: [],
  page: S.layers,
  ground: snapView(S.view),
})

/**
 * What is being drawn on the page shown, in the cells that the view is in now: terrain may have come
 * since the last corner, or another grid.
 */
function onThisPage<T extends Begun<unknown>>(drawing: T | undefined): T | undefined {
  if (!drawing || drawing.page !== S.layers) return undefined
  const now: ViewPlace = snapView(S.view)
  carryPlaces([drawing.pts, drawing.undone], drawingCarriage(drawing.ground, now))
  drawing.ground = now
  return drawing
}

export const routeBegun = () => onThisPage(S.routePend)
export const regionBegun = () => onThisPage(S.symArea)

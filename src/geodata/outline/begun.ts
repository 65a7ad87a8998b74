import { slackNow } from '../../core/input/fingers'
import { $ } from '../../core/markup/element'
import type { Cell, ViewPlace } from '../../core/state/records'
import { type Begun, S } from '../../core/state/state'
import { drawingCarriage, snapView } from '../../mapview/view/ground'
import { demToScreen } from '../../mapview/view/view'
import { carryPlaces } from '../../terrain/grid/regrid'
import { viewNow } from '../../terrain3d/scene'
import { d3WorldMapper } from '../../terrain3d/sight'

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

/** A place of the view in pixels of the view that is shown. */
function onScreen({ x, y }: Cell): [sx: number, sy: number] {
  if (!S.view3d) return demToScreen(x, y)
  const { clientWidth, clientHeight } = $('cv3d')
  const view = viewNow(clientWidth, clientHeight)
  return view ? d3WorldMapper(view)(x, y) : [x, y]
}

/** Pixels within which two presses of a mouse are one place: a double press sets one corner, not two. */
const NEAR = 4

export function isSamePlace(a: Cell | undefined, b: Cell): boolean {
  if (!a) return false
  const [ax, ay] = onScreen(a)
  const [bx, by] = onScreen(b)
  return Math.hypot(ax - bx, ay - by) < slackNow(NEAR)
}

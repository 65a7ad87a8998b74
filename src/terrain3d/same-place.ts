import { slackNow } from '../core/input/fingers'
import { $ } from '../core/markup/element'
import type { Cell } from '../core/state/records'
import { S } from '../core/state/state'
import { demToScreen } from '../mapview/view/view'
import { viewNow } from './scene'
import { d3WorldMapper } from './sight'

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

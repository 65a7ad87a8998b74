import { arrange, clearEl, mk, setAttr } from '../../core/markup/element'
import type { Cell, View } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { demToScreen } from '../../mapview/view/view'

/** Something that stands on the map, drawn about its place with the sizes of a plain page. */
export interface Thing {
  /** What it stands for: by this its drawing is found again. */
  record: object
  /** Its place: in cells of its layer as it is made, in the view's coordinates to be shown. */
  at: [x: number, y: number]
  /** Differs whenever it would look different. */
  look: string
  draw(group: SVGGElement): unknown
}

interface Drawing {
  group: SVGGElement
  look?: string
}

/** What stands on one map. */
interface Stand {
  /** By what they stand for. */
  drawings: WeakMap<object, Drawing>
  /** The view at the last zoom. All stand about its middle: a pan moves them together. */
  from: View
}

const stands = new WeakMap<Element, Stand>()

/** Pixels that all may be moved together before the numbers get inexact. */
const FAR = 1e5

function standOn(host: Element): Stand {
  const { view } = S
  const stand = stands.get(host) ?? { drawings: new WeakMap(), from: { ...view } }
  stands.set(host, stand)
  const { x, y, k } = stand.from
  if (k !== view.k || Math.hypot(x - view.x, y - view.y) * k > FAR) stand.from = { ...view }
  return stand
}

function drawingOf({ drawings, from }: Stand, { record, at, look, draw }: Thing): SVGGElement {
  const drawing = drawings.get(record) ?? { group: mk('g') }
  drawings.set(record, drawing)
  const { group } = drawing
  if (drawing.look !== look) {
    clearEl(group)
    draw(group)
    drawing.look = look
  }
  const x = ((at[0] - from.x) * from.k).toFixed(1)
  const y = ((at[1] - from.y) * from.k).toFixed(1)
  setAttr(group, 'transform', `translate(${x} ${y}) scale(${growth()})`)
  return group
}

/** Shows these things and no others, lowest first. What looks as before is only moved. */
export function showThings(host: SVGGElement, things: Thing[]) {
  const stand = standOn(host)
  arrange(
    host,
    things.map((thing) => drawingOf(stand, thing)),
  )
  const [x, y] = demToScreen(stand.from.x, stand.from.y)
  setAttr(host, 'transform', `translate(${x.toFixed(1)} ${y.toFixed(1)})`)
}

/** A stage pixel as seen from a place of the map, in the sizes of a plain page. */
export function seenFrom({ x = 0, y = 0 }: Partial<Cell>, sx: number, sy: number) {
  const [px, py] = demToScreen(x, y)
  return [(sx - px) / growth(), (sy - py) / growth()]
}

/** A white edge that sets a ground cover off from the map. */
export const EDGE = { stroke: 'rgba(255,255,255,.85)', 'stroke-width': 3.2 }

/** A dashed line around what is selected. Pictures leave it out. */
export const SELECTED = {
  fill: 'none',
  stroke: '#1a6fd4',
  'stroke-width': 1.4,
  'stroke-dasharray': '4 3',
  'data-ui': 1,
}

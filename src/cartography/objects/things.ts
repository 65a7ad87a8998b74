import { arrange, clearEl, mk, setAttr } from '../../core/element'
import { growth } from '../../mapview/contour-labels'

/** Something that stands on the map, drawn about its place with the sizes of a plain page. */
export interface Thing {
  /** What it stands for: by this its drawing is found again. */
  record: object
  /** Its place in stage pixels. */
  at: [x: number, y: number]
  /** Differs whenever it would look different. */
  look: string
  draw(group: SVGGElement): void
}

interface Drawing {
  group: SVGGElement
  look?: string
}

/** The drawings on each map, by what they stand for. */
const drawings = new WeakMap<Element, WeakMap<object, Drawing>>()

function drawingOf(own: WeakMap<object, Drawing>, { record, at, look, draw }: Thing): SVGGElement {
  const drawing = own.get(record) ?? { group: mk('g') }
  own.set(record, drawing)
  const { group } = drawing
  if (drawing.look !== look) {
    clearEl(group)
    draw(group)
    drawing.look = look
  }
  const [x, y] = at.map((place) => place.toFixed(1))
  setAttr(group, 'transform', `translate(${x} ${y}) scale(${growth()})`)
  return group
}

/** Shows these things and no others, lowest first. What looks as before is only moved. */
export function showThings(host: SVGGElement, things: Thing[]) {
  const own = drawings.get(host) ?? new WeakMap<object, Drawing>()
  drawings.set(host, own)
  arrange(
    host,
    things.map((thing) => drawingOf(own, thing)),
  )
}

/** A stage pixel as seen from a thing, in the sizes of a plain page. */
export function seenFrom([x, y]: [number, number], sx: number, sy: number): [x: number, y: number] {
  return [(sx - x) / growth(), (sy - y) / growth()]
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

import { arrange, mk, setAttr } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import type { View } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import type { FramePainter } from '../../mapview/view/frame'
import { demToScreen, lineToView, viewGround } from '../../mapview/view/view'
import { type Area, geomRings } from '../../terrain/online/online-areas'
import { borderSets } from './sets'

/** The lines of a set as they were last laid out for one map. */
interface Drawing {
  path: SVGPathElement
  /** What the view was in then. */
  ground: string
  /** Places are whole units from the centre of this view, `FINE` of which made a pixel then. */
  from: View
}

const drawings = new WeakMap<Element, WeakMap<Area[], Drawing>>()

/** Whole numbers are short to write and quick to read. */
const FINE = 10

/** How much nearer or farther the map may be looked at before its lines are laid out anew. */
const NEARER = 2
const FARTHER = 8

/** Pixels from their centre up to which places are exact on the screen. */
const REACH = 500_000

/** Whether the lines are still as exact as the screen, and no finer than it needs. */
function isExact({ ground, from }: Drawing, { x, y, k }: View): boolean {
  const zoom = (FINE * k) / from.k
  const way = Math.hypot(x - from.x, y - from.y) * k
  return ground === viewGround() && zoom <= NEARER && zoom >= 1 / FARTHER && way < REACH
}

/** Units within which nobody can tell two corners apart. */
const NEAR = 0.4 * FINE

/** All rings as one path, without corners too near to the last one. */
function linesOf(areas: Area[], { x, y, k }: View): string {
  const text: string[] = []
  for (const ring of areas.flatMap(({ geom }) => geomRings(geom))) {
    let last: [number, number] | undefined
    for (const place of lineToView(ring)) {
      const px = Math.round((place[0] - x) * k)
      const py = Math.round((place[1] - y) * k)
      if (last && Math.abs(px - last[0]) < NEAR && Math.abs(py - last[1]) < NEAR) continue
      text.push(`${last ? 'L' : 'M'}${px} ${py}`)
      last = [px, py]
    }
    if (last) text.push('Z')
  }
  return text.join('')
}

function drawingOf(group: Element, areas: Area[]): Drawing {
  const own = drawings.get(group) ?? new WeakMap<Area[], Drawing>()
  drawings.set(group, own)
  const known = own.get(areas)
  if (known && isExact(known, S.view)) return known
  const path = known?.path ?? mk('path', { 'vector-effect': 'non-scaling-stroke' })
  const drawing = { path, ground: viewGround(), from: { ...S.view, k: FINE * S.view.k } }
  setAttr(path, 'd', linesOf(areas, drawing.from))
  own.set(areas, drawing)
  return drawing
}

const DASHES: Record<string, string> = { 1: '7 5', 2: '2 4' }

/** How borders look, as their window says. */
export const borderLook = { stroke: '', width: 1, dash: '0', fill: '', cover: 0 }

const look = () => ({
  fill: borderLook.fill,
  'fill-opacity': borderLook.cover,
  'fill-rule': 'evenodd',
  stroke: borderLook.stroke,
  'stroke-opacity': 0.95,
  'stroke-width': borderLook.width * growth(),
  'stroke-linejoin': 'round',
  'stroke-dasharray': DASHES[borderLook.dash] ?? null,
})

/** Borders, below everything that is drawn on the map. A pan lays out no line anew. */
export const borders: FramePainter = {
  name: 'borders',
  ofMap: true,
  paint() {
    const group = part<SVGGElement>('boundG')
    const sets = borderSets.filter(({ isShown }) => isShown)
    const shown = sets.map(({ areas }) => drawingOf(group, areas))
    for (const { path, from } of shown) {
      const transform = `translate(${demToScreen(from.x, from.y)}) scale(${S.view.k / from.k})`
      for (const [name, value] of Object.entries({ ...look(), transform })) {
        setAttr(path, name, value)
      }
    }
    arrange(
      group,
      shown.map(({ path }) => path),
    )
  },
}

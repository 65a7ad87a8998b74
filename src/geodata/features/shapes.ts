import { turnLineTo } from '../../core/basics/geodesy'
import type { Features } from '../../core/state/features'
import type { Box } from '../../core/state/records'
import { countedToView, featureBox, middleMeridian, viewGround } from '../../mapview/view/view'

/** Features in the view's units, from their north-west corner. */
export interface Shapes {
  /** That corner. */
  corner: [x: number, y: number]
  /** x and y of every place, one feature after another. */
  points: Float32Array
  /** The first place of each feature, and one past the last of all. */
  starts: Uint32Array
}

/** What was made lately, for the grounds that maps are on: the stage and windows may differ. */
const made = new WeakMap<Features, Map<string, Shapes>>()
const MOST_GROUNDS = 3

function project({ items }: Features, corner: Shapes['corner']): Shapes {
  const [left, top] = corner
  const starts = new Uint32Array(items.length + 1)
  items.forEach(({ coords }, n) => {
    starts[n + 1] = starts[n] + (coords.length >> 1)
  })
  const points = new Float32Array(2 * starts[items.length])
  const middle = middleMeridian()
  let at = 0
  for (const { coords } of items) {
    const turn = turnLineTo(coords, middle)
    for (let n = 0; n + 1 < coords.length; n += 2) {
      const [x, y] = countedToView(coords[n] + turn, coords[n + 1])!
      points[at++] = x - left
      points[at++] = y - top
    }
  }
  return { corner, points, starts }
}

/** The features as the map has them now; nothing where the terrain shown has no place on the globe. */
export function shapesOf(feat: Features): Shapes | undefined {
  const box = featureBox(feat)
  if (!box) return undefined
  const ground = viewGround()
  const grounds = made.get(feat) ?? new Map<string, Shapes>()
  made.set(feat, grounds)
  const shapes = grounds.get(ground) ?? project(feat, [box.x0, box.y0])
  // The one that is used stays longest.
  grounds.delete(ground)
  grounds.set(ground, shapes)
  if (grounds.size > MOST_GROUNDS) grounds.delete(grounds.keys().next().value!)
  return shapes
}

export const boxAround = (x: number, y: number, reach: number): Box => ({
  x0: x - reach,
  y0: y - reach,
  x1: x + reach,
  y1: y + reach,
})

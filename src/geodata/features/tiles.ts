import type { Box, Feature } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import type { FeatureLayer } from './feature-layer'
import type { Shapes } from './shapes'

/** Tiles along each side of what features cover. A frame only draws those in view. */
const SIDE = 12

/** The features of one kind that lie about one place. */
export interface Group extends Box {
  kind: string
  t: Feature['t']
  /** First and last place of each. */
  parts: number[]
}

/** Whether the switches of a layer show a feature. */
export const isOn = ({ kindOn, itemOn }: Layer, kind: string, index: number) =>
  kindOn?.[kind] !== false && itemOn?.[index] !== false

function boxOf({ points, starts }: Shapes, index: number): Box {
  const box = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity }
  for (let n = starts[index]; n < starts[index + 1]; n++) {
    const x = points[2 * n]
    const y = points[2 * n + 1]
    if (x < box.x0) box.x0 = x
    if (x > box.x1) box.x1 = x
    if (y < box.y0) box.y0 = y
    if (y > box.y1) box.y1 = y
  }
  return box
}

/** The shown features of a layer by kind and place, with the kinds in the order of the features. */
export function groupFeatures(layer: FeatureLayer, shapes: Shapes): Map<string, Group[]> {
  const { items } = layer.feat
  const boxes = items.map((_, n) => boxOf(shapes, n))
  const width = boxes.reduce((most, { x1 }) => Math.max(most, x1), 1e-9)
  const height = boxes.reduce((most, { y1 }) => Math.max(most, y1), 1e-9)
  const at = (middle: number, size: number) =>
    Math.min(SIDE - 1, Math.floor((middle / size) * SIDE))
  const kinds = new Map<string, Map<number, Group>>()
  items.forEach(({ kind, t }, n) => {
    const [first, last] = [shapes.starts[n], shapes.starts[n + 1] - 1]
    if (last < first + (t === 'point' ? 0 : 1) || !isOn(layer, kind, n)) return
    const box = boxes[n]
    const groups = kinds.get(kind) ?? new Map<number, Group>()
    kinds.set(kind, groups)
    const tile = at((box.y0 + box.y1) / 2, height) * SIDE + at((box.x0 + box.x1) / 2, width)
    const group = groups.get(tile) ?? { kind, t, parts: [], ...box }
    groups.set(tile, group)
    group.parts.push(first, last)
    group.x0 = Math.min(group.x0, box.x0)
    group.y0 = Math.min(group.y0, box.y0)
    group.x1 = Math.max(group.x1, box.x1)
    group.y1 = Math.max(group.y1, box.y1)
  })
  return new Map([...kinds].map(([kind, groups]) => [kind, [...groups.values()]]))
}

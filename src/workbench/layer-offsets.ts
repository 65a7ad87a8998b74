import { affineBetween, cellPitch } from '../core/affine'
import type { Alignment } from '../core/auto-align'
import { type Layer, S } from '../core/state'
import type { HistoryPart } from '../mapview/undo-map'

/** An offset in cells, east and south. */
export type Offset = NonNullable<Layer['align']>

/** What moves a layer by cells of its base, in cells of its own. */
export function ownCells(layer: Layer, base: Layer, found: Alignment): Offset {
  const { sx, sy } = affineBetween(layer, base, true)!
  return { dx: found.dx / sx, dy: found.dy / sy }
}

/** Degrees that a cell takes; 1 for layers without a place on the globe. */
const pitchOf = ({ work }: Layer) => (work?.geo ? cellPitch(work) : { x: 1, y: 1 })

/** Undo keeps the offsets in degrees: the cells may have another size by then. */
export const layerOffsets: HistoryPart = {
  take: () =>
    S.layers.map((layer) => {
      const { align } = layer
      const pitch = pitchOf(layer)
      return [layer, align && { dx: align.dx * pitch.x, dy: align.dy * pitch.y }] as const
    }),
  put(offsets) {
    for (const [layer, offset] of offsets as [Layer, Offset | undefined][]) {
      const pitch = pitchOf(layer)
      layer.align = offset && { dx: offset.dx / pitch.x, dy: offset.dy / pitch.y }
    }
  },
}

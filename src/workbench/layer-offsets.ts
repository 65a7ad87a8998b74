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

function inDegrees(layer: Layer): Offset | undefined {
  const { align } = layer
  const pitch = pitchOf(layer)
  return align && { dx: align.dx * pitch.x, dy: align.dy * pitch.y }
}

type Offsets = [Layer, Offset | undefined][]

const isSame = (one?: Offset, other?: Offset) =>
  (one?.dx ?? 0) === (other?.dx ?? 0) && (one?.dy ?? 0) === (other?.dy ?? 0)

/** Undo keeps the offsets in degrees: the cells may have another size by then. */
export const layerOffsets: HistoryPart = {
  take: (): Offsets => S.layers.map((layer) => [layer, inDegrees(layer)]),
  isEdited: (offsets) =>
    (offsets as Offsets).some(([layer, offset]) => !isSame(offset, inDegrees(layer))),
  put(offsets) {
    for (const [layer, offset] of offsets as Offsets) {
      const pitch = pitchOf(layer)
      layer.align = offset && { dx: offset.dx / pitch.x, dy: offset.dy / pitch.y }
    }
  },
}

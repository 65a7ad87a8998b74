import { findLayerById, terrainId } from '../core/state/layers'
import { type Layer, S } from '../core/state/state'
import type { HistoryPart } from '../mapview/undo/undo-map'
import { affineBetween, cellPitch } from '../terrain/grid/affine'
import type { Alignment } from '../terrain/layer/auto-align'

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

/** How a layer lay on the map: an offset belongs to the terrain that has it, a pin to that which it names. */
interface Place {
  layer: Layer
  terrain?: number
  offset?: Offset
  pinToId?: number
  pinnedTo?: Layer
  /** The terrain of that layer. */
  ground?: number
}

function placeOf(layer: Layer): Place {
  const { pinToId } = layer
  const pinnedTo = findLayerById(pinToId)
  const ground = terrainId(pinnedTo)
  return { layer, terrain: terrainId(layer), offset: inDegrees(layer), pinToId, pinnedTo, ground }
}

const hasItsTerrain = ({ layer, terrain }: Place) => terrainId(layer) === terrain

const isSame = (one?: Offset, other?: Offset) =>
  (one?.dx ?? 0) === (other?.dx ?? 0) && (one?.dy ?? 0) === (other?.dy ?? 0)

/**
 * Undo keeps the offsets, in degrees, as the cells may have another size by then, and the terrains that
 * features are pinned to. Terrain that was loaded since has neither of them.
 */
export const layerPlaces: HistoryPart = {
  take: (): Place[] => S.layers.map(placeOf),
  isEdited: (places) =>
    (places as Place[]).some(
      (place) =>
        place.layer.pinToId !== place.pinToId ||
        (hasItsTerrain(place) && !isSame(place.offset, inDegrees(place.layer))),
    ),
  put(places) {
    for (const place of places as Place[]) {
      const { layer, offset, pinToId, pinnedTo, ground } = place
      // A layer that comes back has missed that the terrain it was pinned to went.
      layer.pinToId = terrainId(pinnedTo) === ground ? pinToId : undefined
      if (!hasItsTerrain(place)) continue
      const pitch = pitchOf(layer)
      layer.align = offset && { dx: offset.dx / pitch.x, dy: offset.dy / pitch.y }
    }
  },
}

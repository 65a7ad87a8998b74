import { isLayerShown, pageLayers, terrainId } from '../../core/state/layers'
import type { Layer } from '../../core/state/state'
import { tip } from '../../core/windows/messages'

const isUnplaced = ({ dem }: Layer) => dem?.geoInfo() === null

const named = (layers: Layer[]) =>
  layers.length > 1 ? `${layers.length} 个图层` : `「${layers[0].name}」`

/**
 * Other terrains that would lie on this one cell by cell, whatever mountains they are of: neither
 * knows its place on the globe.
 */
export const straysOn = (layer: Layer): Layer[] =>
  isUnplaced(layer)
    ? pageLayers(layer.page).filter(
        (other) => isUnplaced(other) && terrainId(other) !== terrainId(layer),
      )
    : []

/** Switches off what would lie on the terrain that has come. */
export function clearGround(layer: Layer) {
  const strays = straysOn(layer).filter(isLayerShown)
  for (const stray of strays) stray.visible = false
  if (strays.length) tip(`${named(strays)}已隐藏：会和新地形叠在一起`, 6000)
}

import type { DEM } from '../../core/state/dem'
import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import { terrainId } from '../../core/state/layers'
import type { Ground } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { isPlaceKnown } from '../../terrain/grid/known-ground'
import { carryContent } from '../../terrain/grid/regrid'
import { buildBase } from '../../terrain/ground/base-raster'
import { updateViewshed } from '../../terrain/layer/pipeline'
import { carryDrawings, drawingCarriage, groundOf } from '../view/ground'

const EDITED = fieldsWith('edited')

/** The undoable content of one layer at one moment. */
export interface LayerSnapshot {
  layer: Layer
  /** What the user put on the layer. Text, so that two moments compare and share nothing. */
  text: string
  /** The terrain itself, which may be cut. */
  dem?: DEM
  ground: Ground
}

export function snapEditable(layer: Layer): LayerSnapshot {
  // The edit that follows is made in the cells of the view, also where no frame was drawn in them.
  carryDrawings()
  const text = JSON.stringify(pickFields(layer, EDITED))
  return { layer, text, dem: layer.dem, ground: groundOf(layer) }
}

/** Whether the layer has other terrain than then, on which nobody can tell where its content would lie. */
function isGroundLost({ layer, dem, ground }: LayerSnapshot): boolean {
  const isSame = !dem || dem.origin.grid === terrainId(layer)
  return !isSame && !isPlaceKnown(ground.cells, groundOf(layer).cells)
}

/** Puts the content back where it was on the ground. */
export function restoreEditable(snapshot: LayerSnapshot) {
  if (isGroundLost(snapshot)) return
  const { layer, text, ground } = snapshot
  const kept: Partial<Layer> = JSON.parse(text)
  // Without terrain the next frame carries them to what is shown.
  if (layer.dem) carryContent(kept, drawingCarriage(ground, groundOf(layer)))
  else layer.ground = ground
  const before = { ...layer }
  // Fields that the layer didn't have then are taken away again.
  Object.assign(layer, pickFields(kept, EDITED))
  const isOther = (...fields: (keyof Layer)[]) =>
    JSON.stringify(pickFields(before, fields)) !== JSON.stringify(pickFields(layer, fields))
  layer.profileResult = undefined
  if (isOther('losLine')) layer.los = undefined
  if (!isOther('observer', 'viewshedOn')) return
  updateViewshed(layer)
  buildBase(layer)
}

/** Whether the layer shows another part of the terrain that it had then. Loading other terrain is no edit. */
const isCut = ({ layer, dem }: LayerSnapshot) =>
  layer.dem !== dem && terrainId(layer) === dem?.origin.grid

/** Puts back the part of its terrain that the layer had then. True when it has to be computed. */
export function restoreTerrain(before: LayerSnapshot): boolean {
  if (!isCut(before)) return false
  before.layer.dem = before.dem
  return true
}

/** Whether the content of the layer was edited since. */
export const isOther = (before: LayerSnapshot) =>
  isCut(before) || snapEditable(before.layer).text !== before.text

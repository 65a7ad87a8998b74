import { buildBase } from '../core/base-raster'
import { fieldsWith, pickFields } from '../core/layer-fields'
import { updateViewshed } from '../core/pipeline'
import type { ViewPlace } from '../core/records'
import { carryContent } from '../core/regrid'
import type { Layer } from '../core/state'
import { carryDrawings, drawingCarriage, groundOf } from './ground'

const EDITED = fieldsWith('edited')
const RESULTS = fieldsWith('result')

/** The undoable content of one layer at one moment. */
export interface LayerSnapshot {
  layer: Layer
  /** What the user put on the layer. Text, so that two moments compare and share nothing. */
  text: string
  /** They are replaced whole, never changed in place, so the records themselves are kept. */
  results: Partial<Layer>
  ground: ViewPlace
}

export function snapEditable(layer: Layer): LayerSnapshot {
  // The edit that follows is made in the cells of the view, also where no frame was drawn in them.
  carryDrawings()
  const text = JSON.stringify(pickFields(layer, EDITED))
  return { layer, text, results: pickFields(layer, RESULTS), ground: groundOf(layer) }
}

/** Puts the content back where it was on the ground. */
export function restoreEditable({ layer, text, results, ground }: LayerSnapshot) {
  const kept: Partial<Layer> = { ...JSON.parse(text), ...results }
  carryContent(kept, drawingCarriage(ground, groundOf(layer)))
  const sight = sightOf(layer)
  // Fields that the layer didn't have then are taken away again.
  Object.assign(layer, pickFields(kept, EDITED), pickFields(kept, RESULTS))
  layer.profileResult = undefined
  if (sightOf(layer) === sight) return
  updateViewshed(layer)
  buildBase(layer)
}

/** What the viewshed and its tint are made from. */
function sightOf({ observer, viewshedOn }: Layer): string {
  return JSON.stringify([observer, viewshedOn])
}

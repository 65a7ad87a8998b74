import { buildBase } from '../core/base-raster'
import { updateViewshed } from '../core/pipeline'
import type { LineOfSight, ViewPlace } from '../core/records'
import { type CellContent, carryContent } from '../core/regrid'
import type { Layer } from '../core/state'
import { carryDrawings, drawingCarriage, groundOf } from './ground'

/** The undoable content of one layer at one moment. */
export interface LayerSnapshot {
  layer: Layer
  /** What the user put on the layer. Text, so that two moments compare and share nothing. */
  text: string
  /** Results are replaced whole, never changed in place, so the record itself is kept. */
  los?: LineOfSight
  ground: ViewPlace
}

/** The layer fields that are kept. */
const FIELDS = [
  'annotations',
  'symbols',
  'elevMarks',
  'routes',
  'fLabels',
  'labHidden',
  'losLine',
  'profile',
  'observer',
  'viewshedOn',
  'symOff',
  'kindOn',
]

export function snapEditable(layer: Layer): LayerSnapshot {
  // The edit that follows is made in the cells of the view, also where no frame was drawn in them.
  carryDrawings()
  const content = layer as unknown as Record<string, unknown>
  const kept = Object.fromEntries(FIELDS.map((name) => [name, content[name]]))
  return { layer, text: JSON.stringify(kept), los: layer.los, ground: groundOf(layer) }
}

/** Puts the content back where it was on the ground. */
export function restoreEditable({ layer, text, los, ground }: LayerSnapshot) {
  const kept: CellContent = { ...JSON.parse(text), los }
  carryContent(kept, drawingCarriage(ground, groundOf(layer)))
  const sight = sightOf(layer)
  const absent = Object.fromEntries(FIELDS.map((name) => [name, undefined]))
  Object.assign(layer, absent, kept, { profileResult: undefined })
  if (sightOf(layer) === sight) return
  updateViewshed(layer)
  buildBase(layer)
}

/** What the viewshed and its tint are made from. */
function sightOf({ observer, viewshedOn }: Layer): string {
  return JSON.stringify([observer, viewshedOn])
}

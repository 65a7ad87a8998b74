import { IDENT_AFF } from '../core/affine'
import { buildBase } from '../core/base-raster'
import { updateViewshed } from '../core/pipeline'
import type { Affine, LineOfSight, View } from '../core/records'
import {
  type CellContent,
  carryContent,
  carryView,
  type GridPlace,
  gridPlace,
  isIdentity,
  placeAffine,
} from '../core/regrid'
import type { Layer } from '../core/state'
import { affineToMap, viewLayer } from './view'

/** The undoable content of one layer at one moment. */
export interface LayerSnapshot {
  layer: Layer
  /** What the user put on the layer. Text, so that two moments compare and share nothing. */
  text: string
  /** Results are replaced whole, never changed in place, so the record itself is kept. */
  los?: LineOfSight
  cells?: GridPlace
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

/** The cells that a layer's content is in; absent where it is in Mercator metres. */
function cellsOf(layer?: Layer): GridPlace | undefined {
  const work = layer?.work ?? viewLayer()?.work
  return work && gridPlace(work)
}

/** From the cells, or metres, of then to those of now: the terrain may have changed in between. */
function carriage(then: GridPlace | undefined, now: GridPlace | undefined): Affine {
  if (then && now) return placeAffine(then, now)
  const toMap = affineToMap(then ?? now)
  if (!toMap) return IDENT_AFF
  if (then) return toMap
  const { ox, oy, sx, sy } = toMap
  return { ox: -ox / sx, oy: -oy / sy, sx: 1 / sx, sy: 1 / sy }
}

export function snapEditable(layer: Layer): LayerSnapshot {
  const content = layer as unknown as Record<string, unknown>
  const kept = Object.fromEntries(FIELDS.map((name) => [name, content[name]]))
  return { layer, text: JSON.stringify(kept), los: layer.los, cells: cellsOf(layer) }
}

/** Puts the content back where it was on the ground. */
export function restoreEditable({ layer, text, los, cells }: LayerSnapshot) {
  const affine = carriage(cells, cellsOf(layer))
  const kept: CellContent = JSON.parse(text)
  kept.los = isIdentity(affine) ? los : structuredClone(los)
  carryContent(kept, affine)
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

/** A view of the map and the cells that it is in. */
export interface ViewSnapshot {
  view: View
  cells?: GridPlace
}

export function snapView(view: View): ViewSnapshot {
  return { view: { ...view }, cells: cellsOf() }
}

/** The same ground in the cells that the map is in now. */
export function viewOf({ view, cells }: ViewSnapshot): View {
  return carryView(view, carriage(cells, cellsOf()))
}

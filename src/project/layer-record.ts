/*
 * Turns layers of the running program into plain records and back. On the way out, `snapLayer`
 * copies the small parts and leaves terrain and features to the `GridPool` it is given, so grids
 * stand in a record as names and a set of features is written out just where the pool first meets
 * it. On the way back, `layerFromSnap` fills a fresh layer from a record and needs the grids
 * already read, under those same names. Two weak maps outlive the calls: one spares writing
 * unchanged features again, the other lets layers share them.
 */
import type { DEM } from '../core/dem'
import { type Features, namesFromCells, namesToCells } from '../core/features'
import type { Feature, GridPlace, Route } from '../core/records'
import { type Layer, makeLayer } from '../core/state'
import { demFromSnap, type GridPool } from './grid-pool'
import { HEAVY_TEXT, Json } from './parts'
import { plainCopy } from './plain-copy'
import type { FeaturesRecord, LayerRecord } from './records'

const ROUTE_COLOR = '#d94f2b'

/**
 * Points are copied pair by pair, so moving a point later leaves the record as it was. `off` is
 * written only when set.
 */
function routeRecord({ name = '', color = ROUTE_COLOR, pts, off }: Route): Route {
  return { name, color, pts: pts.map(([x, y]) => [x, y]), ...(off && { off }) }
}

function featureRecord({ kind, t, name = '', sub, coords }: Feature): Feature {
  return { kind, t, name, sub, coords }
}

/** The features of layers as they were last saved: thousands of roads seldom change. */
const saved = new WeakMap<Features, { items: Feature[]; json: Json }>()

/**
 * Coordinates are compared by identity, which is quick, but a change inside the same array goes
 * unnoticed: whoever edits a shape must give it a new array.
 */
const isSame = (a: Feature, b: Feature | undefined) =>
  a.coords === b?.coords && a.name === b.name && a.kind === b.kind && a.t === b.t && a.sub === b.sub

function itemsAsJson(feat: Features): Json {
  const { items } = feat
  const last = saved.get(feat)
  // `every` below looks only at the present items: with 3 left of 4, all could match and the
  // removed one would stay in the text.
  const isLast = last?.items.length === items.length
  if (isLast && items.every((item, n) => isSame(item, last.items[n]))) return last.json
  const json = new Json(JSON.stringify(items.map(featureRecord)))
  // Copies are kept, since a feature renamed in place would otherwise be compared with itself and
  // seem unchanged.
  saved.set(feat, { items: items.map((item) => ({ ...item })), json })
  return json
}

/** A long list lies beside the record. */
function itemsRecord(feat: Features, pool: GridPool): Feature[] {
  const json = itemsAsJson(feat)
  if (json.text.length < HEAVY_TEXT) return feat.items.map(featureRecord)
  return pool.parts.take(json) as unknown as Feature[]
}

function featuresOf(layer: Layer, pool: GridPool): Partial<LayerRecord> {
  const { feat, srcCRS = 'wgs84', fLabels = [], featClip } = layer
  if (!feat) return {}
  const { key, isNew } = pool.featuresKey(feat)
  // An empty list is truthy, so new features without items are still written as a list and not as
  // `sameAs`.
  const items = isNew && itemsRecord(feat, pool)
  return {
    feat: items ? { crs: srcCRS, items, key } : { crs: srcCRS, sameAs: key },
    fLabels: plainCopy(namesToCells(feat, fLabels)),
    featClip,
  }
}

/** The number of a grid only means something while the program runs. */
export function placeRecord(place: GridPlace): GridPlace {
  return plainCopy({ ...place, grid: undefined })
}

/** Where the drawings of a layer without terrain lie. */
function groundOf({ dem, isFeat, ground }: Layer): Layer['ground'] {
  if (dem || isFeat || !ground) return undefined
  return { ...ground, cells: ground.cells && placeRecord(ground.cells) }
}

/** A layer as projects keep it. Its terrain joins the pool. */
export function snapLayer(layer: Layer, pool: GridPool): LayerRecord {
  const { id, name, page = 0, visible, opacity, locked, expanded } = layer
  const { sub, ui = null, kindOn = null, itemOn = null } = layer
  const { annotations, symbols, elevMarks } = layer
  const { dem, align, pinToId, labHidden, symOff } = layer
  return {
    ...{ id, name, page, visible, opacity, locked, expanded },
    ...plainCopy({ sub, ui, kindOn, itemOn, annotations, symbols, elevMarks }),
    routes: (layer.routes ?? []).map(routeRecord),
    ...featuresOf(layer, pool),
    ...(dem && !layer.isFeat && { demKey: pool.nameOf(dem) }),
    ...plainCopy({ align, pinToId, labHidden, symOff, ground: groundOf(layer) }),
  }
}

/** Pages that show the same features share them from the start. */
const made = new WeakMap<FeaturesRecord, Features>()

function putFeatures(layer: Layer, { feat, fLabels = [], featClip }: LayerRecord) {
  if (!feat) return
  // Sharing goes by the record object itself: layers get the same features only if their records
  // hold the same `feat`. `sameAs` is not followed here.
  const features = made.get(feat) ?? { items: feat.items ?? [] }
  made.set(feat, features)
  layer.isFeat = true
  layer.srcCRS = feat.crs ?? 'wgs84'
  layer.feat = features
  layer.fLabels = namesFromCells(features, plainCopy(fLabels))
  layer.featClip = featClip
}

function putTerrain(layer: Layer, dem: DEM | undefined) {
  if (!dem) return
  layer.dem = layer._original = dem
  layer.needAutoInterval = layer.needAutoExag = false
}

/** A layer of its own from a project, with terrain that isn't computed yet. */
export function layerFromSnap(saved: LayerRecord, grids: Map<string, DEM>): Layer {
  const layer = makeLayer(undefined, saved.name)
  const { page = 0, visible, opacity = 1, locked, expanded, sub, ui } = saved
  const { annotations = [], symbols = [], elevMarks = [], routes = [] } = saved
  const { kindOn, itemOn, align, pinToId, labHidden, symOff, ground } = saved
  // Only an explicit `false` hides a layer; a record without the field gives a visible one.
  Object.assign(layer, { page, visible: visible !== false, opacity })
  Object.assign(layer, { locked: !!locked, expanded: !!expanded, sub: { ...layer.sub, ...sub } })
  Object.assign(layer, plainCopy({ annotations, symbols, elevMarks, routes }))
  Object.assign(layer, plainCopy({ kindOn, itemOn, align, pinToId, labHidden, symOff, ground }))
  if (ui) layer.ui = { ...ui }
  putFeatures(layer, saved)
  const grid = grids.get(saved.demKey ?? '')
  // Features rule out terrain. Otherwise a grid inside the record goes before one from `grids`,
  // and an unknown name leaves the layer without terrain, while incomplete samples in the record
  // make the call fail.
  if (!saved.feat) putTerrain(layer, saved.dem ? demFromSnap(saved.dem, saved.name) : grid)
  return layer
}

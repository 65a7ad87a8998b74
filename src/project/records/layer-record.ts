import { readSettings } from '../../core/input/read-settings'
import type { DEM } from '../../core/state/dem'
import { type Features, namesFromCells, namesToCells } from '../../core/state/features'
import { pickFields, SAVED_FIELDS } from '../../core/state/layer-fields'
import type { Feature, GridPlace } from '../../core/state/records'
import { type LayerSettings, OF_LAYER, settingTexts } from '../../core/state/settings'
import { type Layer, makeLayer } from '../../core/state/state'
import { demFromSnap, type GridPool } from './grid-pool'
import { HEAVY_TEXT, Json } from './parts'
import { plainCopy } from './plain-copy'
import type { FeaturesRecord, LayerRecord } from './records'

const AS_THEY_ARE = Object.keys(SAVED_FIELDS) as (keyof typeof SAVED_FIELDS)[]

/** Projects have these also of layers that lack them. */
const ALWAYS = { kindOn: null, itemOn: null, routes: [] }

function featureRecord({ kind, t, name = '', sub, coords }: Feature): Feature {
  return { kind, t, name, sub, coords }
}

/** The features of layers as they were last saved: thousands of roads seldom change. */
const saved = new WeakMap<Features, { items: Feature[]; json: Json }>()

const isSame = (a: Feature, b: Feature | undefined) =>
  a.coords === b?.coords && a.name === b.name && a.kind === b.kind && a.t === b.t && a.sub === b.sub

function itemsAsJson(feat: Features): Json {
  const { items } = feat
  const last = saved.get(feat)
  const isLast = last?.items.length === items.length
  if (isLast && items.every((item, n) => isSame(item, last.items[n]))) return last.json
  const json = new Json(JSON.stringify(items.map(featureRecord)))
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
  const { feat, srcCRS = 'wgs84', fLabels = [] } = layer
  if (!feat) return {}
  const { key, isNew } = pool.featuresKey(feat)
  const items = isNew && itemsRecord(feat, pool)
  return {
    feat: items ? { crs: srcCRS, items, key } : { crs: srcCRS, sameAs: key },
    fLabels: plainCopy(namesToCells(feat, fLabels)),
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
  const { id, dem, isFeat } = layer
  const record = {
    id,
    ...ALWAYS,
    ...plainCopy(pickFields(layer, AS_THEY_ARE)),
    ui: isFeat ? null : settingTexts(layer.settings),
    ...featuresOf(layer, pool),
    ...(dem && !isFeat && { demKey: pool.nameOf(dem) }),
    ...plainCopy({ ground: groundOf(layer) }),
  }
  return record as LayerRecord
}

/** Pages that show the same features share them from the start. */
const made = new WeakMap<FeaturesRecord, Features>()

/** Without its features the layer is an empty one. */
function putFeatures(layer: Layer, { feat, fLabels = [] }: LayerRecord) {
  if (!feat?.items?.length) return
  const features = made.get(feat) ?? { items: feat.items }
  made.set(feat, features)
  layer.isFeat = true
  layer.srcCRS = feat.crs ?? 'wgs84'
  layer.feat = features
  layer.fLabels = namesFromCells(features, plainCopy(fLabels))
}

function putTerrain(layer: Layer, dem: DEM | undefined) {
  if (!dem) return
  layer.dem = layer._original = dem
  layer.needAutoInterval = false
}

/**
 * A layer of its own from a project, with terrain that isn't computed yet. What it doesn't say of its
 * settings, `preset` does; an exaggeration is chosen for it then.
 */
export function layerFromSnap(
  saved: LayerRecord,
  grids: Map<string, DEM>,
  preset: LayerSettings,
): Layer {
  const layer = makeLayer(undefined, saved.name)
  const { name, sub } = layer
  Object.assign(layer, plainCopy(pickFields(saved, AS_THEY_ARE)))
  Object.assign(layer, { name, sub: { ...sub, ...saved.sub }, ground: plainCopy(saved.ground) })
  layer.settings = readSettings(OF_LAYER, saved.ui ?? {}, preset)
  layer.needAutoExag = saved.ui?.d3Exag === undefined
  putFeatures(layer, saved)
  const grid = grids.get(saved.demKey ?? '')
  if (!saved.feat) putTerrain(layer, saved.dem ? demFromSnap(saved.dem, saved.name) : grid)
  return layer
}

import type { SymbolCategory } from '../../cartography/symbols/item'
import type { Read } from '../../core/basics/read-value'
import type { ControlValues } from '../../core/markup/controls'
import type { TerrainMove } from '../../core/state/dem'
import type { FieldWith } from '../../core/state/layer-fields'
import type { Extent, Feature, FeatureLabel, MapFx, View } from '../../core/state/records'
import type { Camera, Layer } from '../../core/state/state'
import type { PageObject } from '../../lesson/records/objects'
import type { Env, Lesson, Page } from '../../lesson/records/state'
import type { Lineage } from './lineage'
import type { Stand } from './parts'

/** A terrain grid. Its place on the globe is absent when it has none. */
export interface GridRecord extends Partial<Extent> {
  cols: number
  rows: number
  /** Metres. */
  cellSize: number
  name?: string
  /**
   * Rows from the north, 32-bit floats with NaN for missing samples; in files as base64 text. While
   * the samples lie beside the record, it holds what stands for them.
   */
  data: string | Float32Array | Stand
  source?: string
  /** As in `DEM`; absent in old projects. */
  inDegrees?: boolean
  isUnscaled?: boolean
  moved?: TerrainMove
}

/** The features of a layer. Further pages that show the same ones only name them. */
export interface FeaturesRecord {
  crs?: 'wgs84' | 'gcj02'
  items?: Feature[]
  key?: number
  sameAs?: number
}

/**
 * A layer without what is computed from its terrain. Fields that are absent take their defaults. What
 * lies here as it is on the layer comes from the table of its fields.
 */
export interface LayerRecord extends Partial<Pick<Layer, FieldWith<Read>>> {
  /** Its settings, as the controls of the panels hold them. Features have none. */
  ui?: ControlValues | null
  /** Names the layer within the project. */
  id?: number
  name: string
  feat?: FeaturesRecord
  /** Their places are in cells that follow from the features. */
  fLabels?: FeatureLabel[]
  /** Name of the grid in the project's pool. */
  demKey?: string
  /** Old projects hold the grid here. */
  dem?: GridRecord
  ground?: Layer['ground']
}

export interface EnvRecord extends Pick<Env, 'ground'> {
  cur?: number
  layers: LayerRecord[]
}

/** A page of the deck. The maps of pages inside it stand beside its objects. */
export interface PageRecord extends Omit<Page, 'env' | 'deco'> {
  deco: PageObject[]
  decoEnv?: { id: string; env: EnvRecord | null }[]
  env?: EnvRecord
}

export interface LessonRecord {
  cur?: number
  slides: PageRecord[]
  footer?: Lesson['footerCfg'] | null
  viewFlags?: { ruler?: boolean; guides?: boolean; grid?: boolean }
  /** Old projects hold the grids of the pages here. */
  demPool?: Record<string, GridRecord>
}

/** A whole workspace: what project files, the library and the autosave hold. */
export interface Snapshot {
  v: 1
  /** Version of the program that wrote it. */
  appVer?: string
  name: string
  /** When it was taken, in ms. */
  ts: number
  /** Absent in old projects. */
  madeFrom?: Lineage
  /** Index of the current layer. */
  cur?: number
  /** Canvas pages, each with a view and a current layer, by its id. */
  curPage?: number
  layout?: number
  views?: View[]
  mapFx?: Partial<MapFx> | null
  cam3d?: Omit<Camera, 'v'> & { v?: number }
  ui?: ControlValues
  pages?: { name?: string }[]
  pageCur?: (number | null)[]
  /** The layers of the current page, or without pages those of the map workspace. */
  layers: LayerRecord[]
  lesson?: LessonRecord | null
  demPool?: Record<string, GridRecord>
  /** The imported symbols that its maps use. */
  symbols?: SymbolCategory[]
  /** Its name in the library. */
  id?: string
  /** Picture as a data address. */
  thumb?: string | null
}

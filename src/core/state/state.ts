import type { DEM } from './dem'
import { LAYERED_KEYS, pickFields } from './layer-fields'
import type {
  Annotation,
  Box,
  Cell,
  Contours,
  Corners,
  ElevMark,
  Feature,
  FeatureLabel,
  Ground,
  LandUse,
  LineOfSight,
  MapFx,
  MapSymbol,
  Profile,
  QueryPoint,
  Route,
  Segment,
  Shapefile,
  SightLine,
  View,
  ViewPlace,
  Viewshed,
  WorkGrid,
} from './records'
import { type LayerSettings, OF_ALL_MAPS, OF_LAYER, PRESETS, type SharedSettings } from './settings'

/** The parts of a layer that belong to the DEM it shows: read them of `S` for the current layer. */
export interface LayerContent {
  dem?: DEM
  work?: WorkGrid
  contours?: Contours
  /** One pixel a cell: colours, shade and viewshed. */
  baseCanvas?: HTMLCanvasElement
  /** Drawn shapes, in this layer's cells. */
  annotations: Annotation[]
  symbols: MapSymbol[]
  elevMarks: ElevMark[]
  /** The DEM as first loaded, which "恢复全域" brings back. */
  _original?: DEM
  observer?: Cell
  viewshed?: Viewshed
  viewshedOn: boolean
  losLine?: SightLine
  losPending?: Segment
  los?: LineOfSight
  /** Somebody has closed the chart of the line. */
  losClosed?: boolean
  profile?: Segment
  profilePend?: Segment
  profileResult?: Profile
  pfClosed?: boolean
  /** Visible part of the profile, as fractions of the line. */
  pfX0: number
  pfX1: number
  pfYExag: number
  pfHover?: Cell
  queryPt?: QueryPoint
  boxSel?: Box
  /** The shape being drawn. */
  pending?: Annotation
  /** Only layers without terrain have it. Replaced whole. */
  ground?: Ground
  /** Choose exaggeration and interval by the terrain at the next run. */
  needAutoExag: boolean
  needAutoInterval: boolean
}

/** What the user draws corner by corner: on which page, and in which cells its corners lie. */
export interface Begun<Corner> extends Corners<Corner> {
  page: Layer[]
  ground: ViewPlace
}

export interface Layer extends LayerContent {
  /** Unique within a run of the program. */
  id: number
  name: string
  /** Canvas page. */
  page: number
  visible: boolean
  /** 0 to 1. */
  opacity: number
  locked: boolean
  /** Sub-layer switches; the legend adds more keys. */
  sub: { base: boolean; ct: boolean; anno: boolean; lab: boolean; [part: string]: boolean }
  /** The layer panel shows the switches. */
  expanded: boolean
  /** How it is computed and drawn, and the map while it is current. Replaced whole. */
  settings: LayerSettings
  /** Signature of the last label layout; empty forces a new one. */
  _labSig: string
  /** How far the layer lies from where its extent has it, in its own work cells. Replaced whole. */
  align?: { dx: number; dy: number }
  pinToId?: number
  routes?: Route[]
  /** Keys of elevation labels that the user removed. */
  labHidden?: Record<string, boolean>
  /** Symbol types that the legend hides. */
  symOff?: Record<string, boolean>
  /** Set on layers of geographic features, which have no terrain and are never current. */
  isFeat?: boolean
  /** Never changed once it is there: copies of the layer share it. */
  feat?: { readonly items: Feature[] }
  /** Datum that the features came in. */
  srcCRS?: 'wgs84' | 'gcj02'
  /** Names of features. Like the switches below replaced whole, never changed in place. */
  fLabels?: FeatureLabel[]
  /** False hides a kind of features, or one of them by its index. */
  kindOn?: Record<string, boolean>
  itemOn?: boolean[]
  /** False also shows what lies beyond the terrain. */
  featClip?: boolean
}

/** How a pin or another symbol looks. */
export interface PinStyle {
  /** Pixels. */
  size: number
  color: string
  /** Its name in the library. */
  sym: string
}

export type Tool =
  | 'select'
  | 'pan'
  | 'box'
  | 'query'
  | 'observer'
  | 'los'
  | 'profile'
  | 'draw'
  | 'line'
  | 'arrow'
  | 'rect'
  | 'ellipse'
  | 'text'
  | 'erase'
  | 'sel'
  | 'mark'
  | 'route'
  | 'flabel'
  | 'pin'
  | 'symbol'
  | 'mouse'

/**
 * What is shown: the map or the 3D view of the page, the cartography view of the map, or the atlas,
 * which lies over the stage. `flat` is the map of a page that is seen in 3D, while a tool needs it.
 */
export type ViewName = '2d' | '3d' | 'map' | 'atlas' | 'flat'

export interface Camera {
  yaw: number
  pitch: number
  /** Zoom factor: 1 just fills the frame. */
  dist: number
  tx: number
  ty: number
  th: number
  /** Version of this record. */
  v: 2
}

/** The state of the workbench. Keys of `LayerContent` read and write the current layer. */
export interface State extends LayerContent {
  /** What holds for all maps. */
  settings: SharedSettings
  /** Bottom to top. Changed in place; only a page switch, a restore and a wipe replace the list. */
  layers: Layer[]
  /** Index of the current layer; -1 without layers. */
  cur: number
  views: View[]
  /** The view of the canvas page shown. */
  view: View
  layout: 1
  tool: Tool
  /** Only `setView` writes it. */
  shown: ViewName
  /** Whether the 3D view is shown. */
  readonly view3d: boolean
  /** Whether the cartography view is shown. */
  readonly mapMode: boolean
  /** A blank lesson page covers the map. */
  mapHidden: boolean
  /** The selected map object: `{ kind, ref }` of a hit test. */
  selObj?: { kind: string; ref: unknown; [field: string]: unknown } | null
  /** The library symbol that is being dragged to the map. */
  symDrag?: string
  /** The route being drawn. */
  routePend?: Route & Begun<Route['pts'][number]>
  /** The region being outlined, and the ground cover that will fill it. */
  symArea?: { sym: string } & Begun<Cell>
  land: LandUse
  /** The look of the next pin, once the user has chosen one. */
  pinStyle?: PinStyle
  /** The place just found, shown for a moment. `t` is when it was set, in ms since the start. */
  findPin?: { lon: number; lat: number; name?: string; t: number }
  cam3d: Camera
  /** The sheet around the map; absent until something is set on it. */
  mapFx?: Partial<MapFx>
  /** A stroke is being drawn: contours are not culled, labels not laid out. */
  fastDraw: boolean
  /** A pan or zoom is running: the layers follow one transform. */
  fastPan: boolean
  /** The last imported boundary set, with a name for each feature. */
  shp?: Shapefile
  shpLabels: string[]
  nextLoadNewLayer: boolean
  /** Raised whenever the drawn content of layers changes. */
  dataVer: number
  curPage: number
  pages: { name: string }[]
  /** For each canvas page, the id of the layer that was current there. */
  pageCur: (number | null)[]
  /** Stage size in pixels at the last exact frame. */
  _W: number
  _H: number
}

/** What a layer is when nobody has put anything on it. */
function emptyLayer(): Omit<Layer, 'id' | 'name'> {
  return {
    page: 0,
    annotations: [],
    symbols: [],
    elevMarks: [],
    viewshedOn: false,
    pfX0: 0,
    pfX1: 1,
    pfYExag: 1,
    needAutoExag: true,
    needAutoInterval: true,
    visible: true,
    opacity: 1,
    locked: false,
    sub: { base: true, ct: true, anno: true, lab: true },
    expanded: false,
    settings: pickFields(PRESETS, OF_LAYER),
    _labSig: '',
  }
}

/** Makes fields of a layer what they are on an empty one. */
export function clearFields(layer: Layer, fields: Exclude<keyof Layer, 'id' | 'name'>[]) {
  Object.assign(layer, pickFields(emptyLayer(), fields))
}

let LAYER_SEQ = 0

/** A new layer, not yet in the list. Every maker of layers takes its id from here. */
export function makeLayer(dem?: DEM, name?: string): Layer {
  const id = ++LAYER_SEQ
  return { id, name: name || dem?.name || `图层 ${id}`, ...emptyLayer(), dem }
}

function makeState(): State {
  const first = makeLayer(undefined, '图层 1')
  const state = {
    settings: pickFields(PRESETS, OF_ALL_MAPS),
    layers: [first],
    cur: 0,
    views: [
      { x: 0, y: 0, k: 1 },
      { x: 0, y: 0, k: 1, init: false },
      { x: 0, y: 0, k: 1, init: false },
      { x: 0, y: 0, k: 1, init: false },
    ],
    layout: 1,
    tool: 'pan',
    shown: '2d',
    mapHidden: false,
    cam3d: { yaw: 0.42, pitch: 0.72, dist: 1, tx: 0, ty: 0, th: 0, v: 2 },
    fastDraw: false,
    fastPan: false,
    land: { types: [], items: [], pend: { pts: [], undone: [] } },
    shpLabels: [],
    nextLoadNewLayer: false,
    dataVer: 0,
    curPage: 0,
    pages: [{ name: '第 1 页' }],
    pageCur: [first.id, null, null, null],
    _W: 0,
    _H: 0,
  } as unknown as State

  Object.defineProperty(state, 'view', {
    get: () => state.views[state.curPage] ?? state.views[0],
    set: (view: View) => {
      state.views[state.curPage] = view
    },
  })
  Object.defineProperty(state, 'view3d', { get: () => state.shown === '3d' })
  Object.defineProperty(state, 'mapMode', { get: () => state.shown === 'map' })
  for (const key of LAYERED_KEYS) {
    Object.defineProperty(state, key, {
      get: () => state.layers[state.cur]?.[key],
      set: (value: never) => {
        const layer = state.layers[state.cur]
        if (layer) layer[key] = value
      },
    })
  }
  return state
}

/** Runs `act` as if all maps had these settings. */
export function whileSet<R>(settings: SharedSettings, act: () => R): R {
  const before = S.settings
  S.settings = settings
  try {
    return act()
  } finally {
    S.settings = before
  }
}

declare module '../joints/announce' {
  interface Facts {
    /**
     * The terrain of a layer is another one, or computed anew: its work grid and contours are in place.
     * `isNew` when none was computed before.
     */
    terrain: [layer: Layer, isNew?: boolean]
  }
}

export const S: State = makeState()

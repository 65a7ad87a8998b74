import type { LonLat } from '../basics/geodesy'
import type { DEM } from './dem'

/** A point in work-grid cells: x east along the columns, y south down the rows. */
export interface Cell {
  x: number
  y: number
}

/** Outer edges in WGS-84 degrees, or in the projected units of the source. */
export interface Extent {
  xll: number
  yll: number
  xur: number
  yur: number
}

/** A grid of samples in metres: row 0 in the north, NaN where nothing is known. */
export interface Grid {
  cols: number
  rows: number
  data?: Float32Array
  /** Ground size of a cell in metres. */
  cellSize: number
  /** The terrain that it shows: cells of some get narrower towards the poles. */
  dem?: DEM
}

/** A DEM reduced by block means; all drawing and analysis happens in its cells. */
export interface WorkGrid extends Grid {
  /** Names these samples in cache keys; a new grid has a new number. */
  revision: number
  /** DEM rows for each row. */
  step: number
  /** DEM columns for each column: a fraction where the cells of the DEM aren't square. */
  stepX: number
  offX: number
  offY: number
  dem: DEM
  valid: number
  geo?: Extent
  min: number
  max: number
  /** 1st and 99th percentile; absent when no cell has a value. */
  p1?: number
  p99?: number
}

export interface ContourLevel {
  elev: number
  isIndex: boolean
  /** Four numbers a segment: x1, y1, x2, y2 in work-grid cells. */
  seg: Float32Array
}

export interface Contours {
  /** Names these lines in cache keys. */
  revision: number
  levels: ContourLevel[]
  base: number
  top: number
  interval: number
  kMax: number
  /** The height from which index lines are counted. */
  indexFrom: number
  count: number
  /** The smoothed grid that the lines were traced on. */
  grid: Grid
}

/** A view: the point at the centre of the stage and the pixels that one unit takes. */
export interface View {
  x: number
  y: number
  k: number
  /** Width of the page frame the view was made for; absent in older views. */
  w?: number
  init?: boolean
  /** A finished map that fills its frame, and so fills another one, too. Only pages keep it. */
  fitted?: boolean
}

/** Where the cells of a work grid lie. Plain data: a snapshot of content can note its grid. */
export interface GridPlace {
  cols: number
  rows: number
  /** The loaded grid that the cells were cut from, and the part that they cover, in its cells. */
  grid?: number
  x: number
  y: number
  width: number
  height: number
  geo?: Extent
  /** How far the cells were moved from there, in cells east and south, to fit other layers. */
  align?: { dx: number; dy: number }
}

/** A view of the map and the cells that it is in; without any it is in Mercator metres. */
export interface ViewPlace {
  view: View
  cells?: GridPlace
}

/** Where the drawings of a layer without terrain lie. */
export interface Ground extends ViewPlace {
  /**
   * They were begun on the basemap, and then seen over terrain that has no place on the globe: the view
   * `here` of its cells showed them where the view `map` had done so.
   */
  over?: { cells: GridPlace; here: View; map: View }
}

/** Maps a layer's cells onto those of another: x' = ox + sx * x, y' = oy + sy * y. */
export interface Affine {
  ox: number
  oy: number
  sx: number
  sy: number
}

export type AnnotationType = 'draw' | 'line' | 'arrow' | 'rect' | 'ellipse' | 'text'

/** A drawn shape. Points and width are in the layer's own cells. */
export interface Annotation {
  type: AnnotationType
  pts: Cell[]
  color: string
  /** The width that the user chose. Arrow heads and letters grow with it. */
  w: number
  /** Cells that one unit of all its widths takes: 1 when absent, other after a change of grid. */
  scale?: number
  text?: string
}

/** A placed point symbol, or an area symbol when it has `poly`. */
export interface MapSymbol extends Partial<Cell> {
  sym: string
  name: string
  /** Drawn size in screen pixels. */
  size?: number
  color?: string
  showName?: boolean
  /** Corners of an area symbol, in work-grid cells. */
  poly?: [number, number][]
}

/** An elevation number set on the map. */
export interface ElevMark extends Cell {
  /** Whole metres. */
  e: number
}

/** A drawn route. */
export interface Route {
  pts: [x: number, y: number][]
  color: string
  name: string
  /** The legend hides it. */
  off?: boolean
}

/** A class of land use. Replaced whole when it changes, as parcels are: undo steps share them. */
export interface LandClass {
  id: string
  name: string
  color: string
  /** What belongs to it. */
  desc?: string
  /** False hides its parcels. */
  on: boolean
}

/** A piece of land that is used in one way. */
export interface Parcel {
  id: string
  /** Its class. */
  t: string
  /** Its corners in WGS-84 degrees; the last one joins the first. */
  p: [lon: number, lat: number][]
  name: string
}

/** What is being drawn corner by corner. */
export interface Corners<Corner = unknown> {
  pts: Corner[]
  /** Those that undo has taken back: redo sets the last of them again. */
  undone: Corner[]
  /** The layers of the page on which it is drawn; absent when it belongs to none. */
  page?: unknown
}

/** Land use belongs to the computer: to no layer, page or project. Both lists are replaced whole. */
export interface LandUse {
  /** In the order in which they are shown. */
  types: LandClass[]
  /** Newest last. */
  items: Parcel[]
  /** The class whose parcels are being drawn, and the corners of the next one. */
  active?: string
  pend: Corners<Parcel['p'][number]>
}

/** A geographic feature, one closed ring when it is a polygon. */
export interface Feature {
  kind: string
  t: 'line' | 'poly' | 'point'
  name?: string
  sub?: unknown
  /** WGS-84 degrees: longitude, latitude, longitude … Replaced whole, never changed in place. */
  coords: number[]
}

/** The name of a feature on the map. */
export interface FeatureLabel {
  text: string
  kind: string
  /** The place beside which it stands, or the stretch of a line that it follows: WGS-84 degrees. */
  pts: [lon: number, lat: number][]
  point?: boolean
  /** Placed by the program, or moved by hand since. */
  auto?: boolean
  manual?: boolean
  /** Index of the feature that it names. */
  itemIdx?: number
}

/** How far the user has moved a thing from where it stands by itself, in pixels of a plain page. */
export interface Shift {
  dx: number
  dy: number
}

/** What the user has set on the sheet around the map. */
export interface MapFx {
  title: Shift
  /** `style` is one of four; `size` is a factor. */
  north: Shift & { style: number; size: number }
  /** `k` is a factor of its width. */
  scale: Shift & { k: number }
  legend: Shift
  credit: Shift
  texts: { scaleLabel?: string }
  /** Typed titles, by the terrain that each belongs to. */
  titles: Record<string, string>
  /** Typed texts of the legend, by the row. */
  rows: Record<string, string>
}

export interface Segment {
  ax: number
  ay: number
  bx: number
  by: number
}

export interface Box {
  x0: number
  y0: number
  x1: number
  y1: number
}

export interface Viewshed {
  /** A byte a cell: 0 not reached, 1 visible, 2 hidden. */
  vis: Uint8Array
  ox: number
  oy: number
  /** Radius in cells. */
  R: number
  hObs: number
  hTgt: number
  eObs: number
  /** How much ground is seen and how much is hidden: cells, by their area. */
  visN: number
  hidN: number
}

export interface SightSample {
  /** Metres from A. */
  d: number
  /** Height of the ground, or of the water above it; NaN where it isn't known. */
  e: number
  /** Height of the look, which sinks between its ends: the sea that heights count from is curved. */
  line: number
}

export interface LineOfSight extends Segment {
  blocked: boolean
  worst?: SightSample & Cell & { over: number }
  pts: SightSample[]
  eA: number
  eB: number
  dist: number
  zA: number
  zB: number
  hA: number
  hB: number
}

/** The line of sight as the map shows it. */
export interface SightLine extends Segment {
  blocked: boolean
  /** Metres of both ends above the ground. */
  hA: number
  hB: number
  worst?: LineOfSight['worst']
  /** The legend hides it. */
  off?: boolean
}

export interface QueryPoint extends Cell {
  /** Metres; absent where nothing is known. */
  e?: number
}

export interface ProfileSample extends Cell {
  /** Metres from A. */
  d: number
  e: number
}

export interface Profile extends Segment {
  pts: ProfileSample[]
  dist: number
  cs: number
  eMin: number
  eMax: number
  eA: number
  eB: number
  hi: ProfileSample
  lo: ProfileSample
  climb: number
  drop: number
  /** Slopes are metres a metre. */
  maxSlope: number
  maxSlopeAt: number
  /** How steep the ground is along the line, up or down. */
  slopeAvg: number
}

/** A part of a loaded boundary file. */
export interface ShapeFeature {
  type: 'polygon' | 'polyline'
  /** Parts, in the coordinates of the file: degrees or metres. */
  rings: LonLat[][]
  /** Position of its record in the file, counting from 0; the attribute table has the same order. */
  record: number
}

/** A boundary file that terrain can be cut to. */
export interface Shapefile {
  bbox: [xmin: number, ymin: number, xmax: number, ymax: number]
  feats: ShapeFeature[]
}

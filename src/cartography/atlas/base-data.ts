import { BAND_RECT, type Band, ELEV_BANDS, PREC_BANDS } from './bands'
import china from './data/china.json'
import elevation from './data/elevation.png?inline'
import precipitation from './data/precipitation.png?inline'

/**
 * What the thematic atlas draws China from. All places are kilometres of its equal-area projection:
 * x east and y south of 105° E, 35° N. `tools/make-atlas.mjs` makes the data.
 */
export interface AtlasData {
  /** x, y, width and height of the national view. */
  viewBox: [number, number, number, number]
  provinces: AtlasProvince[]
  /** Path data of the national border, with the dashes in the South China Sea. */
  outline: string
  /** The ten most populous cities. */
  cities: { n: string; v: number; x: number; y: number }[]
  /** Province's full name → sub-area's name → population in 万人. */
  cityPop: Record<string, Record<string, number>>
  isohyets: Isohyet[]
  /** Path data of the line from Heihe to Tengchong, and its ends in this order. */
  hui: string
  huiEnds: [number, number][]
  /** The sub-areas of the province that is shown by itself, while there are any. */
  sub?: AtlasSubArea[]
}

export interface AtlasProvince {
  /** Full name. */
  n: string
  /** Path data; each ring is a closed subpath of absolute points. */
  d: string
  /** Population in 万人, census of 2020. */
  v: number
  /** Six-digit area code. */
  ad: number
  /** Where the name stands. */
  x: number
  y: number
}

export interface AtlasSubArea {
  n: string
  /** Area code; 0 when there is none. */
  ad: number
  d: string
  /** Where the name stands; 0 when there is no such place. */
  x: number
  y: number
  /** Area of the largest ring in km². */
  a: number
}

export interface Isohyet {
  /** Millimetres a year. */
  mm: number
  d: string
  /** Where the value stands, with the line's direction there in degrees. */
  lb: { x: number; y: number; a: number }[]
}

/** A picture of coloured classes in the atlas's projection. */
export interface BandRaster {
  /** x, y, width and height that the picture is stretched over. */
  rect: [number, number, number, number]
  /** From low to high. */
  bands: Band[]
  /** The picture as a data URL. */
  png: string
}

export const CN_ATLAS = china as unknown as AtlasData

/** Annual precipitation, transparent outside the country. */
export const CN_PREC: BandRaster = { rect: BAND_RECT, bands: PREC_BANDS, png: precipitation }

export const CN_ELEV: BandRaster = { rect: BAND_RECT, bands: ELEV_BANDS, png: elevation }

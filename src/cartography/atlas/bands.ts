/** A class of values: its upper bound, colour and label. */
export type Band = [number, string, string]

/** Population of a province in 万人. */
export const BANDS: Band[] = [
  [800, '#fdf2e6', '800 以下'],
  [2500, '#fad9af', '800 – 2500'],
  [4000, '#f5b67c', '2500 – 4000'],
  [6000, '#eb8b4c', '4000 – 6000'],
  [8500, '#cf6129', '6000 – 8500'],
  [1e9, '#9d3a16', '8500 以上'],
]

/** Population of a city or district in 万人: differences are smaller within a province. */
export const CBANDS: Band[] = [
  [400, '#fdf1e3', '400 以下'],
  [600, '#f8d3a3', '400 – 600'],
  [800, '#f0ac66', '600 – 800'],
  [1000, '#dd7f34', '800 – 1000'],
  [1e9, '#b04a17', '1000 以上'],
]

/** Of areas whose population isn't shown or known. */
export const PLAIN = '#e6ecf3'

const classOf = (bands: Band[], value: number) =>
  bands.find(([upper]) => value < upper) ?? bands[bands.length - 1]

export const bandOf = (value: number) => classOf(BANDS, value)
export const cbandOf = (value: number) => classOf(CBANDS, value)

/** Annual precipitation in millimetres. */
export const PREC_BANDS: Band[] = [
  [50, '#efa96b', '50 以下'],
  [200, '#f7d3a4', '50 – 200'],
  [400, '#fcf0cd', '200 – 400'],
  [800, '#dceef7', '400 – 800'],
  [1600, '#a8d8ea', '800 – 1600'],
  [1e9, '#5fb4d6', '1600 以上'],
]

/** Elevation in metres. */
export const ELEV_BANDS: Band[] = [
  [0, '#8fc77a', '0 以下（洼地）'],
  [200, '#dcefd2', '0 – 200'],
  [500, '#eff4c9', '200 – 500'],
  [1000, '#f8efc4', '500 – 1000'],
  [2000, '#f4d9a8', '1000 – 2000'],
  [3000, '#e6ba86', '2000 – 3000'],
  [5000, '#d29866', '3000 – 5000'],
  [1e9, '#f3eeea', '5000 以上'],
]

/** Where both pictures of classes lie: x, y, width and height in the atlas's kilometres. */
export const BAND_RECT: [number, number, number, number] = [-3143.8, -2769.4, 5869.6, 6690.9]

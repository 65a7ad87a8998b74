/** A class of values: its upper bound, colour and label. */
export type Band = [number, string, string]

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

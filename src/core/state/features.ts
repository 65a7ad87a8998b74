import { turnLineTo } from '../basics/geodesy'
import { clamp } from '../basics/numbers'
import type { Extent, Feature, FeatureLabel } from './records'
import type { Layer } from './state'

/** Features never change once a layer has them: page copies share them. */
export type Features = NonNullable<Layer['feat']>

const extents = new WeakMap<Features, Map<number, Extent | null>>()

function measure(items: Feature[], middle: number): Extent | null {
  const extent = { xll: Infinity, yll: Infinity, xur: -Infinity, yur: -Infinity }
  for (const { coords } of items) {
    const turn = turnLineTo(coords, middle)
    for (let n = 0; n + 1 < coords.length; n += 2) {
      extent.xll = Math.min(extent.xll, coords[n] + turn)
      extent.xur = Math.max(extent.xur, coords[n] + turn)
      extent.yll = Math.min(extent.yll, coords[n + 1])
      extent.yur = Math.max(extent.yur, coords[n + 1])
    }
  }
  return extent.xur >= extent.xll ? extent : null
}

/**
 * The degrees that features cover, each of them counted as near as it can be to a meridian; nothing when there
 * is no place in them.
 */
export function featureExtent(feat: Features | undefined, middle = 0): Extent | null {
  if (!feat) return null
  const known = extents.get(feat) ?? new Map<number, Extent | null>()
  extents.set(feat, known)
  if (!known.has(middle)) known.set(middle, measure(feat.items, middle))
  return known.get(middle)!
}

/** Degrees that a cell takes along a side, when cells are about a second of arc wide. */
function cellSize(span: number): number {
  return span / clamp(Math.round(span * 3600), 64, 16384)
}

/**
 * Projects have the names of features in cells that follow from the features alone: they begin at
 * their north-west corner.
 */
function nameCells(feat: Features) {
  const { xll, yll, xur, yur } = featureExtent(feat) ?? { xll: 0, yll: 0, xur: 0, yur: 0 }
  const [x, y] = [xur - xll, yur - yll].map((span) => cellSize(Math.max(1e-6, span)))
  return { west: xll, north: yur, x, y }
}

/** Names as projects have them. */
export function namesToCells(feat: Features, names: FeatureLabel[]): FeatureLabel[] {
  const { west, north, x, y } = nameCells(feat)
  return names.map((name) => ({
    ...name,
    pts: name.pts.map(([lon, lat]) => [(lon - west) / x, (north - lat) / y]),
  }))
}

/** Names as the map has them. */
export function namesFromCells(feat: Features, names: FeatureLabel[]): FeatureLabel[] {
  const { west, north, x, y } = nameCells(feat)
  return names.map((name) => ({
    ...name,
    pts: name.pts.map(([column, row]) => [west + column * x, north - row * y]),
  }))
}

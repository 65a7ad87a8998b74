import type { DEM } from '../../core/state/dem'
import { isLayerShown, pageLayers, terrainId } from '../../core/state/layers'
import type { Layer } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { carry, groundAffine } from '../grid/affine'

/** So many points across and down tell whether a terrain is covered. */
const POINTS = 24

/** Share of the covered points from which on the rest is a ragged edge. */
const ALL = 0.95

const placeOf = (dem: DEM) => ({ cols: dem.cols, rows: dem.rows, geo: dem.geoInfo() ?? undefined })

/** Whether nothing of the lower terrain is seen below the upper one. */
function covers(upper: DEM, lower: DEM): boolean {
  const [above, below] = [placeOf(upper), placeOf(lower)]
  if (!above.geo || !below.geo) return false
  const to = groundAffine(below, above)
  const has = (dem: DEM, x: number, y: number) =>
    !Number.isNaN(dem.get(Math.floor(x), Math.floor(y)))
  let count = 0
  let covered = 0
  for (let n = 0; n < POINTS * POINTS; n++) {
    const x = (((n % POINTS) + 0.5) * lower.cols) / POINTS
    const y = ((Math.floor(n / POINTS) + 0.5) * lower.rows) / POINTS
    if (!has(lower, x, y)) continue
    count++
    if (has(upper, ...carry(to, [x, y]))) covered++
  }
  return covered >= ALL * count
}

const isUnplaced = ({ dem }: Layer) => dem?.geoInfo() === null

const named = (layers: Layer[]) =>
  layers.length > 1 ? `${layers.length} 个图层` : `「${layers[0].name}」`

/**
 * Keeps the lines and numbers of other terrains from being read on the one that has come. What it covers
 * shows no lines any more. Terrains without a place on the globe would lie on each other cell by cell,
 * whatever mountains they are of: the others are switched off.
 */
export function clearGround(layer: Layer) {
  const others = pageLayers(layer.page).filter(
    (other) => other.dem && isLayerShown(other) && terrainId(other) !== terrainId(layer),
  )
  const strays = isUnplaced(layer) ? others.filter(isUnplaced) : []
  const covered = others.filter(({ dem, sub }) => sub.ct && covers(layer.dem!, dem!))
  for (const stray of strays) stray.visible = false
  for (const other of covered) other.sub = { ...other.sub, ct: false }
  if (strays.length) tip(`${named(strays)}已隐藏：会和新地形叠在一起`, 6000)
  if (covered.length) tip(`${named(covered)}的等高线已隐藏：被新地形盖住`, 6000)
}

import type { LonLat } from '../../core/basics/geodesy'
import type { DEM } from '../../core/state/dem'
import type { Extent } from '../../core/state/records'
import { type Clipped, emptyOutside, toCells } from '../grid/area-mask'
import { cropDEM } from './crop'

/** The outlines as the extent counts its longitudes: twice where both ends of it lie in one. */
function countedFor({ xll, xur }: Extent, rings: LonLat[][]): LonLat[][] {
  return rings.flatMap((ring) => {
    const [west, east] = ring.reduce(
      ([least, most], [lon]) => [Math.min(least, lon), Math.max(most, lon)],
      [Infinity, -Infinity],
    )
    return [-360, 0, 360]
      .filter((turn) => west + turn < xur && east + turn > xll)
      .map((turn) => ring.map(([lon, lat]): LonLat => [lon + turn, lat]))
  })
}

/** The box around the rings in cells of the DEM. */
function boxInCells(dem: DEM, geo: Extent, rings: LonLat[][]) {
  const box = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity }
  for (const ring of rings) {
    for (const point of ring) {
      const [x, y] = toCells(dem, geo, point)
      if (!Number.isFinite(x) || !Number.isFinite(y)) continue
      box.x0 = Math.min(box.x0, x)
      box.y0 = Math.min(box.y0, y)
      box.x1 = Math.max(box.x1, x)
      box.y1 = Math.max(box.y1, y)
    }
  }
  return box
}

/** Cuts a DEM to the box around the rings and empties what lies outside of them. */
export function clipDEMByRings(dem: DEM, rings: LonLat[][], label?: string): Clipped {
  const geo = dem.geoInfo()
  if (!geo) {
    throw new Error(
      '当前 DEM 没有地理配准信息，无法按经纬度边界裁剪（.asc 需含 xllcorner/yllcorner）',
    )
  }
  const outlines = countedFor(geo, rings)
  const box = boxInCells(dem, geo, outlines)
  const meets = box.x1 >= 0 && box.x0 <= dem.cols && box.y1 >= 0 && box.y0 <= dem.rows
  if (!meets) throw new Error('边界与 DEM 范围没有交集')
  const name = `${dem.name.replace(/（.*）$/, '')}（${label || '边界'}）`
  return emptyOutside(cropDEM(dem, box), outlines, name, `${dem.source} + 边界裁剪`)
}

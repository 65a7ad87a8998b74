/*
 * Builds the label and value pairs that describe a DEM and the map made from it. Both lists take
 * their extent from `terrainSize` and add `ifAssumed` to figures that depend on ground scale.
 */
import { fmt, fmtInt, toldDifference } from '../../core/basics/numbers'
import type { Facts } from '../../core/markup/facts'
import type { DEM } from '../../core/state/dem'
import type { Contours, Grid } from '../../core/state/records'
import { plainEdges } from '../grid/affine'
import { assumedScale, ifAssumed, terrainSize } from '../grid/ground-size'
import { showsSlopes, slopesOf } from '../ground/slopes'

/** How many levels have lines. */
export function lineCount(contours: Contours | undefined): number {
  // A level counts once however many pieces its line has, and not at all if it has no segments: 12
  // levels, 2 of them empty, give 10.
  return contours?.levels.filter(({ seg }) => seg.length).length ?? 0
}

const km = (metres: number) => fmt(metres / 1000)

export function demFacts(dem: DEM): Facts {
  const { width, height } = terrainSize(dem)
  const facts: Facts = [
    ['名称', dem.name],
    ['来源', dem.source || '—'],
    ['网格', `${dem.cols} × ${dem.rows}`],
    ['格网间距', dem.isUnscaled ? assumedScale(dem) : `${fmt(dem.cellSize)} m`],
    ['覆盖范围', `${km(width)} × ${km(height)} km${ifAssumed(dem)}`],
    ['有效高程点', fmtInt(dem.valid)],
  ]
  // Left out when there are none, as the coordinates are when the DEM has no geographic position.
  if (dem.invalid) facts.push(['无效值', fmtInt(dem.invalid)])
  const geo = dem.geoInfo()
  if (geo) {
    // Only the longitudes pass through `plainEdges`; the latitudes are shown as they are.
    const [west, east] = plainEdges(geo)
    facts.push(['经度', `${fmt(west, 4)}° ~ ${fmt(east, 4)}°`])
    facts.push(['纬度', `${fmt(geo.yll, 4)}° ~ ${fmt(geo.yur, 4)}°`])
  }
  return facts
}

/** What the heights of a DEM say; slope and lines are those of the map. */
export function terrainFacts(dem: DEM, grid: Grid, contours: Contours | undefined): Facts {
  const { min, max, mean } = dem
  // Computed in any case, but listed only if `showsSlopes` accepts the grid.
  const slope: Facts = [['平均坡度', `${fmt(slopesOf(grid).mean)} °${ifAssumed(dem)}`]]
  return [
    ['最低高程', `${fmt(min)} m`],
    ['最高高程', `${fmt(max)} m`],
    ['相对高差', `${fmt(toldDifference(max, min, 1))} m`],
    ['平均高程', `${fmt(mean)} m`],
    ...(showsSlopes(grid) ? slope : []),
    ['等高线条数', String(lineCount(contours))],
    ['图幅面积', `${fmt(terrainSize(dem).area / 1e6)} km²${ifAssumed(dem)}`],
  ]
}

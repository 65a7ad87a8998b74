/*
 * Puts what is known about the current map into label and text pairs, read afresh from the shared
 * state S at each call. The exported `facts` starts with the measured grid if S.work has data,
 * otherwise with the centre and scale of the bare base map, and then adds land use, findings and
 * the framed region. Each helper returns an empty list when it has nothing to tell, so the spreads
 * need no checks. The order of the pairs is the order in which `factLines` prints them.
 */
import { typedTitle } from '../../cartography/around/settings'
import { plainLon } from '../../core/basics/geodesy'
import { fmt, inMetres, toldDifference } from '../../core/basics/numbers'
import type { Facts } from '../../core/markup/facts'
import { curLayer } from '../../core/state/layers'
import type { WorkGrid } from '../../core/state/records'
import { S } from '../../core/state/state'
import { classOf } from '../../geodata/land/land'
import { obstacleOf } from '../../mapview/analysis/sight-panel'
import { mapToLonLat } from '../../mapview/view/mercator'
import { metresPerPixel } from '../../mapview/view/view'
import { plainEdges } from '../../terrain/grid/affine'
import { groundSize, ifAssumed } from '../../terrain/grid/ground-size'
import { lineCount } from '../../terrain/panels/terrain-facts'
import { intervalText, regionText } from '../region/region-brief'

/** Lowest and highest point of the current map, as the workbench shows them. */
export function heightRange({ dem }: WorkGrid): [low: number, high: number] {
  const { min, max } = dem
  return [min, max]
}

function basemapFacts(): Facts {
  const [lon, lat] = mapToLonLat(S.view.x, S.view.y)
  return [
    ['当前视图', '纯底图（未载入 DEM）'],
    ['中心经纬度', `${plainLon(lon).toFixed(4)}°E, ${lat.toFixed(4)}°N`],
    ['每像素', `${metresPerPixel().toFixed(1)} m`],
  ]
}

function contourFacts(): Facts {
  if (!S.contours) return []
  const interval = intervalText(S.contours.interval)
  return [
    ['等高距', `${interval}，共 ${lineCount(S.contours)} 条`],
    [
      '疏密判读',
      `同一幅图上等高线越密 = 坡度越陡；本图相邻等高线的高差都是 ${interval}，隔得越近，坡越陡`,
    ],
  ]
}

function gridFacts(grid: WorkGrid): Facts {
  // p1 and p99 may be missing, and the elevation band then falls back to the lowest and highest
  // point. It does so by ??, so a p1 of 0 m counts as a value.
  const { cellSize, p1, p99, geo } = grid
  const [low, high] = heightRange(grid)
  const relief = inMetres(toldDifference(high, low))
  const { width, height } = groundSize(grid)
  // One decimal: 12345 m reads as 12.3 km.
  const km = (metres: number) => `${(metres / 1000).toFixed(1)} km`
  const degrees = (value: number) => value.toFixed(4)
  const facts: Facts = [
    ['图名', typedTitle().trim() || curLayer()?.name || '未命名'],
    ['范围', `${km(width)} × ${km(height)}${ifAssumed(grid.dem)}`],
    ['分辨率', `${fmt(cellSize)} m${ifAssumed(grid.dem)}`],
    ['高程', `最低 ${inMetres(low)}，最高 ${inMetres(high)}，相对高差 ${relief}`],
    ['图面高程带', `${fmt(p1 ?? low, 0)} ~ ${inMetres(p99 ?? high)}（两端各截 1%）`],
    ...contourFacts(),
  ]
  if (geo) {
    // The names fit only while plainEdges gives exactly two values, west before east; yll and yur
    // follow as south and north.
    const [west, east, south, north] = [...plainEdges(geo), geo.yll, geo.yur].map(degrees)
    facts.push(['四至', `W ${west} / E ${east}，S ${south} / N ${north}`])
  }
  return facts
}

/** How many parcels of each kind of land use there are, in the order in which they were begun. */
function landFacts(): Facts {
  // A Map keeps the place of a key when its count rises: parcels of kinds A, B, A give "A 2 块、B 1
  // 块". Parcels whose class is unknown share one count.
  const counts = new Map<string, number>()
  for (const { t } of S.land.items) {
    const name = classOf(t)?.name ?? '未分类'
    counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  const texts = [...counts].map(([name, count]) => `${name} ${count} 块`)
  return texts.length ? [['已圈用地', texts.join('、')]] : []
}

/** What has been found out on the current layer. */
function findings(): Facts {
  const { queryPt, profileResult, los, annotations } = S
  const facts: Facts = []
  // Number.isFinite is false for a missing point and for NaN, which is what makes the `!` after it
  // sound. A height of 0 m is still told.
  if (Number.isFinite(queryPt?.e)) facts.push(['上次查询点高程', `${fmt(queryPt!.e)} m`])
  if (profileResult) {
    const length = `${fmt(profileResult.dist / 1000, 2)} km`
    facts.push(['剖面', `已画剖面线（${length}）${ifAssumed(S.dem)}`])
  }
  if (los)
    facts.push(['通视', los.blocked ? `两点之间被${obstacleOf(los)}遮挡` : '两点之间通视良好'])
  if (annotations?.length) facts.push(['手绘标注', `${annotations.length} 处`])
  return facts
}

/** All that can be said of the map on the screen, with what the user has framed there. */
export const facts = (region = regionText()): Facts => [
  ...(S.work?.data ? gridFacts(S.work) : basemapFacts()),
  ...landFacts(),
  ...findings(),
  ...(region?.items ?? []),
]

export const factLines = (items: Facts) => items.map(([label, text]) => `· ${label}：${text}`)

/*
 * Times the terrain routines on a generated mountain, with work grids of 1024² and 2048² cells
 * that are built once and shared by the measurements. Contours are first compared with d3-contour
 * at two level counts; the rest is timed one after the other, since each top-level await finishes
 * before the next begins.
 */
import { contours as peerContours } from 'd3-contour'
import { S } from '../src/core/state/state'
import { computeContours, computeContoursAsync } from '../src/terrain/contours/contours'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { buildWorkGrid } from '../src/terrain/grid/work-grid'
import { computeShade } from '../src/terrain/ground/shade'
import { computeViewshed } from '../src/terrain/ground/viewshed'
import { slopePixels } from '../src/tutor/classroom/slope-colours'
import { regionText } from '../src/tutor/region/region-brief'
import { compare, longestBlock, time } from '../tools/bench-page'

const work = buildWorkGrid(genTerrain('mountain', 1024), 1024)
const large = buildWorkGrid(genTerrain('mountain', 2048), 2048)
const heights = Array.from(work.data!)

/**
 * Lays the levels evenly inside the range of heights, leaving out both ends. With 23 levels the
 * range is cut into 24 intervals: base lies one above the minimum and top one below the maximum,
 * 22 intervals apart.
 */
function params(levels: number) {
  const interval = (work.max - work.min) / (levels + 1)
  return { interval, base: work.min + interval, top: work.max - interval, smooth: 0, indexEvery: 5 }
}

for (const [levels, most] of [
  [23, 0.08],
  [120, 0.05],
]) {
  const own = params(levels)
  // The peer gets the elevations that our own run produced, so both trace the same levels.
  const thresholds = computeContours(work, own)!.levels.map((level) => level.elev)
  const peer = peerContours().size([work.cols, work.rows]).thresholds(thresholds)
  await compare(
    `contours of 1024², ${thresholds.length} levels`,
    () => computeContours(work, own),
    () => peer(heights),
    most,
  )
}
await longestBlock('contours of 2048² in the worker', () =>
  computeContoursAsync(large, { ...params(120), smooth: 3 }),
)
await time('hillshade of 2048²', () => computeShade(large, 315, 45, 1.4), 40)
await time('viewshed, radius 220 of 1024²', () => computeViewshed(work, 512, 512, 20, 2, 220), 33)
await time('viewshed, radius 500 of 1024²', () => computeViewshed(work, 512, 512, 20, 2, 500), 10)
await time('slope colours of 2048²', () => slopePixels(large), 40)
S.work = large
S.boxSel = { x0: 1, y0: 1, x1: 2046, y1: 2046 }
await time('figures and landform of a framed piece of 2048²', () => regionText(), 25)

import { fmtInt } from '../../core/basics/numbers'
import { yieldFrame } from '../../core/basics/timing'
import { putSettings } from '../../core/input/panels'
import { announce } from '../../core/joints/announce'
import { curLayer } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import type { Contours, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { reason, toast } from '../../core/windows/messages'
import { type Busy, hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { type AskingPage, actOn } from '../../core/work/landing'
import { chooseExaggeration, chooseInterval, widerInterval } from '../contours/auto-params'
import { computeContoursAsync, contourParams } from '../contours/contours'
import { gridPlace, hasSameCells, regridLayer } from '../grid/regrid'
import { buildWorkGrid } from '../grid/work-grid'
import { buildBase } from '../ground/base-raster'
import { computeViewshed } from '../ground/viewshed'

/*
 * From a DEM to what the map shows of it: `setDEM` gives a layer its DEM, `recompute` makes the work grid,
 * the contours and the ground, and then all that `terrainSteps` lists. Grids and contours are replaced
 * whole, never changed in place, so whoever holds one may keep it.
 *
 * What users draw is stored in cells of the work grid: `regridLayer` carries it along when that changes.
 * Cells of some terrain get narrower towards the poles: `terrain/grid/ground-size.ts` measures lengths and
 * areas on all.
 */

/** The computing of one layer's terrain. */
interface TerrainRun {
  /** Show the whole terrain afterwards; otherwise the view stays. */
  fit: boolean
  page: AskingPage
  /** The interval that the user typed, when it is too small for any map. */
  tooSmall?: number
}

/** What the steps of a run need to know besides the layer. */
export interface TerrainArrival extends Pick<TerrainRun, 'fit'> {
  /** The layer had no terrain before: no view can be in its cells yet. */
  isNew: boolean
}

/** What follows when a layer has new terrain. */
type TerrainStep = (layer: Layer, arrival: TerrainArrival) => void

/**
 * What a run does after the trace, in this order. `start.ts` fills it. The layer may have stopped
 * being the current one meanwhile.
 */
export const terrainSteps: TerrainStep[] = []

/** The newest run of each layer: only its result counts. */
const runs = new WeakMap<Layer, TerrainRun>()

/** Whether terrain of these layers, without them of the map shown, is still being computed. */
export const isComputing = (layers = S.layers) => layers.some((layer) => runs.has(layer))

/**
 * Layers that have no terrain yet, or one of other values: copies of those whose terrain was being
 * computed, and what a class has left.
 */
const unfinished = new WeakSet<Layer>()

/** A run that was overtaken hands its wish to fit the view on. */
function beginRun(layer: Layer, fit: boolean, tooSmall?: number): TerrainRun {
  const page = { layers: S.layers, canvas: layer.page }
  const run = { fit: fit || !!runs.get(layer)?.fit, page, tooSmall }
  runs.set(layer, run)
  return run
}

/** Recomputes the viewshed on the ground that the contours show. */
export function updateViewshed(layer: Layer) {
  const grid = layer.contours?.grid ?? layer.work
  const { observer } = layer
  const { vsObsH, vsTgtH, vsRadius } = layer.settings
  layer.viewshed =
    observer && grid?.data
      ? (computeViewshed(grid, observer.x, observer.y, vsObsH, vsTgtH, Math.trunc(vsRadius)) ??
        undefined)
      : undefined
}

/** Gives a layer all of its new terrain at one moment: it may be copied or left at any other. */
function landTerrain(layer: Layer, work: WorkGrid, contours: Contours | undefined) {
  runs.delete(layer)
  const before = layer.work && gridPlace(layer.work)
  layer.work = work
  layer.contours = contours
  if (before) regridLayer(layer, before, gridPlace(work))
  updateViewshed(layer)
  buildBase(layer)
}

/**
 * Computes work grid, contours and base raster of a new layer from its DEM and its settings. Draws nothing
 * and says nothing.
 */
export async function computeTerrain(layer: Layer): Promise<void> {
  if (!layer.dem) return
  const run = beginRun(layer, false)
  const work = buildWorkGrid(layer.dem, layer.settings.workRes)
  const contours = await computeContoursAsync(work, contourParams(layer.settings), () => {})
  if (runs.get(layer) !== run) return
  runs.delete(layer)
  Object.assign(layer, { work, contours })
  buildBase(layer)
}

const DENSE_SEGMENTS = 200_000
const MAX_RAISES = 2

/** Tells which interval the map has in place of a smaller one, which would bring so many segments. */
function tellWidened({ tooSmall }: TerrainRun, interval: number, count: number) {
  if (tooSmall !== undefined) {
    const text = `等高距太小（${tooSmall} m 会生成几十万条线），已按 ${interval} m 计算`
    toast(text, 3600, true)
  } else if (count) {
    const text = `等值线段有 ${fmtInt(count)} 条、图面太密 —— 已自动把等高距调到 ${interval} m 重算（仍可手动改）`
    toast(text, 4200)
  }
}

/** Traces with the layer's own interval, which it widens while the map would be too dense. */
async function traceLayer(layer: Layer, run: TerrainRun, work: WorkGrid) {
  /** Segments that the interval of the user would bring. */
  let asked = 0
  for (let raises = 0; ; raises++) {
    const contours = await computeContoursAsync(work, contourParams(layer.settings))
    if (!contours || runs.get(layer) !== run) return contours
    const { count, interval } = contours
    if (count <= DENSE_SEGMENTS || raises === MAX_RAISES) {
      tellWidened(run, interval, asked)
      return contours
    }
    asked ||= count
    putSettings({ ctInterval: widerInterval(interval) }, layer)
  }
}

function chooseFirstInterval(layer: Layer, work: WorkGrid) {
  if (!layer.needAutoInterval) return
  layer.needAutoInterval = false
  putSettings({ ctInterval: chooseInterval(work), ctBase: undefined, ctTop: undefined }, layer)
}

/** The step that gives a newly loaded terrain its 3D exaggeration; later runs keep the user's. */
export function chooseFirstExaggeration(layer: Layer) {
  if (!layer.needAutoExag || !layer.work || layer !== curLayer()) return
  layer.needAutoExag = false
  putSettings({ d3Exag: chooseExaggeration(layer.work) }, layer)
}

async function runPipeline(layer: Layer, run: TerrainRun, busy: Busy) {
  await yieldFrame()
  if (runs.get(layer) !== run) return
  const work = buildWorkGrid(layer.dem!, layer.settings.workRes)
  chooseFirstInterval(layer, work)
  // What is dragged meanwhile would come to lie in cells of before.
  if (layer.work && !isInClass()) busy.leavesInput &&= hasSameCells(layer.work, work)
  updateLoading(busy, '追踪等值线…')
  const contours = await traceLayer(layer, run, work)
  if (runs.get(layer) !== run) return
  updateLoading(busy, '渲染地形底图…')
  await yieldFrame()
  if (runs.get(layer) !== run) return
  const isNew = !layer.work
  landTerrain(layer, work, contours)
  actOn(run.page, () => {
    // It was deleted: it comes back complete.
    if (!S.layers.includes(layer)) return
    const arrival = { fit: run.fit && layer === curLayer(), isNew }
    for (const follow of terrainSteps) follow(layer, arrival)
    announce('terrain', layer, isNew)
  })
}

async function computeAndDraw(layer: Layer, fit: boolean, tooSmall?: number): Promise<void> {
  const run = beginRun(layer, fit, tooSmall)
  // Who changes its contours works on, and a class goes on. New terrain is awaited like its file.
  const busy = showLoading('计算等高线…', undefined, !fit || isInClass())
  try {
    await runPipeline(layer, run, busy)
  } catch (error) {
    console.error('The terrain was not computed', error)
    toast(`计算出错：${reason(error)}`, 6000, true)
  } finally {
    if (runs.get(layer) === run) runs.delete(layer)
    hideLoading(busy)
  }
}

/**
 * Computes the current layer's terrain with its settings and draws it. Settles when the
 * run has ended, also when a newer one overtook it; failures are told to the user, never thrown.
 * `tooSmall` is an interval that another one has replaced.
 */
export async function recompute(fit?: boolean, tooSmall?: number): Promise<void> {
  const layer = curLayer()
  if (!layer?.dem) return
  await computeAndDraw(layer, !!fit, tooSmall)
}

/** Tells of a copy. When the terrain is being computed, the copy gets its own once it is shown. */
export function noteCopy(layer: Layer, copy: Layer) {
  if (runs.has(layer) || unfinished.has(layer)) unfinished.add(copy)
}

/** Lets the terrain of a layer be computed with its settings when it is shown next. */
export function computeWhenShown(layer: Layer) {
  runs.delete(layer)
  unfinished.add(layer)
}

/** What was computed of a layer's terrain. It is replaced whole, so whoever holds it may put it back. */
export type Computed = Pick<Layer, 'work' | 'contours' | 'baseCanvas' | 'viewshed'>

/**
 * Gives a layer back what was computed with the values that it has again. Where its cells are others by now,
 * it is computed anew; what is seen from its observer, who may stand elsewhere, when that isn't the same.
 */
export function putComputed(layer: Layer, before?: Computed) {
  if (!before || before.work !== layer.work) return computeWhenShown(layer)
  const isSeenAnew = before.viewshed !== layer.viewshed
  runs.delete(layer)
  Object.assign(layer, before)
  S.dataVer++
  if (!isSeenAnew) return
  updateViewshed(layer)
  buildBase(layer)
}

/** Computes the terrain of the layers shown that wait for it. */
export function finishTerrain() {
  for (const layer of S.layers) {
    if (unfinished.delete(layer) && !runs.has(layer)) computeAndDraw(layer, false)
  }
}

import type { DEM } from '../../core/state/dem'
import type { Affine, GridPlace, View, ViewPlace, WorkGrid } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import type { Env } from '../../lesson/records/state'
import { isPlaceKnown } from '../../terrain/grid/known-ground'
import {
  type CellContent,
  carryContent,
  carryView,
  gridPlace,
  labelKey,
  labelPlace,
  placeAffine,
} from '../../terrain/grid/regrid'
import { reducedSize } from '../../terrain/grid/work-grid'
import { placeRecord } from './layer-record'
import type { LayerRecord } from './records'

/*
 * On the map, cells are square on the ground. Projects have drawings in others: blocks with as many
 * columns of the terrain as rows, whatever shape that gives them. By these, all versions of the
 * program find the places again.
 */

type Terrain = Layer & { dem: DEM; work: WorkGrid }

const isTerrain = (layer: Layer | undefined): layer is Terrain =>
  !!layer?.dem && !!layer.work && !layer.isFeat

/** The cells that projects have the drawings on a terrain in. */
function fileCells({ dem, settings, align }: Terrain): GridPlace {
  const { cols, rows } = reducedSize(dem.cols, dem.rows, settings.workRes)
  return gridPlace({ cols, rows, dem, geo: dem.geoInfo() ?? undefined }, align)
}

/** The terrain in whose cells a page is seen, with all that is drawn on layers without terrain. */
function shownTerrain({ layers, cur }: Env): Terrain | undefined {
  const current = layers[cur]
  if (isTerrain(current)) return current
  return layers.filter(isTerrain).findLast(({ page }) => page === current?.page)
}

export function moveDrawings(drawings: CellContent, to: Affine) {
  const { labHidden } = drawings
  carryContent(drawings, to)
  if (!labHidden) return
  // By the middle of its block, so that a removed label stays in one place however often it is saved.
  const labels = Object.keys(labHidden).map(labelPlace)
  carryContent({ elevMarks: labels }, to)
  drawings.labHidden = Object.fromEntries(labels.map(({ e, x, y }) => [labelKey(e, x, y), true]))
}

/** What drawings lie in that don't say it themselves: the cells that their page is seen in. */
const pageGround = ({ ground }: Env): ViewPlace => ({
  view: { x: 0, y: 0, k: 1 },
  cells: ground ?? undefined,
})

/** Brings the records of a page's layers from the cells of the map to those of projects. */
export function toFileCells(env: Env, records: LayerRecord[]) {
  for (const [n, layer] of env.layers.entries()) {
    if (!isTerrain(layer)) continue
    moveDrawings(records[n], placeAffine(gridPlace(layer.work), fileCells(layer)))
  }
  const shown = shownTerrain(env)
  if (!shown) return
  const { align } = records[env.layers.indexOf(shown)]
  const cells = fileCells({ ...shown, align })
  for (const [n, layer] of env.layers.entries()) {
    const ground = layer.ground ?? pageGround(env)
    if (layer.dem || layer.isFeat || !ground.cells || !isPlaceKnown(ground.cells, cells)) continue
    const to = placeAffine(ground.cells, cells)
    moveDrawings(records[n], to)
    records[n].ground = { ...ground, view: carryView(ground.view, to), cells: placeRecord(cells) }
  }
}

/** Brings the layers of a page from the cells of projects to those of the map. */
export function fromFileCells(env: Env) {
  const shown = shownTerrain(env)
  // Old projects don't say which cells a view is in, and what is drawn on layers without terrain.
  if (env.ground === undefined && shown) env.ground = fileCells(shown)
  for (const layer of env.layers) {
    if (isTerrain(layer)) {
      moveDrawings(layer, placeAffine(fileCells(layer), gridPlace(layer.work)))
    } else if (!layer.isFeat && env.ground !== undefined) {
      layer.ground ??= pageGround(env)
    }
  }
}

/** The view of a map without pages, which is kept without a note of its cells. */
export function viewToFile(env: Env, view: View): View {
  const shown = shownTerrain(env)
  if (!shown) return view
  return carryView(view, placeAffine(gridPlace(shown.work), fileCells(shown)))
}

export function viewFromFile(env: Env, view: View): View {
  const shown = shownTerrain(env)
  if (!shown || !env.ground) return view
  return carryView(view, placeAffine(env.ground, gridPlace(shown.work)))
}

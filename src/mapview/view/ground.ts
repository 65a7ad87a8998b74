import { hasDrawings } from '../../core/state/layers'
import type { Affine, Ground, View, ViewPlace } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { IDENT_AFF } from '../../terrain/grid/affine'
import { canFollow, isPlaceKnown } from '../../terrain/grid/known-ground'
import {
  type Carriage,
  carryContent,
  carryView,
  gridPlace,
  placeAffine,
} from '../../terrain/grid/regrid'
import { lonLatToMap, mapToLonLat } from './mercator'
import { affineToMap, viewLayer } from './view'

/*
 * On layers without terrain, what is drawn lies in the cells of the view: `ground` of the layer says in
 * which, and every frame brings it into those of now. Where nobody knows how the two lie, it waits unseen
 * at its true place, and `leaveWaiting` finds the layer that takes what is drawn meanwhile.
 */

/** The view, and what it is a view of: the terrain may be another one when it is looked at again. */
export function snapView(view: View): ViewPlace {
  const shown = viewLayer()
  return { view: { ...view }, cells: shown && gridPlace(shown.work, shown.align) }
}

/** From the cells, or metres, of one view to those of another. */
function carriage({ cells: from }: ViewPlace, { cells: to }: ViewPlace): Carriage {
  if (from && to) return placeAffine(from, to)
  const grid = from ?? to
  const toMap = affineToMap(grid)
  if (!grid?.geo || !toMap) return IDENT_AFF
  const { yur, yll } = grid.geo
  const pitch = (yur - yll) / grid.rows
  if (from) return { ...toMap, row: (y) => lonLatToMap(0, yur - y * pitch)[1] }
  const { ox, oy, sx, sy } = toMap
  const row = (y: number) => (yur - mapToLonLat(0, y)[1]) / pitch
  return { ox: -ox / sx, oy: -oy / sy, sx: 1 / sx, sy: 1 / sy, row }
}

/** The same ground in the cells that the map is in now. */
export function viewOf(place: ViewPlace): View {
  return carryView(place.view, carriage(place, snapView(S.view)))
}

/** Keeps the place on the screen, whatever lies there. */
function onScreen(from: View, to: View): Affine {
  const scale = (from.k / (from.w || 1)) * ((to.w || 1) / to.k)
  return { ox: to.x - scale * from.x, oy: to.y - scale * from.y, sx: scale, sy: scale }
}

/** What carries something from the coordinates of one view to those of another. */
export const drawingCarriage = (from: ViewPlace, to: ViewPlace): Carriage =>
  isPlaceKnown(from.cells, to.cells) ? carriage(from, to) : onScreen(from.view, to.view)

/**
 * What the content of a layer lies in: its own cells, or without terrain those that the view was in
 * when it was last drawn.
 */
export function groundOf(layer: Layer): Ground {
  if (layer.work) return { view: { ...S.view }, cells: gridPlace(layer.work) }
  layer.ground ??= snapView(S.view)
  return layer.ground
}

/** Terrain that drawings of the basemap were seen over, in the cells that it has now. */
function overNow({ over }: Ground, { cells }: ViewPlace): Ground['over'] {
  if (!over || !cells || cells.geo || !isPlaceKnown(over.cells, cells)) return undefined
  return { ...over, cells, here: carryView(over.here, placeAffine(over.cells, cells)) }
}

/** Brings the drawings of a layer to the ground that the view shows. Answers where they lie then. */
function carryTo(now: ViewPlace, layer: Layer, ground: Ground): Ground {
  const { cells, over, view } = ground
  if (isPlaceKnown(cells, now.cells)) {
    carryContent(layer, carriage(ground, now))
    return { ...now, over: overNow(ground, now) ?? over }
  }
  if (!canFollow(ground, now.cells)) return ground
  const isAway = cells && !cells.geo
  if (isAway && over) {
    carryContent(layer, onScreen(over.here, over.map))
    return carryTo(now, layer, { view: over.map, over })
  }
  const next = overNow(ground, now) ?? { cells: now.cells!, here: now.view, map: view }
  if (cells) carryContent(layer, carriage(ground, { view }))
  carryContent(layer, onScreen(next.map, next.here))
  return { ...now, over: next }
}

/**
 * Layers without terrain show their drawings in the cells of the view. Whenever those are others than
 * before, by a crop, by other terrain or an undo, the drawings come along. Each layer knows where its
 * own lie, so that nothing is missed while another page is shown or the map hidden. Where nobody knows how
 * their ground lies on that of the view, they wait there unseen.
 */
export function carryDrawings() {
  const now = snapView(S.view)
  for (const layer of S.layers) {
    if (layer.dem || layer.work || layer.isFeat || layer.page !== S.curPage) continue
    layer.ground = hasDrawings(layer) ? carryTo(now, layer, groundOf(layer)) : now
  }
}

import { gcj02ToWgs84, type LonLat } from '../../core/basics/geodesy'
import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $ } from '../../core/markup/element'
import type { DEM, TerrainMove } from '../../core/state/dem'
import { M_PER_DEG } from '../../core/state/dem'
import { curLayer, terrainId } from '../../core/state/layers'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { pushUndo } from '../undo/history'
import type { HistoryPart } from '../undo/undo-map'

function placeGrid(dem: DEM, moved: TerrainMove) {
  const sum = (move: TerrainMove, axis: 0 | 1) =>
    (move.datum?.[axis] ?? 0) + (move.nudge?.[axis] ?? 0)
  const dLon = sum(moved, 0) - sum(dem.moved, 0)
  const dLat = sum(moved, 1) - sum(dem.moved, 1)
  dem.moved = moved
  if (dem.xll === undefined) return
  dem.xll += dLon
  dem.xur! += dLon
  dem.yll! += dLat
  dem.yur! += dLat
}

/**
 * Places the terrain of a layer so far from where its source has it: the DEM, the DEM as first
 * loaded and with them every work grid made of either, on all pages. An undo step is the caller's.
 */
function placeTerrain(layer: Layer, moved: TerrainMove) {
  for (const dem of new Set([layer.dem, layer._original])) if (dem) placeGrid(dem, moved)
}

interface Place {
  layer: Layer
  terrain?: number
  moved?: TerrainMove
}

/** The terrains that have moved since, with their places from before. What was loaded since is another one. */
const movedSince = (places: unknown) =>
  (places as Place[]).filter(
    (place): place is Required<Place> =>
      !!place.moved &&
      terrainId(place.layer) === place.terrain &&
      place.layer.dem!.moved !== place.moved,
  )

/** Undo keeps where the terrain of each layer lies. */
export const terrainPlaces: HistoryPart = {
  take: (): Place[] =>
    S.layers.map((layer) => ({ layer, terrain: terrainId(layer), moved: layer.dem?.moved })),
  put(places) {
    for (const { layer, moved } of movedSince(places)) placeTerrain(layer, moved)
  },
  isEdited: (places) => movedSince(places).length > 0,
}

/** Metres in a degree, at a latitude in degrees. */
const degreeEast = (lat: number) => M_PER_DEG * Math.max(0.2, Math.cos((lat * Math.PI) / 180))
const DEGREE_NORTH = 110540

function middleOf(dem: DEM): LonLat {
  return [(dem.xll! + dem.xur!) / 2, (dem.yll! + dem.yur!) / 2]
}

/** Whether the terrain of a layer was corrected for the offset datum. */
export function isDatumCorrected(layer: Layer): boolean {
  return !!layer.dem?.moved.datum
}

/**
 * Moves a terrain that came in the offset datum of the Chinese map services to its place in WGS-84.
 * Answers the way it went in metres east and north.
 */
export function correctDatum(layer: Layer): [east: number, north: number] {
  const dem = layer.dem!
  const [lon, lat] = middleOf(dem)
  const [toLon, toLat] = gcj02ToWgs84(lon, lat)
  placeTerrain(layer, { ...dem.moved, datum: [toLon - lon, toLat - lat] })
  return [(toLon - lon) * degreeEast(lat), (toLat - lat) * DEGREE_NORTH]
}

/** The current layer when its terrain has a place on the globe; otherwise the user is told. */
function movableLayer(): (Layer & { dem: DEM }) | undefined {
  const layer = curLayer()
  if (layer?.dem?.geoInfo()) return layer as Layer & { dem: DEM }
  toast('先在「图层」里选中一个带地形的图层', 2600)
}

function showMoved(layer: Layer) {
  announce('terrain', layer)
  redraw()
}

function toggleCorrection() {
  const layer = movableLayer()
  if (!layer) return
  pushUndo()
  if (isDatumCorrected(layer)) {
    placeTerrain(layer, { ...layer.dem.moved, datum: undefined })
    toast('地形位置已还原', 4200)
  } else {
    const way = Math.round(Math.hypot(...correctDatum(layer)))
    toast(`地形已按 GCJ→WGS 移动约 ${way} m；再点一次「DEM 纠偏」还原`, 4200)
  }
  showMoved(layer)
}

/** Moves the current terrain by hand; `east` and `north` count steps of the chosen length. */
function nudge(east: number, north: number) {
  const layer = movableLayer()
  if (!layer) return
  const { moved } = layer.dem
  const step = Number($<HTMLSelectElement>('demFitStep').value)
  const [lon, lat] = moved.nudge ?? [0, 0]
  const dLon = (east * step) / degreeEast(middleOf(layer.dem)[1])
  const dLat = (north * step) / DEGREE_NORTH
  pushUndo()
  placeTerrain(layer, { ...moved, nudge: [lon + dLon, lat + dLat] })
  showMoved(layer)
}

function resetNudges() {
  const layer = curLayer()
  if (!layer?.dem?.moved.nudge) return
  pushUndo()
  placeTerrain(layer, { ...layer.dem.moved, nudge: undefined })
  toast('地形微调已归零', 2200)
  showMoved(layer)
}

export function startDatum() {
  $('demFixBtn').addEventListener('click', toggleCorrection)
  $('demFitReset').addEventListener('click', resetNudges)
  for (const button of $('demFitRow').querySelectorAll<HTMLElement>('[data-demfit]')) {
    const [right, down] = button.dataset.demfit!.split(',').map(Number)
    button.addEventListener('click', () => nudge(right, -down))
  }
}

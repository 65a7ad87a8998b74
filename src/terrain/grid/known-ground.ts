import type { GridPlace, Ground } from '../../core/state/records'

const isMoved = ({ align }: GridPlace) => !!(align?.dx || align?.dy)

/** Whether two grids without a place on the globe are of one terrain. In files it has no number. */
function isSameTerrain(one: GridPlace, other: GridPlace): boolean {
  if (one.grid !== undefined && other.grid !== undefined) return one.grid === other.grid
  return one.width === other.width && one.height === other.height
}

/**
 * Whether anybody knows how the cells of one grid lie in those of another, or without a grid in Mercator
 * metres. Terrains without a place on the globe lie on each other where somebody has moved one of them.
 */
export function isPlaceKnown(from?: GridPlace, to?: GridPlace): boolean {
  if ((!from || from.geo) && (!to || to.geo)) return true
  if (!from || !to) return false
  if (from.geo || to.geo) return from.grid !== undefined && from.grid === to.grid
  return isSameTerrain(from, to) || isMoved(from) || isMoved(to)
}

/** Whether drawings can be shown in other cells. Those that were begun on the basemap stay on the screen. */
export function canFollow({ cells, over }: Ground, to?: GridPlace): boolean {
  if (!cells || isPlaceKnown(cells, to)) return true
  return !!over && (!cells.geo || isPlaceKnown(over.cells, to))
}

import type { Layer } from '../core/state'

/**
 * Moves the terrain of a layer: the extents of its DEM, of the DEM as first loaded and of every
 * work grid made from them. Whoever calls it records the undo step before.
 */
export function moveTerrain(_layer: Layer, _dLon: number, _dLat: number) {}

export function startDatum() {}

import { S } from '../core/state/state'
import { d3View, type View3d } from './camera'
import { d3BandRange, d3ContourData } from './levels'
import type { Scene } from './renderer'
import { satelliteNow } from './satellite'
import { d3Colours, lookNow } from './settings'
import { d3Grid, d3Work } from './terrain-grid'

/** What the camera sees at present in a picture of W x H CSS pixels; nothing without terrain. */
export function viewNow(W: number, H: number, look = lookNow()): View3d | undefined {
  const grid = d3Grid()
  if (!grid || !W || !H) return undefined
  return d3View(grid, d3BandRange(grid), look.exaggeration, S.cam3d, W, H)
}

/** The same with all that a picture of it needs. */
export function sceneNow(W: number, H: number): Scene | undefined {
  const look = lookNow()
  const view = viewNow(W, H, look)
  const work = d3Work()
  if (!view || !work) return undefined
  const levels = d3ContourData(view.grid, view.band, look.levels)
  return { view, look, work, colours: d3Colours(work), levels, satellite: satelliteNow() }
}

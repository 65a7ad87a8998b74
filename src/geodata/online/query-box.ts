import { clamp } from '../../core/basics/numbers'
import { featureExtent } from '../../core/state/features'
import { curLayer } from '../../core/state/layers'
import type { Extent } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { screenToDem, stageSize, viewLayer, viewToLonLat } from '../../mapview/view/view'
import { sizeInKm } from './fetch-features'
import type { Bounds } from './overpass'

const extentOf = ({ work, feat }: Layer): Extent | null => work?.geo ?? featureExtent(feat)

/** What the map shows now; nothing when its terrain has no place on the globe. */
function shownBox(): Bounds | null {
  const [W, H] = stageSize()
  const corner = viewToLonLat(...screenToDem(0, 0))
  const end = viewToLonLat(...screenToDem(W, H))
  return corner && end && { w: corner[0], n: corner[1], e: end[0], s: end[1] }
}

/** The whole of the terrain shown, or of the first layer that has a place on the globe. */
function terrainBox(): Bounds | null {
  const candidates = [viewLayer(), curLayer(), ...S.layers]
  const extent = candidates.map((layer) => layer && extentOf(layer)).find((found) => found)
  return extent ? { w: extent.xll, s: extent.yll, e: extent.xur, n: extent.yur } : null
}

/** The region that features are asked for: "view", or else the terrain. */
export const queryBox = (mode: string) => (mode === 'view' ? shownBox() : terrainBox())

/** Whether there is more in a region than the terrain shown. */
export function reachesBeyondTerrain({ w, s, e, n }: Bounds): boolean {
  const geo = viewLayer()?.work.geo
  return !!geo && (w < geo.xll || s < geo.yll || e > geo.xur || n > geo.yur)
}

/** Cuts a region to so many kilometres on each side, about its middle. */
export function limitBox(box: Bounds, most: number): Bounds & { isCut: boolean } {
  const [across, down] = sizeInKm(box).map((km) => clamp(most / km, 0, 1))
  const x = (box.w + box.e) / 2
  const y = (box.s + box.n) / 2
  const width = ((box.e - box.w) / 2) * across
  const height = ((box.n - box.s) / 2) * down
  return { w: x - width, e: x + width, s: y - height, n: y + height, isCut: across < 1 || down < 1 }
}

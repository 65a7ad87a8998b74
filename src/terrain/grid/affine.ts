import { plainLon, turnTo } from '../../core/basics/geodesy'
import { curLayer } from '../../core/state/layers'
import type { Affine, Extent, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'

/** The one identity: callers compare with it to draw without an affine. */
export const IDENT_AFF: Affine = Object.freeze({ ox: 0, oy: 0, sx: 1, sy: 1 })

const TINY = 1e-12

/** A place in other cells. */
export const carry = ({ ox, oy, sx, sy }: Affine, [x, y]: [number, number]): [number, number] => [
  ox + sx * x,
  oy + sy * y,
]

/** Cells that know their place on the globe. */
type Placed = Pick<WorkGrid, 'cols' | 'rows' | 'geo'>

/** Degrees that a cell of the grid takes, east and south. */
export function cellPitch({ cols, rows, geo }: Placed): { x: number; y: number } {
  const { xll, yll, xur, yur } = geo!
  return { x: (xur - xll) / cols, y: (yur - yll) / rows }
}

/** The meridian in the middle of an extent. */
export const middleLon = ({ xll, xur }: Extent) => (xll + xur) / 2

/** The west and the east edge as people say them. Around the whole globe they would be the same. */
export function plainEdges({ xll, xur }: Extent): [west: number, east: number] {
  return xur - xll < 360 ? [plainLon(xll), plainLon(xur)] : [xll, xur]
}

/**
 * How the cells of one grid lie in those of another, by longitude and latitude: the shorter way round the
 * globe, or each of them as near as it can be to a meridian.
 */
export function groundAffine(from: Placed, to: Placed, meridian = middleLon(to.geo!)): Affine {
  const a = cellPitch(from)
  const b = cellPitch(to)
  const turn = turnTo(middleLon(from.geo!), meridian) - turnTo(middleLon(to.geo!), meridian)
  return {
    ox: (from.geo!.xll + turn - to.geo!.xll) / b.x,
    oy: (to.geo!.yur - from.geo!.yur) / b.y,
    sx: a.x / b.x,
    sy: a.y / b.y,
  }
}

function isPinnedTo(layer: Layer, base: Layer): boolean {
  if (!layer.pinToId || layer.pinToId !== base.id || !layer.work?.geo || !base.work?.geo)
    return false
  const a = cellPitch(layer.work)
  const b = cellPitch(base.work)
  return Math.abs(a.x - b.x) < TINY && Math.abs(a.y - b.y) < TINY
}

/**
 * How `layer`'s cells lie in the cells of `base`; `undefined` when only one of them knows its place
 * on the globe, so that they can't be laid over each other. The offsets of both count, so that they
 * lie the same way whichever is current; `ignoreAlign` leaves that of `layer` out.
 */
export function affineBetween(
  layer: Layer | undefined,
  base: Layer | undefined,
  ignoreAlign = false,
  meridian?: number,
): Affine | undefined {
  if (!layer || !base || layer === base || isPinnedTo(layer, base)) return IDENT_AFF
  const { work } = layer
  const ground = base.work
  if (!work || !ground || (!work.geo && !ground.geo)) return IDENT_AFF
  if (!work.geo || !ground.geo) return undefined
  const { x, y } = cellPitch(ground)
  const pitches = [cellPitch(work).x, x, y].map(Math.abs)
  if (!(Math.min(...pitches) > TINY)) return undefined
  const offset = ignoreAlign ? undefined : layer.align
  const { ox, oy, sx, sy } = groundAffine(work, ground, meridian)
  return {
    ox: ox + sx * (offset?.dx || 0) - (base.align?.dx || 0),
    oy: oy + sy * (offset?.dy || 0) - (base.align?.dy || 0),
    sx,
    sy,
  }
}

/** How a layer lies in the frame of the 2D map: the cells of the current layer. */
export function layerAffine(layer: Layer): Affine | undefined {
  return affineBetween(layer, curLayer())
}

/** How many visible layers know their place on the globe, feature layers included. */
export function geoLayerCount(): number {
  return S.layers.filter(({ visible, work, isFeat }) => visible && (work?.geo || isFeat)).length
}

/*
 * Paints regions, symbols and heights over the 3D terrain and finds the symbol under a pixel. What
 * objectsOf lets through is drawn layer by layer, and each symbol drawn yields a spot. The spots
 * of the live layer are kept from the last screen frame, and hitSymbol3d searches these instead of
 * projecting again, so hits match what was painted.
 */
import { meanOf } from '../../core/basics/corners'
import { clamp, fmtInt, ungrouped } from '../../core/basics/numbers'
import type { MapSymbol } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import type { MapHit } from '../../mapview/hand/hit-tests'
import { fillGround, LIFT, strokeGround } from '../../terrain3d/on-ground'
import { type Overlay, type OverlayPainter, write } from '../../terrain3d/overlay'
import { d3PointVisible, type Point } from '../../terrain3d/sight'
import { symbolPicture } from './icon-picture'
import { objectsOf } from './map-objects'
import { type Region, regionColors } from './region'
import { isNamed, PLAIN_SIZE, riseOf } from './symbol'

const NAME = { color: '#1a2432', halo: 3.4 }

function drawRegion(overlay: Overlay, region: Region) {
  const { pen, at, view } = overlay
  const { poly, name } = region
  const { fill, stroke: color } = regionColors(region)
  fillGround(overlay, poly, fill)
  // The first corner is repeated at the end, or the side from the last corner back to it would be
  // missing.
  const outline = [...poly, poly[0]].map(([x, y]) => ({ x, y }))
  strokeGround(overlay, outline, { color, width: 1.5, casing: 1.7 })
  const middle = meanOf(poly)
  // Sight of the middle decides on the name alone; fill and outline are painted by now.
  if (!isNamed(region) || !d3PointVisible(view, ...middle, LIFT)) return
  const [x, y] = at(...middle)
  write(pen, name, [x, y - 14], { ...NAME, size: 12 * growth() })
}

/** Where a symbol was drawn in the last frame on the screen. */
interface Spot {
  at: Point
  radius: number
  ref: MapSymbol
}

/** In drawing order. */
let spots: Spot[] = []

/**
 * Limits before growth is applied: a symbol of size 10 is drawn as 18, one of 100 as 64.
 */
const SIZE = { least: 18, most: 64 }

function drawSymbol({ pen, at, view }: Overlay, symbol: MapSymbol): Spot | undefined {
  const { sym, name, x = 0, y = 0, color = '#d92b2b' } = symbol
  // A symbol out of sight gets no spot either, so it can't be hit through the terrain.
  if (!d3PointVisible(view, x, y, LIFT)) return undefined
  const size = clamp(symbol.size ?? PLAIN_SIZE, SIZE.least, SIZE.most) * growth()
  const [px, py] = at(x, y)
  const middle = py - riseOf(symbol, size)
  const picture = symbolPicture(sym, color)
  // While the picture is still loading, the name and the spot are made all the same; symbolPicture
  // has the view drawn again once it has loaded.
  if (picture) pen.drawImage(picture, px - size / 2, middle - size / 2, size, size)
  if (isNamed(symbol)) {
    const place: Point = [px + size / 2 + 6, py - 0.45 * size]
    write(pen, name, place, { ...NAME, size: 12.5 * growth(), align: 'left' })
  }
  // The spot is centred on the raised picture, not on the ground point. Size 40 gives a radius of
  // 28, and hitSymbol3d adds 4 more.
  return { at: [px, middle], radius: 0.55 * size + 6, ref: symbol }
}

/** Draws what is set on a layer. Answers where its symbols are. */
function drawObjects(overlay: Overlay, layer: Layer): Spot[] {
  const { regions, symbols, marks } = objectsOf(layer)
  for (const region of regions) drawRegion(overlay, region)
  // The empty array makes flatMap drop symbols that weren't drawn, while the others keep their
  // drawing order.
  const drawn = symbols.flatMap((symbol) => drawSymbol(overlay, symbol) ?? [])
  for (const { x, y, e } of marks) {
    if (!d3PointVisible(overlay.view, x, y, LIFT)) continue
    const letters = { size: 12 * growth(), weight: 500, color: '#2b2b2b', halo: 3.2 }
    write(overlay.pen, ungrouped(fmtInt(e)), overlay.at(x, y), letters)
  }
  return drawn
}

export const mapObjects3d: OverlayPainter = {
  name: 'symbols and heights',
  paint(overlay) {
    const { layers, live, isScreen } = overlay
    const drawn = new Map(layers.map((layer) => [layer, drawObjects(overlay, layer)]))
    // Painting for anything but the screen leaves the spots alone, since its pixels needn't match
    // those of the pointer. Without a live layer the list becomes empty and nothing is hit.
    if (isScreen) spots = (live && drawn.get(live)) ?? []
  },
}

/** The symbol under a pixel of the 3D view. */
export function hitSymbol3d(sx: number, sy: number): MapHit | undefined {
  // Searched from the end, because of overlapping symbols the one drawn last lies on top.
  const spot = spots.findLast(({ at, radius }) => Math.hypot(at[0] - sx, at[1] - sy) <= radius + 4)
  return spot && { kind: 'sym', ref: spot.ref }
}

import type { LonLat } from '../../core/basics/geodesy'
import { DEM } from '../../core/state/dem'
import type { Extent } from '../../core/state/records'

/** Cells by which a clipped area grows, so that neighbours leave no seam between them. */
const CLIP_DILATE = 3

/** A point in fractional cells of a grid. */
type GridPoint = [column: number, row: number]

/** The cell that a boundary point falls on, in whatever units the DEM's extent has. */
export function toCells(
  { cols, rows }: DEM,
  { xll, yll, xur, yur }: Extent,
  [x, y]: LonLat,
): GridPoint {
  return [((x - xll) / (xur - xll)) * cols, ((yur - y) / (yur - yll)) * rows]
}

/** Where the outlines cross the middle of each row, not yet in order. */
function crossings(rings: GridPoint[][], h: number): number[][] {
  const found: number[][] = Array.from({ length: h }, () => [])
  for (const ring of rings) {
    let [x1, y1] = ring.at(-1)!
    for (const [x2, y2] of ring) {
      const first = Math.max(0, Math.ceil(Math.min(y1, y2) - 0.5))
      const end = Math.min(h, Math.ceil(Math.max(y1, y2) - 0.5))
      for (let j = first; j < end; j++) {
        found[j].push(x1 + ((j + 0.5 - y1) / (y2 - y1)) * (x2 - x1))
      }
      x1 = x2
      y1 = y2
    }
  }
  return found
}

/** Marks the cells whose middle lies inside, by the even-odd rule over all rings together. */
export function rasterizePolygon(rings: GridPoint[][], w: number, h: number): Uint8Array {
  const mask = new Uint8Array(w * h)
  for (const [j, row] of crossings(rings, h).entries()) {
    row.sort((a, b) => a - b)
    for (let n = 0; n + 1 < row.length; n += 2) {
      const first = Math.max(0, Math.ceil(row[n] - 0.5))
      const last = Math.min(w - 1, Math.floor(row[n + 1] - 0.5))
      if (last >= first) mask.fill(1, j * w + first, j * w + last + 1)
    }
  }
  return mask
}

/** Grows marks along lines of `length` cells that are `stride` apart in the mask. */
function growLine(
  mask: Uint8Array,
  grown: Uint8Array,
  start: number,
  length: number,
  stride: number,
) {
  let marked = Number.NEGATIVE_INFINITY
  for (let n = 0; n < length + CLIP_DILATE; n++) {
    if (n < length && mask[start + n * stride]) marked = n
    const cell = n - CLIP_DILATE
    if (cell >= 0 && marked >= cell - CLIP_DILATE) grown[start + cell * stride] = 1
  }
}

/** Marks every cell with a marked one in the square of `CLIP_DILATE` cells around it. */
function growMask(mask: Uint8Array, w: number, h: number): Uint8Array {
  const wide = new Uint8Array(mask.length)
  for (let j = 0; j < h; j++) growLine(mask, wide, j * w, w, 1)
  const grown = new Uint8Array(mask.length)
  for (let i = 0; i < w; i++) growLine(wide, grown, i, h, w)
  return grown
}

export interface Clipped {
  dem: DEM
  /** Number of cells that belong to the area. */
  inside: number
}

/** Empties all cells outside the rings. A grid without georeference has no inside. */
export function emptyOutside(dem: DEM, rings: LonLat[][], name: string, source: string): Clipped {
  const { cols, rows } = dem
  const geo = dem.geoInfo()!
  const inCells = rings.map((ring) => ring.map((point) => toCells(dem, geo, point)))
  const mask = growMask(rasterizePolygon(inCells, cols, rows), cols, rows)
  const data = new Float32Array(dem.data.length)
  let inside = 0
  for (let n = 0; n < data.length; n++) {
    inside += mask[n]
    data[n] = mask[n] ? dem.data[n] : Number.NaN
  }
  return { dem: new DEM(cols, rows, data, { ...dem, name, source }), inside }
}

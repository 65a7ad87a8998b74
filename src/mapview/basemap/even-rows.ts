import { latOfPx, pxOfLat } from '../../core/basics/geodesy'
import { lerp } from '../../core/basics/numbers'
import { h } from '../../core/markup/element'

/** From this zoom on tiles are so low that their rows are as good as even. */
const FINE = 9

/**
 * A tile of the basemap as it lies on terrain, whose rows all take the same degrees of latitude. Those of tiles
 * take fewer towards the poles: coasts would lie hundreds of kilometres beside those of the terrain.
 */
export function withEvenRows(
  tile: HTMLImageElement,
  y: number,
  z: number,
): HTMLImageElement | HTMLCanvasElement {
  if (z >= FINE) return tile
  const { naturalWidth: width, naturalHeight: height } = tile
  const world = 2 ** z
  const [north, south] = [latOfPx(y, world), latOfPx(y + 1, world)]
  const rowAt = (n: number) => (pxOfLat(lerp(north, south, n / height), world) - y) * height
  const even = h('canvas', { width, height })
  const pen = even.getContext('2d')!
  for (let n = 0; n < height; n++) {
    pen.drawImage(tile, 0, rowAt(n), width, rowAt(n + 1) - rowAt(n), 0, n, width, 1)
  }
  return even
}

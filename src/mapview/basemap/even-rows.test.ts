/*
 * Paints the upper half of a tile and checks that evening its rows moves the lower edge of the
 * paint to where its latitude belongs.
 */
import { expect, test } from 'vitest'
import { h } from '../../core/markup/element'
import { withEvenRows } from './even-rows'

test('a parallel in a tile lies on that of the terrain', async () => {
  // The tile reaches from 66.51° N to 40.98° N, and its middle lies at 55.78° N.
  const drawn = h('canvas', { width: 256, height: 256 })
  drawn.getContext('2d')!.fillRect(0, 0, 256, 128)
  const tile = new Image()
  tile.src = drawn.toDataURL()
  await tile.decode()
  const even = withEvenRows(tile, 2, 3) as HTMLCanvasElement
  const { data } = even.getContext('2d')!.getImageData(0, 0, 1, 256)
  const above = data.filter((alpha, n) => n % 4 === 3 && alpha > 127).length
  // The edge belongs at 256 * 10.73 / 25.53, about row 107.6; the tile as it came would give 128.
  expect(Math.abs(above - (256 * (66.51 - 55.78)) / (66.51 - 40.98))).toBeLessThan(1.5)
})

import { mk } from '../../core/markup/element'
import { ringsOf } from './country'
import { albers } from './projection'
import { type Point, ringPath } from './rings'
import { type Pen, write } from './scene'
import { SUB_SIZE } from './sub-area-labels'

/** Islands that the data has many times larger, so that they are seen on the map of the country. */
const ENLARGED: { name: string; at: Point }[] = [
  { name: '钓鱼岛', at: albers(123.475, 25.745) },
  { name: '赤尾屿', at: albers(124.558, 25.922) },
]

/** How far their rings lie from their places at most, in kilometres. */
const NEAR = 20

const isEnlarged = (ring: Point[]) =>
  ENLARGED.some(({ at }) => ring.some(([x, y]) => Math.hypot(x - at[0], y - at[1]) < NEAR))

/** Path data of an area of Taiwan without these islands: `paintSmallIslands` marks them instead. */
export const withoutSmallIslands = (d: string) =>
  ringPath(ringsOf(d).filter((ring) => !isEnlarged(ring)))

/** Marks them on the map of their province, where they would be as large as Penghu. */
export function paintSmallIslands(pen: Pen) {
  const { scene, px } = pen
  for (const { name, at } of ENLARGED) {
    const [cx, cy] = at
    mk('circle', { cx, cy, r: 2.5 * px, fill: '#54697f' }, scene)
    write(pen, 'al-sub', name, [cx, cy - 0.7 * SUB_SIZE * px], SUB_SIZE)
  }
}

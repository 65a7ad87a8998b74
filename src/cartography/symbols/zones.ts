/*
 * Draws land-use symbols as white line pictograms on a rounded square. `draw` turns path data into
 * a white line and `zone` sets it on the frame, which is painted in `currentColor` and so follows
 * the `color` that `symRecolour` sets.
 */
import type { PointItem } from './item'
import { CURRENT, line, WHITE } from './pen'

function zone(pictogram: string): string {
  // The frame covers 2.6 to 21.4. With half the line width added, the pictograms stay within about
  // 4.8 to 19.2, which leaves a margin.
  const frame = `<rect x="2.6" y="2.6" width="18.8" height="18.8" rx="4.6" fill="${CURRENT}"/>`
  return frame + pictogram
}

/**
 * The fixed width of 1.6 gives the set an even look; path data must suit an outline, since nothing
 * is filled.
 */
const draw = (d: string) => zone(line(d, WHITE, 1.6))

export const ZONES: PointItem[] = [
  {
    id: 'zone_home',
    name: '住宅',
    halo: true,
    svg: draw('M5.8 11.8L12 6.4l6.2 5.4M7.8 10.6v6.8h8.4v-6.8M12 17.2v-3.4'),
  },
  {
    id: 'zone_biz',
    name: '商业',
    halo: true,
    svg: draw('M7 9.4h10l.8 8H6.2zM9.4 11.6V8.4a2.6 2.6 0 0 1 5.2 0v3.2'),
  },
  {
    id: 'zone_ind',
    name: '工业',
    halo: true,
    svg: draw('M6 17.6v-6.8l4 2.6v-2.6l4 2.6V6.4h4v11.2z'),
  },
  {
    id: 'zone_edu',
    name: '文教',
    halo: true,
    svg: draw(
      'M12 8.6C10.4 7.4 8.3 7 5.8 7v9.2c2.5 0 4.6.4 6.2 1.6 1.6-1.2 3.7-1.6 6.2-1.6V7c-2.5 0-4.6.4-6.2 1.6zM12 8.6v9',
    ),
  },
  {
    id: 'zone_park',
    name: '公园绿地',
    halo: true,
    svg: draw('M12 14.4a4.4 4.4 0 1 0 0-8.8 4.4 4.4 0 0 0 0 8.8zM12 14.6v3.8M8.2 18.4h7.6'),
  },
  {
    id: 'zone_gov',
    name: '行政办公',
    halo: true,
    svg: draw('M6 9.8L12 6l6 3.8zM8 12.4v3M12 12.4v3M16 12.4v3M6 18h12'),
  },
  {
    id: 'zone_med',
    name: '医疗卫生',
    halo: true,
    svg: draw('M10 6.2h4V10h3.8v4H14v3.8h-4V14H6.2v-4H10z'),
  },
  {
    id: 'zone_hub',
    name: '交通枢纽',
    halo: true,
    svg: draw('M6.2 9h11M14.4 6.2L17.4 9l-3 2.8M17.8 15h-11M9.6 12.2l-3 2.8 3 2.8'),
  },
]

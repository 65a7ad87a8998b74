/*
 * Builds teardrop map pins as SVG markup, drawn back to front in a 24 × 24 box. The pictograms are
 * put together once when the module loads, and `pin` lays one over a drop painted in
 * `currentColor`. The plain pin has its own outline and fixed reds, which `symRecolour` replaces
 * like other colours that aren't white.
 */
import type { PointItem } from './item'
import { CURRENT, disc, line, solid, text, WHITE } from './pen'

/** The tip of every pin stands at the bottom centre, since it is set on the ground in 3D. */
function pin(pictogram: string): string {
  const drop = 'M12 21.6C10 18.6 5.6 14.6 5.6 10.6a6.4 6.4 0 1 1 12.8 0c0 4-4.4 8-6.4 11z'
  // The drop comes first, or it would cover the pictogram. A stroke width of 0 keeps its tip
  // exactly at y = 21.6.
  return solid(drop, CURRENT, 0) + pictogram
}

const CLASSIC = 'M12 21.4C9.9 18.3 5.4 14.3 5.4 10.2a6.6 6.6 0 1 1 13.2 0c0 4.1-4.5 8.1-6.6 11.2z'

const FORK_AND_KNIFE =
  line('M8.6 7.2v2.3c0 1.7 2.8 1.7 2.8 0V7.2M10 7.2v6.8', WHITE, 0.9) +
  solid('M13.6 14V7.2c1.5.6 2 2.2 2 4.2h-1V14z', WHITE, 0.7)

const BED =
  line('M7.9 7.8v5.8M7.9 12.4h8.2v1.2', WHITE, 1.1) +
  solid('M11.3 9.5h3a1.7 1.7 0 0 1 1.7 1.7h-4.7z', WHITE, 0.6) +
  disc(9.7, 10.1, 1, WHITE)

const CART =
  line('M7.4 7.4h1.3l1.3 4.9h4.8', WHITE, 1) +
  solid('M9.7 8.7h6.4l-1 2.6h-4.7z', WHITE, 0.6) +
  disc(10.6, 14, 0.9, WHITE) +
  disc(14.2, 14, 0.9, WHITE)

/**
 * Spine and text lines use `currentColor`, so they match the drop behind and look like cuts in the
 * white page.
 */
const BOOK =
  solid('M8.3 7.8h7.4v5.6H8.3z', WHITE, 0.8) +
  line('M12 7.4v6.4M9.5 9.6h.8M13.7 9.6h.8', CURRENT, 0.8)

/**
 * The windscreen and lamps are in the pin's colour; a fixed colour here would stand out until the
 * symbol is recoloured.
 */
const BUS =
  solid('M8.8 7.4h6.4v5.4H8.8z', WHITE, 1.4) +
  solid('M9.3 8.3h5.4v1.9H9.3z', CURRENT, 0.4) +
  disc(9.7, 12.1, 0.6, CURRENT) +
  disc(14.3, 12.1, 0.6, CURRENT) +
  line('M9.4 13.9h.2M14.4 13.9h.2', WHITE, 1.3)

const FLAG =
  line('M9.6 7.2v7', WHITE, 1.1) + solid('M9.9 7.3h5.4l-1.3 1.9 1.3 1.9H9.9z', WHITE, 0.5)

export const PINS: PointItem[] = [
  {
    id: 'pin',
    name: '地图钉',
    halo: true,
    svg: solid(CLASSIC, '#d92b2b', 0) + line(CLASSIC, '#8e1f1f', 0.9) + disc(12, 9.8, 2.5, WHITE),
  },
  { id: 'pin_food', name: '餐饮', halo: true, svg: pin(FORK_AND_KNIFE) },
  { id: 'pin_hotel', name: '住宿', halo: true, svg: pin(BED) },
  { id: 'pin_shop', name: '购物', halo: true, svg: pin(CART) },
  { id: 'pin_bank', name: '金融', halo: true, svg: pin(text('¥', 13.3, 7.4)) },
  { id: 'pin_edu', name: '教育', halo: true, svg: pin(BOOK) },
  { id: 'pin_health', name: '卫生', halo: true, svg: pin(line('M12 7.6v6M9 10.6h6', WHITE, 2.2)) },
  { id: 'pin_bus', name: '交通', halo: true, svg: pin(BUS) },
  { id: 'pin_place', name: '地名', halo: true, svg: pin(FLAG) },
]

/*
 * Draws the symbols of stations, posts and service points as layered SVG markup. The constants
 * join their parts back to front, and two of them are white pictograms that `sign` sets on a
 * coloured square. Recolouring turns the non-white parts into one colour, so white parts and gaps
 * must keep the shapes apart.
 */
import type { PointItem } from './item'
import { BLUE, disc, GREEN, GREY, line, RED, SAND, sign, solid, text, WATER, WHITE } from './pen'

const CLOUD = 'M7.4 20.4a4.2 4.2 0 0 1-.4-8.4 5.2 5.2 0 0 1 9.8-.8 4.6 4.6 0 0 1 .6 9.2z'

const SUN_AND_CLOUD =
  solid('M11.7 6.4A4 4 0 1 1 18.8 9.8L17.8 9.5A6.9 6.9 0 0 0 11.7 6.4z', SAND, 0) +
  line('M15.6 1.3v.01M20 3h.01M21.8 7.4h.01M11.2 3h.01', SAND, 2) +
  solid(CLOUD, BLUE, 0.6)

const STAFF_GAUGE =
  solid('M8.8 2.8h6.4v12H8.8z', BLUE) +
  line('M12 5.4h3.8M13.2 8.6h2.6M12 11.8h3.8', WHITE, 1.5) +
  line(
    'M2.4 17.6c1.6-1.3 3.2-1.3 4.8 0s3.2 1.3 4.8 0 3.2-1.3 4.8 0 3.2 1.3 4.8 0M2.4 21.4c1.6-1.3 3.2-1.3 4.8 0s3.2 1.3 4.8 0 3.2-1.3 4.8 0 3.2 1.3 4.8 0',
    WATER,
    1.8,
  )

const TRANSMITTER =
  disc(12, 8.6, 2.4, RED) +
  line('M12 11v10M8.4 21.4h7.2', GREY, 2) +
  line(
    'M7.6 4.4a6 6 0 0 0 0 8.4M16.4 4.4a6 6 0 0 1 0 8.4M4.4 1.8a10 10 0 0 0 0 13.6M19.6 1.8a10 10 0 0 1 0 13.6',
    RED,
    1.7,
  )

const BOUNDARY_STONE =
  solid('M6.6 19V6.8L12 3l5.4 3.8V19z', GREY, 1.2) +
  line('M3.4 21.2h17.2', GREY, 1.8) +
  text('界', 16.2, 9.6)

/**
 * The white stripes run past the board, from y = 5.4 to 14.2. The red outline must follow them:
 * 1.6 wide, it covers 5.2 to 14.4 and hides their ends.
 */
const BARRIER =
  solid('M3 6h18v7.6H3z', RED, 1.4) +
  solid('M6.4 5.4h3l-3.6 8.8h-3zM13.2 5.4h3l-3.6 8.8h-3zM20 5.4h1.4v3.8l-2 5h-3z', WHITE, 0.2) +
  line('M3 6h18v7.6H3z', RED, 1.6) +
  line('M6 14.4v6.8M18 14.4v6.8M3.8 21.2h4.4M15.8 21.2h4.4', GREY, 2)

/**
 * The white opening reaches below the green base, so it cuts through the bottom edge.
 */
const TENT =
  line('M10.4 2.8l1.6 2.4 1.6-2.4', GREEN, 1.6) +
  solid('M12 5.4L21.6 20.6H2.4z', GREEN) +
  solid('M12 11.2l4.4 10H7.6z', WHITE, 0.4)

const CUP =
  solid('M7 10.8h7.6v3.6a3 3 0 0 1-3 3H10a3 3 0 0 1-3-3z', WHITE) +
  line('M15 11.8h.8a1.6 1.6 0 0 1 0 3.4H15', WHITE, 1.3) +
  line('M9.2 8.2V6.6M12.4 8.2V6.6', WHITE, 1.5)

/** People are called from all sides to one place. */
const ASSEMBLY =
  disc(12, 8.6, 2, WHITE) +
  solid('M9.6 12.2h4.8l-.8 5h-3.2z', WHITE) +
  solid(
    'M4.6 4.6h3.2L4.6 7.8zM19.4 4.6v3.2l-3.2-3.2zM4.6 19.4v-3.2l3.2 3.2zM19.4 19.4h-3.2l3.2-3.2z',
    WHITE,
    0.6,
  )

export const POSTS: PointItem[] = [
  { id: 'meteo', name: '气象站', halo: true, svg: SUN_AND_CLOUD },
  { id: 'hydrology', name: '水文站', halo: true, svg: STAFF_GAUGE },
  { id: 'monitor', name: '监测点', halo: true, svg: TRANSMITTER },
  { id: 'boundary', name: '界桩', halo: true, svg: BOUNDARY_STONE },
  { id: 'checkpoint', name: '检查站', halo: true, svg: BARRIER },
  { id: 'camping', name: '营地', halo: false, svg: TENT },
  { id: 'parking2', name: '服务区', halo: true, svg: sign(BLUE, CUP) },
  { id: 'emergency', name: '应急避难场所', halo: true, svg: sign(GREEN, ASSEMBLY) },
]

/*
 * Draws the symbols of stations, ports and roads as SVG markup. Constants stack white windows and
 * details on coloured bodies; `PLANE` is bare path data that the list fills. Recolouring merges
 * grey, red and blue into one colour, so the white parts carry the detail.
 */
import type { PointItem } from './item'
import { BLUE, disc, GREY, line, RED, ring, sign, solid, WHITE } from './pen'

const TRAIN =
  solid(
    'M7.4 2.6h9.2A2.4 2.4 0 0 1 19 5v9.6a2.2 2.2 0 0 1-2.2 2.2H7.2A2.2 2.2 0 0 1 5 14.6V5a2.4 2.4 0 0 1 2.4-2.4z',
    BLUE,
  ) +
  solid('M7.4 6h9.2v4.4H7.4z', WHITE, 0.8) +
  disc(8.4, 13.7, 1.3, WHITE) +
  disc(15.6, 13.7, 1.3, WHITE) +
  line('M7.6 18.4L5 22M16.4 18.4L19 22M7 20.2h10', BLUE, 1.6)

/**
 * The second string starts with a relative `l` that continues from the point 10.4, 14 where the
 * first ends. The two can't be swapped or used alone.
 */
const PLANE =
  'M12 1.8c1 0 1.6 1.4 1.6 3v4.4l8 5v2.2l-8-2.4v4.8l2.5 1.8v1.6L12 21l-4.1 1.2v-1.6l2.5-1.8V14' +
  'l-8 2.4v-2.2l8-5V4.8c0-1.6.6-3 1.6-3z'

/**
 * The shaft's round cap starts at 6.8 - 1.1 = 5.7, just below the ring's white hole, which ends at
 * 5.5.
 */
const ANCHOR =
  ring(12, 4.2, 2.2, BLUE, 1.8) +
  line('M12 6.8v13.6M8 9.8h8', BLUE, 2.2) +
  line('M4 14.2c.5 3.8 3.8 6.4 8 6.4s7.5-2.6 8-6.4', BLUE, 2.2) +
  solid('M2 15.6l1.8-3.8 3 2.8zM22 15.6l-1.8-3.8-3 2.8z', BLUE, 0.8)

/**
 * The wheels come after the body because `ring` fills its centre white, which would otherwise be
 * hidden.
 */
const BUS =
  solid('M3.6 5h15.6a2.2 2.2 0 0 1 2.2 2v9.6H2.6V6z', BLUE) +
  solid('M4.8 7.6h3.8v3.6H4.8zM10.6 7.6h3.8v3.6h-3.8zM16.4 7.6h3v3.6h-3z', WHITE, 0.6) +
  ring(7.2, 17.6, 2, BLUE, 1.6) +
  ring(16.8, 17.6, 2, BLUE, 1.6)

const FUEL_PUMP =
  solid('M4.4 3.4h9v17.2h-9z', RED, 1.6) +
  solid('M6.4 5.8h5v4.2h-5z', WHITE, 0.8) +
  line('M14 12.6h1.6a1.8 1.8 0 0 1 1.8 1.8v3a1.7 1.7 0 0 0 3.4 0V8.6l-3.2-3.4', RED, 1.7) +
  solid('M2.8 20.6h12.2v.8H2.8z', RED)

/**
 * The cable sags to 5 + 0.75 × 7.4 = 10.55, and the hanger starts beside it at 10.8.
 */
const BRIDGE =
  line('M2 16.8h20', GREY, 2.4) +
  line('M7 4.4v16.4M17 4.4v16.4', GREY, 2.2) +
  line('M2 12.6L7 5c1.8 7.4 8.2 7.4 10 0l5 7.6M12 10.8v5', GREY, 1.4)

/**
 * The two white marks are about 0.2 long; their round caps turn them into spots on the red arm.
 */
const TOLL_GATE =
  solid('M2.6 4h9.2v1.6H2.6z', GREY) +
  solid('M3.8 7.4H10v12.4H3.8z', GREY) +
  solid('M5.4 9h3v3.4h-3z', WHITE, 0.8) +
  line('M2.6 21.2h19', GREY, 1.6) +
  line('M12.4 14.6l8.6-6', RED, 2.6) +
  line('M15.6 12.3l.2-.1M18.6 10.2l.2-.1', WHITE, 1.4)

export const TRANSPORT: PointItem[] = [
  { id: 'station', name: '火车站', halo: true, svg: TRAIN },
  { id: 'airport', name: '机场', halo: true, svg: solid(PLANE, BLUE, 0.6) },
  { id: 'port', name: '港口', halo: true, svg: ANCHOR },
  { id: 'bus', name: '汽车站', halo: true, svg: BUS },
  { id: 'fuel', name: '加油站', halo: true, svg: FUEL_PUMP },
  {
    id: 'parking',
    name: '停车场',
    halo: true,
    svg: sign(BLUE, line('M9 18V6.4h3.8a3.5 3.5 0 0 1 0 7H9', WHITE, 2.6)),
  },
  { id: 'bridge', name: '大桥', halo: false, svg: BRIDGE },
  { id: 'toll', name: '收费站', halo: true, svg: TOLL_GATE },
]

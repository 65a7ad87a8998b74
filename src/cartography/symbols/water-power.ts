/*
 * Draws the symbols of water works and power supply as SVG markup, each part laid over those
 * before it. `BOLT` is path data that the substation fills in white, and the other constants are
 * finished markup for the list. Water, walls and ground become one colour when recoloured, so gaps
 * and white lines keep them readable.
 */
import type { PointItem } from './item'
import { BLUE, BROWN, disc, GREY, line, STONE, solid, WATER, WHITE } from './pen'

const BOLT = 'M13 2.8L7.8 11.4h3.6L10.4 17l5.8-8.2h-3.8z'

/**
 * The waves end at x = 7.8, or 8.75 with their caps, short of the wall's edge at 9.5.
 */
const DAM =
  solid('M10 3.6h3.6l4.2 16.8H10z', GREY) +
  line(
    'M2 7.4c1.1-1.1 2.1-1.1 3.2 0s2 1.1 2.6.4M2 12.4c1.1-1.1 2.1-1.1 3.2 0s2 1.1 2.6.4M2 17.4c1.1-1.1 2.1-1.1 3.2 0s2 1.1 2.6.4M19.4 19.4c.9-1 1.8-1 2.8 0',
    WATER,
    1.9,
  )

const POWER_PLANT =
  solid('M6.2 8.4h11.6c-1.4 4.2-.6 8 2.6 12.8H3.6c3.2-4.8 4-8.6 2.6-12.8z', GREY) +
  line('M7.6 5.2c1.4-1.7 2.8-1.7 4.2-.6s2.8 1 4.2-.8', GREY, 1.9) +
  solid('M12.8 10.2l-3.6 5.4h2.4l-.6 3.8 4-5.6h-2.4z', WHITE, 0.4)

/**
 * The shift moves the bolt from y = 2.8–17 down to 6–20.2, inside the house. Recolouring also
 * finds shapes in nested groups, and leaves this one white.
 */
const SUBSTATION =
  solid('M12 2.6L2.8 9v12h18.4V9z', GREY, 1.2) +
  `<g transform="translate(0 3.2)">${solid(BOLT, WHITE, 0.5)}</g>`

const PYLON =
  line('M10.2 2.8L6.2 21.4M13.8 2.8l4 18.6M10.2 2.8h3.6', GREY, 1.7) +
  line('M3 7.8h18M4.6 12.4h14.8M3 7.8v1.8M21 7.8v1.8', GREY, 1.7) +
  line('M8.4 12.6l8.4 5.6M15.6 12.6l-8.4 5.6', GREY, 1.3)

const WELL =
  solid('M12 2.8L3 8.2h18z', BROWN) +
  line('M6.4 8.6v6M17.6 8.6v6', BROWN, 1.8) +
  line('M12 8.6v3.2', BROWN, 1.4) +
  solid('M4 15h16v6.2H4z', STONE) +
  line('M3.4 18.1h17.2', WHITE, 1.2)

/**
 * The banks follow the water and cover its slanting edges.
 */
const CANAL =
  solid('M5.6 9.6h12.8L15.6 17H8.4z', WATER, 0.6) +
  line('M1.8 5.8h2.4L8 18.8h8l3.8-13h2.4', GREY, 2.2) +
  line('M8.4 12.4c1.2-.9 2.4-.9 3.6 0s2.4.9 3.6 0', WHITE, 1.3)

const PUMP =
  disc(10.2, 12.6, 7.2, BLUE) +
  solid('M10.2 5.9h11v4.6h-5z', BLUE) +
  line('M4.2 21.2h12', BLUE, 1.8) +
  solid('M10.2 9l3.5 6H6.7z', WHITE, 0.8)

export const WATER_POWER: PointItem[] = [
  { id: 'dam', name: '水坝', halo: true, svg: DAM },
  { id: 'powerplant', name: '电厂', halo: true, svg: POWER_PLANT },
  { id: 'substation', name: '变电站', halo: true, svg: SUBSTATION },
  { id: 'tower', name: '输电塔', halo: false, svg: PYLON },
  { id: 'well', name: '水井', halo: true, svg: WELL },
  { id: 'canal', name: '渠道', halo: false, svg: CANAL },
  { id: 'pump', name: '泵站', halo: true, svg: PUMP },
]

/*
 * Draws the point symbols of public facilities as markup and lists them after the pins. The pieces
 * of a drawing are joined in painting order, so white details must follow the body they lie on. A
 * placed symbol may be recoloured as a whole, and then only white and the gaps between shapes
 * still tell its parts apart.
 */
import type { PointItem } from './item'
import { BLUE, BROWN, disc, GREY, line, RED, SAND, solid, WHITE } from './pen'
import { PINS } from './pins'

/**
 * The door reaches down to 21.3, past the foot of the wall at 20.8, so that no blue is left
 * beneath it.
 */
const SCHOOL =
  solid('M2.8 20.8v-7.4l5-1.6v-1.9L12 6.8l4.2 3.1v1.9l5 1.6v7.4z', BLUE) +
  solid('M12.4 2.2h4.4l-1.2 1.4 1.2 1.4h-4.4z', RED, 0.6) +
  line('M12 2.2v4', BLUE, 1.4) +
  solid('M10.6 21.3v-3.9h2.8v3.9z', WHITE, 0.6) +
  solid('M5 15.4h1.6v1.8H5zM17.4 15.4H19v1.8h-1.6z', WHITE, 0.4) +
  disc(12, 12.6, 1.6, WHITE)

/**
 * The lower part keeps 2.2 below the board along its whole upper edge: 16.6 against 14.4 in the
 * middle, 13.6 against 11.4 at x = 6. Without this gap the two would merge, as they share one
 * colour.
 */
const GRADUATION_CAP =
  solid('M12 4.2L1.8 9.3 12 14.4l10.2-5.1z', BLUE, 0.8) +
  solid('M6 13.6v3.6c0 1.5 2.7 2.8 6 2.8s6-1.3 6-2.8v-3.6l-6 3z', BLUE, 0.8) +
  line('M21 10v6.4', BLUE, 1.5)

/**
 * Three columns 2.6 wide, 6.1 apart, the second centred on x = 12.
 */
const COLUMNS = 'M4.6 11.8h2.6v6H4.6zM10.7 11.8h2.6v6h-2.6zM16.8 11.8h2.6v6h-2.6z'

const GOVERNMENT =
  solid('M12 2.6L2.6 8.2v1.4h18.8V8.2z', RED) +
  solid(COLUMNS, RED, 0.4) +
  solid('M2.8 19.8h18.4v1.4H2.8z', RED) +
  solid('M12 4.2l.7 1.5 1.6.2-1.2 1.1.3 1.6-1.4-.8-1.4.8.3-1.6-1.2-1.1 1.6-.2z', WHITE, 0.3)

const COIN =
  disc(12, 12, 9.8, SAND) +
  line('M8.2 6.8l3.8 5 3.8-5M12 11.8v6M8.4 12.3h7.2M8.4 15.2h7.2', WHITE, 1.8)

const OPEN_BOOK =
  solid(
    'M12 6.6C9.6 4.9 6.3 4.6 2.6 4.8v13c3.7-.2 7 .1 9.4 1.8 2.4-1.7 5.7-2 9.4-1.8v-13c-3.7-.2-7 .1-9.4 1.8z',
    BLUE,
  ) +
  line('M12 7.2v11.2', WHITE, 1.4) +
  line(
    'M5.2 8.6c1.5 0 2.8.2 4 .7M5.2 12c1.5 0 2.8.2 4 .7M18.8 8.6c-1.5 0-2.8.2-4 .7M18.8 12c-1.5 0-2.8.2-4 .7',
    WHITE,
    1.2,
  )

const TEMPLE =
  solid('M12 2.8C10.2 6.4 6.8 8.2 1.8 7.4l3 4h14.4l3-4C17.2 8.2 13.8 6.4 12 2.8z', BROWN) +
  solid('M5.6 13.2h12.8v5.6H5.6z', BROWN, 0.6) +
  solid('M10.4 18.8v-3.4h3.2v3.4z', WHITE, 0.6) +
  solid('M3 20.6h18v.8H3z', BROWN)

const CHURCH =
  line('M12 1.6v6M9.8 3.6h4.4', GREY, 1.7) +
  solid('M12 8.4l-4 3.4v3.4l-4.8 1.9v4.1h17.6v-4.1L16 15.2v-3.4z', GREY) +
  solid('M10.4 21.8v-3.4c0-2 3.2-2 3.2 0v3.4z', WHITE, 0.4) +
  disc(12, 13, 1.2, WHITE)

/**
 * Once recoloured, the figures differ only by their outlines, one flared and one straight.
 */
const TOILET =
  disc(6.8, 3.9, 2.2, RED) +
  solid('M5.4 7.6h2.8l3 8.2H8.9v5.4H4.7v-5.4H2.4z', RED) +
  line('M12 3v18', GREY, 1.1) +
  disc(17.3, 3.9, 2.2, BLUE) +
  solid('M14.4 7.6h5.8v6.8h-1.1v6.8h-3.6v-6.8h-1.1z', BLUE)

/**
 * One blade pointing up, its root just above the hub at (12, 9.6), about which the copies are
 * turned.
 */
const BLADE = 'M12 9.4c-1.8-2.2-1.6-5.4 0-8.2 1.2 3 1.4 6 0 8.2z'

/**
 * The mast comes first and the hub last, so that the hub covers the roots of the blades.
 */
const WIND_TURBINE =
  solid('M11.5 12.6h1l.8 9h-2.6z', GREY, 0.8) +
  [0, 120, 240]
    .map((turn) => `<g transform="rotate(${turn} 12 9.6)">${solid(BLADE, GREY, 0.6)}</g>`)
    .join('') +
  disc(12, 9.6, 1.5, GREY)

/**
 * The white lines end on the slanting sides, so they depend on the panel's shape: at y = 7.8 the
 * left side is at about 4.9 and the line starts at 4.8.
 */
const SOLAR_PANEL =
  solid('M6 4h12l3.4 11.4H2.6z', BLUE) +
  line('M10.2 4l-1 11.4M13.8 4l1 11.4M4.8 7.8h14.4M3.8 11.6h16.4', WHITE, 1.1) +
  line('M12 17v3.6M7.6 20.8h8.8', GREY, 1.8)

/**
 * Placed symbols refer to these ids. One that is no longer found is drawn as a plain circle.
 */
export const FACILITIES: PointItem[] = [
  ...PINS,
  {
    id: 'hospital',
    name: '医院',
    halo: true,
    svg: solid('M9.2 3h5.6v6.2H21v5.6h-6.2V21H9.2v-6.2H3V9.2h6.2z', RED, 1.4),
  },
  { id: 'school', name: '学校', halo: true, svg: SCHOOL },
  { id: 'univ', name: '大学', halo: true, svg: GRADUATION_CAP },
  { id: 'gov', name: '政府', halo: true, svg: GOVERNMENT },
  { id: 'bank', name: '银行', halo: true, svg: COIN },
  { id: 'library', name: '图书馆', halo: true, svg: OPEN_BOOK },
  { id: 'temple', name: '寺庙', halo: false, svg: TEMPLE },
  { id: 'church', name: '教堂', halo: false, svg: CHURCH },
  { id: 'toilet', name: '厕所', halo: true, svg: TOILET },
  { id: 'wind', name: '风电场', halo: false, svg: WIND_TURBINE },
  { id: 'solar', name: '光伏', halo: false, svg: SOLAR_PANEL },
]

import { DEM } from '../src/core/state/dem'

/** Heights in metres at places that lie so many metres east and north of the middle. */
type Land = (east: number, north: number) => number

/** Metres that a cell is wide, and degrees of longitude and latitude that it takes. */
const CELL = 50
const DEGREES = [0.0006, 0.0005]

const MIDDLE = [119, 31]

const PARTS = [
  ['西北部', '北部', '东北部'],
  ['西部', '中部', '东部'],
  ['西南部', '南部', '东南部'],
]

/** Cells from the middle to the edges of ground that isn't turned. */
const REACH = [60, 40]

/**
 * Grounds of 6 km by 4 km whose truth is known by hand: how steep they are, what lies where, and what can be
 * seen from there.
 */
export const lands = {
  /** Rises by 3 m on 10 m to the east and by 4 m to the north: by 5 m the steepest way. */
  plane: (east, north) => 2000 + 0.3 * east + 0.4 * north,
  /** The same, with the sea up to its middle. */
  coast: (east, north) => 0.3 * east + 0.4 * north,
  /** 800 m high, with slopes of 1 in 2, on a plain at 200 m. */
  cone: (east, north) => Math.max(200, 1000 - Math.hypot(east - 1200, north - 900) / 2),
  /** From north to south; its crest dips from 800 m to 500 m in the middle, and its slopes fall by 1 in 2. */
  ridge: (east, north) =>
    Math.max(200, Math.min(800, 500 + Math.abs(north) / 2) - Math.abs(east) / 2),
  /** Its floor falls to the west, by 1 in 20; its sides rise by 1 in 2. */
  valley: (east, north) => 400 + east / 20 + Math.abs(north) / 2,
  /** A block with steep sides stands in the south-west, 200 m high and 400 m wide, on ground that is level. */
  step: (east, north) =>
    Math.max(Math.abs(east + 2000), Math.abs(north + 1400)) < 201 ? 400 : 200,
} satisfies Record<string, Land>

/** Ways to lay the ground: each tells where it puts what lies so far east and north. */
export const turns = {
  'as it is': (east, north) => [east, north],
  'a quarter turned': (east, north) => [north, -east],
  mirrored: (east, north) => [-east, north],
  'turned and mirrored': (east, north) => [-north, -east],
} satisfies Record<string, (east: number, north: number) => [east: number, north: number]>

/** Ground as it was laid, with the places on it. */
export class World {
  readonly dem: DEM
  readonly #lay: (east: number, north: number) => number[]
  readonly #reach: number[]

  constructor(land: keyof typeof lands, turn: keyof typeof turns = 'as it is') {
    this.#lay = turns[turn]
    const [across, down] = this.#lay(...(REACH as [number, number])).map(Math.abs)
    this.#reach = [across, down]
    const [cols, rows] = [2 * across + 1, 2 * down + 1]
    const data = new Float32Array(cols * rows)
    for (let north = -REACH[1]; north <= REACH[1]; north++) {
      for (let east = -REACH[0]; east <= REACH[0]; east++) {
        const [x, y] = this.cell(CELL * east, CELL * north)
        data[y * cols + x] = lands[land](CELL * east, CELL * north)
      }
    }
    const [lon, lat] = [cols, rows].map((count, axis) => (count / 2) * DEGREES[axis])
    const extent = {
      xll: MIDDLE[0] - lon,
      yll: MIDDLE[1] - lat,
      xur: MIDDLE[0] + lon,
      yur: MIDDLE[1] + lat,
    }
    this.dem = new DEM(cols, rows, data, { cellSize: CELL, name: land, source: '测试', ...extent })
  }

  /** Where a way over the ground leads on the map: so many to the east and to the north. */
  way(east: number, north: number): [east: number, north: number] {
    const [x, y] = this.#lay(east, north)
    return [x, y]
  }

  lonLat(east: number, north: number): [lon: number, lat: number] {
    const [x, y] = this.#lay(east, north)
    return [MIDDLE[0] + (x / CELL) * DEGREES[0], MIDDLE[1] + (y / CELL) * DEGREES[1]]
  }

  /** What the tutor calls a place: the part of the map, and longitude and latitude. */
  name(east: number, north: number): string {
    const [x, y] = this.#lay(east, north)
    const third = (at: number, axis: number) =>
      Math.round(at / CELL / ((2 * this.#reach[axis] + 1) / 3))
    const part = PARTS[1 - third(y, 1)][1 + third(x, 0)]
    const [lon, lat] = this.lonLat(east, north)
    return `图的${part}（${lon.toFixed(4)}°E，${lat.toFixed(4)}°N）`
  }

  /** Column and row of a place that lies so many metres east and north of the middle. */
  cell(east: number, north: number): [column: number, row: number] {
    const [x, y] = this.#lay(east, north)
    return [this.#reach[0] + x / CELL, this.#reach[1] - y / CELL]
  }
}

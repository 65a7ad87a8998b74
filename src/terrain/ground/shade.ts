import type { Grid } from '../../core/state/records'

/** Where the light comes from, as a unit vector, and how much steeper slopes are shown than they are. */
interface Light {
  east: number
  north: number
  up: number
  exaggeration: number
}

function makeLight(azimuth: number, elevation: number, exaggeration: number): Light {
  const az = (azimuth * Math.PI) / 180
  const el = (elevation * Math.PI) / 180
  return {
    east: Math.sin(az) * Math.cos(el),
    north: Math.cos(az) * Math.cos(el),
    up: Math.sin(el),
    exaggeration,
  }
}

/** Brightness of a slope: `gx` rises to the east and `gy` to the south, metres a metre. */
function brightness({ east, north, up, exaggeration }: Light, gx: number, gy: number): number {
  const x = -gx * exaggeration
  const y = gy * exaggeration
  const shade = (x * east + y * north + up) / Math.sqrt(x * x + y * y + 1)
  return shade < 0 ? 0 : Math.min(shade, 1)
}

/** The shade of any cell: its own height stands in for neighbours that are missing. */
function shadeAt(grid: Grid, i: number, j: number, cellSize: number, light: Light): number {
  const { cols, rows } = grid
  const data = grid.data!
  const own = data[j * cols + i]
  if (own - own !== 0) return Number.NaN
  const west = Math.max(0, i - 1)
  const east = Math.min(cols - 1, i + 1)
  const north = Math.max(0, j - 1)
  const south = Math.min(rows - 1, j + 1)
  const height = (column: number, row: number) => {
    const value = data[row * cols + column]
    return value - value === 0 ? value : own
  }
  const columnSum = (column: number) =>
    height(column, north) + 2 * height(column, j) + height(column, south)
  const rowSum = (row: number) => height(west, row) + 2 * height(i, row) + height(east, row)
  return brightness(
    light,
    (columnSum(east) - columnSum(west)) / (8 * cellSize * (east - west)),
    (rowSum(south) - rowSum(north)) / (8 * cellSize * (south - north)),
  )
}

/** Shades a row that has others to both sides. */
function shadeRow(grid: Grid, j: number, cellSize: number, light: Light, shade: Float32Array) {
  const { cols } = grid
  const data = grid.data!
  const start = j * cols
  const scale = 1 / (16 * cellSize)
  // Sum and difference of the three heights in a column serve three cells in turn.
  let west = data[start - cols] + 2 * data[start] + data[start + cols]
  let westFall = data[start + cols] - data[start - cols]
  let middle = data[start + 1 - cols] + 2 * data[start + 1] + data[start + 1 + cols]
  let middleFall = data[start + 1 + cols] - data[start + 1 - cols]
  for (let at = start + 1; at < start + cols - 1; at++) {
    const north = data[at + 1 - cols]
    const south = data[at + 1 + cols]
    const east = north + 2 * data[at + 1] + south
    const eastFall = south - north
    const gx = east - west
    const gy = westFall + 2 * middleFall + eastFall
    west = middle
    middle = east
    westFall = middleFall
    middleFall = eastFall
    const value = brightness(light, gx * scale, gy * scale) + 0 * data[at]
    shade[at] = Number.isNaN(value) ? shadeAt(grid, at - start, j, cellSize, light) : value
  }
}

/**
 * The hillshade of a grid, 0 to 1 a cell and NaN where nothing is known, for light from `azimuth`
 * (degrees clockwise from north) at `elevation` degrees above the horizon.
 */
export function computeShade(
  grid: Grid,
  azimuth: number,
  elevation: number,
  exaggeration: number,
): Float32Array {
  const { cols, rows } = grid
  const cellSize = Math.max(1e-6, grid.cellSize || 30)
  const light = makeLight(azimuth, elevation, exaggeration)
  const shade = new Float32Array(cols * rows)
  const shadeCell = (i: number, j: number) => {
    shade[j * cols + i] = shadeAt(grid, i, j, cellSize, light)
  }
  for (let j = 0; j < rows; j++) {
    shadeCell(0, j)
    shadeCell(cols - 1, j)
    if (j > 0 && j < rows - 1) shadeRow(grid, j, cellSize, light, shade)
    else for (let i = 1; i < cols - 1; i++) shadeCell(i, j)
  }
  return shade
}

import { readFileSync } from 'node:fs'
import { albers } from '../../src/cartography/atlas/projection'
import type { Grid } from '../../src/core/state/records'

interface Station {
  x: number
  y: number
  /** Logarithm of the millimetres a year, since rain differs by factors. */
  log: number
}

function readStations(file: string): Station[] {
  const lines = readFileSync(file, 'utf8').split('\n')
  const rows = lines.filter((line) => line && !line.startsWith('#'))
  return rows.map((row) => {
    const [, lon, lat, millimetres] = row.split('\t').map(Number)
    const [x, y] = albers(lon, lat)
    return { x, y, log: Math.log2(millimetres) }
  })
}

/** Solves linear equations in place; each row holds its right side last. */
function solve(rows: Float64Array[]): number[] {
  const size = rows.length
  for (let k = 0; k < size; k++) {
    let best = k
    for (let j = k + 1; j < size; j++) if (Math.abs(rows[j][k]) > Math.abs(rows[best][k])) best = j
    ;[rows[k], rows[best]] = [rows[best], rows[k]]
    for (let j = 0; j < size; j++) {
      const factor = j === k ? 0 : rows[j][k] / rows[k][k]
      if (factor) for (let i = k; i <= size; i++) rows[j][i] -= factor * rows[k][i]
    }
  }
  return rows.map((row, k) => row[size] / row[k])
}

/** How far a surface may pass by its stations, in the unit of the distances below. */
const LOOSENESS = 0.3

const near = (a: Station, x: number, y: number) => -Math.hypot(a.x - x, a.y - y) / 100

/**
 * Interpolates between the stations by kriging, with differences that grow as the distance does.
 * Answers the estimate for any place.
 */
function surface(stations: Station[]): (x: number, y: number) => number {
  const rows = stations.map((from, j) => {
    const row = stations.map((to, i) => (i === j ? LOOSENESS : near(from, to.x, to.y)))
    return Float64Array.of(...row, 1, from.log)
  })
  rows.push(Float64Array.of(...stations.map(() => 1), 0, 0))
  const weights = solve(rows)
  return (x, y) => {
    let log = weights[stations.length]
    for (let n = 0; n < stations.length; n++) log += weights[n] * near(stations[n], x, y)
    return log
  }
}

/** Averages along lines of the grid with a bell curve; beyond the edge the last value goes on. */
function blur(
  data: Float32Array,
  length: number,
  step: number,
  lines: number,
  skip: number,
  width: number,
) {
  const reach = Math.ceil(3 * width)
  const line = new Float32Array(length)
  for (let l = 0; l < lines; l++) {
    for (let n = 0; n < length; n++) line[n] = data[l * skip + n * step]
    for (let n = 0; n < length; n++) {
      let sum = 0
      let total = 0
      for (let d = -reach; d <= reach; d++) {
        const weight = Math.exp((-d * d) / (2 * width * width))
        sum += weight * line[Math.min(length - 1, Math.max(0, n + d))]
        total += weight
      }
      data[l * skip + n * step] = sum / total
    }
  }
}

/** Kilometres over which single stations are smoothed away. */
const SMOOTHING = 59

/**
 * Annual rainfall over a place of the atlas, as the base-2 logarithm of its millimetres: the values
 * of the isohyets, each twice the one before, lie one apart.
 */
export function rainfall(file: string, rect: number[], cols: number, rows: number): Grid {
  const estimate = surface(readStations(file))
  const [x0, y0, width, height] = rect
  const cellSize = width / cols
  const data = new Float32Array(cols * rows)
  for (let j = 0; j < rows; j++) {
    for (let i = 0; i < cols; i++) {
      data[j * cols + i] = estimate(x0 + (i + 0.5) * cellSize, y0 + ((j + 0.5) / rows) * height)
    }
  }
  blur(data, cols, 1, rows, cols, SMOOTHING / cellSize)
  blur(data, rows, cols, cols, 1, SMOOTHING / cellSize)
  return { cols, rows, data, cellSize }
}

import {
  color,
  flag,
  listOf,
  name,
  number,
  pair,
  type Read,
  record,
  text,
  withDefault,
} from '../basics/read-value'

/** What the drawings on a layer have to be, so that one from outside can be shown. */

export const cell = record({ x: number, y: number })
export const pairs: Read = listOf(pair)

export const annotation = record(
  { type: text, pts: listOf(cell), color: withDefault(color, '#d92b2b'), w: number },
  { text, scale: number },
)

export const symbol = record(
  { sym: text, name },
  { x: number, y: number, poly: pairs, size: number, color, showName: flag },
)

export const elevMark = record({ x: number, y: number, e: number })

export const route = record(
  { pts: pairs, name, color: withDefault(color, '#d94f2b') },
  { off: flag },
)

export const segment = record({ ax: number, ay: number, bx: number, by: number })
const obstruction = record({
  x: number,
  y: number,
  d: number,
  e: number,
  line: number,
  over: number,
})
export const sightLine = record(
  { ax: number, ay: number, bx: number, by: number, hA: number, hB: number, blocked: flag },
  { worst: obstruction, off: flag },
)
export const offset = record({ dx: number, dy: number })

/** One for each feature of a layer, by its index: none is left out. */
export const switches = listOf((value) => value !== false)

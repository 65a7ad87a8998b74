/*
 * Turns placed names into SVG text, with the dots and leaders of the cities. For provinces and
 * cities the places are handed in, and only baselines, anchors and looks are worked out here, from
 * kilometres and from type sizes times `pen.px`. Terrain names are the exception: they are placed
 * while they are painted, so the other names must have taken their boxes before.
 */
import { mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { CN_ATLAS } from './base-data'
import {
  CITY_SIZE,
  cityRadius,
  NAME_SIZE,
  NUMBER_SIZE,
  type PlacedCity,
  type PlacedName,
  placeSteps,
  placeUnits,
  STEP_SIZE,
} from './place-names'
import { type Pen, path, write } from './scene'
import { ST } from './state'

export function paintProvinceNames(pen: Pen, names: PlacedName[]) {
  const style = ST.topic === 'climate' ? 'al-name al-name-c' : 'al-name'
  for (const { province, text, at, people } of names) {
    const [x, y] = at
    // With a number below, the name moves up by 0.72 × 11 = 7.92 design pixels: its baseline is
    // then 2.67 above the middle, and that of the number 12.18 below it.
    const raised = people ? 0.72 * NUMBER_SIZE : 0
    const baseline = y + (0.35 * NAME_SIZE - raised) * pen.px
    // Small provinces have their names beside them.
    const own = { 'data-p': province }
    write(pen, style, text, [x, baseline], NAME_SIZE, own)
    if (!people) continue
    const below = baseline + 1.35 * NUMBER_SIZE * pen.px
    write(pen, 'al-num', `${people} 万`, [x, below], NUMBER_SIZE, own)
  }
}

/** The line from a city to a name that stands away from it, to the nearest corner. */
function paintLeader(pen: Pen, { city, box }: PlacedCity) {
  // Compares twice the box's middle with twice the city's place; a box to the right is joined by
  // its left edge.
  const isRight = box.x0 + box.x1 > 2 * city.x
  const isBelow = box.y0 + box.y1 > 2 * city.y
  const corner = [isRight ? box.x0 : box.x1, isBelow ? box.y0 : box.y1]
  const dashes = `${3 * pen.px} ${2 * pen.px}`
  const line = { stroke: '#5d7085', 'stroke-dasharray': dashes, opacity: 0.75 }
  path(pen, `M${city.x},${city.y}L${corner}`, 0.7, line)
}

function paintCityName(pen: Pen, placed: PlacedCity) {
  const { city, box, isFar } = placed
  if (isFar) paintLeader(pen, placed)
  const middle = (box.x0 + box.x1) / 2
  // A name within a design pixel of straight above or below its dot is centred; any other is
  // aligned to the side that faces the dot.
  const side = Math.abs(middle - city.x) <= pen.px ? 'middle' : middle > city.x ? 'start' : 'end'
  const x = { start: box.x0 + pen.px, middle, end: box.x1 - pen.px }[side]
  const anchor = { 'text-anchor': side }
  write(pen, 'al-city', city.n, [x, box.y0 + 0.96 * CITY_SIZE * pen.px], CITY_SIZE, anchor)
  write(pen, 'al-num', `${city.v} 万`, [x, box.y1 - 1.5 * pen.px], NUMBER_SIZE, anchor)
}

/** Dots for the most populous cities, and the names that were placed. */
export function paintCities(pen: Pen, names: PlacedCity[]) {
  const { px, scene } = pen
  // Each city gets its dot, also a municipality whose name is left to its province.
  for (const city of CN_ATLAS.cities) {
    const dot = { cx: city.x, cy: city.y, r: cityRadius(city) * px }
    mk('circle', { ...dot, fill: '#1b3a5e', stroke: '#fff', 'stroke-width': 1.4 * px }, scene)
  }
  for (const name of names) paintCityName(pen, name)
}

export function paintUnits(pen: Pen, taken: Box[]) {
  const { px } = pen
  for (const { text, at, kind, size, spacing, turn } of placeUnits(px, taken)) {
    const [x, y] = at
    const look = { fill: kind === 'p' ? '#7a4a1e' : '#8a5a2b', 'letter-spacing': spacing * px }
    const turned = { transform: `rotate(${turn} ${x} ${y})` }
    write(pen, 'al-unit', text, [x, y + 0.35 * size * px], size, { ...look, ...turned })
  }
  // Not checked against `taken`: paintCountry has reserved these places before it places a name.
  for (const { text, at } of placeSteps()) {
    write(pen, 'al-step', text, [at[0], at[1] + 0.35 * STEP_SIZE * px], STEP_SIZE)
  }
}

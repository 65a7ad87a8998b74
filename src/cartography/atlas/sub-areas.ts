/*
 * Paints one province on its own, each part coloured by its population. Areas go down first, then
 * the lines to names that stand outside their areas, then names and numbers, because later SVG
 * elements cover earlier ones. Sizes of type and lines scale with `pen.px`.
 */
import { cbandOf, PLAIN } from './bands'
import { CN_ATLAS } from './base-data'
import { provinceOf } from './country'
import { popOf } from './populations'
import type { Point } from './rings'
import { type Pen, path, write } from './scene'
import { paintSmallIslands, withoutSmallIslands } from './small-islands'
import { V } from './state'
import { placeSubAreas, SUB_NUMBER_SIZE, SUB_SIZE } from './sub-area-labels'

/** Draws the province that is shown by itself: its parts, or the whole until they are there. */
export function paintSubAreas(pen: Pen) {
  const province = provinceOf(V.drilled)!
  const look = { class: 'al-own', stroke: 'rgba(84,105,127,.6)' }
  // Sorted in a copy, since `sort` would reorder the shared data. Largest first lets small parts
  // lie on top.
  const areas = [...(CN_ATLAS.sub ?? [])].sort((one, other) => other.a - one.a)
  const isTaiwan = V.drilled === '台湾省'
  const landOf = (d: string) => (isTaiwan ? withoutSmallIslands(d) : d)
  if (!areas.length) path(pen, landOf(province.d), 1, { ...look, fill: PLAIN })
  for (const { n, d } of areas) {
    const people = popOf(V.drilled, n)
    const fill = people ? cbandOf(people)[1] : PLAIN
    path(pen, landOf(d), 1, { ...look, fill, 'fill-rule': 'evenodd' })
  }
  if (isTaiwan) paintSmallIslands(pen)
  const labels = placeSubAreas(areas, (name) => popOf(V.drilled, name), pen.px)
  for (const { area, at, isFar } of labels) {
    if (isFar) path(pen, `M${area.x},${area.y}L${at}`, 0.8, { stroke: '#5d7085' })
  }
  for (const { text, at, number } of labels) {
    const [x, y] = at
    // SVG places text by its baseline, so it goes 0.36 of the type size below the middle: 10.6 ×
    // 0.36 ≈ 3.8 design pixels.
    const baseline = y + 0.36 * SUB_SIZE * pen.px
    write(pen, 'al-sub', text, at, SUB_SIZE, { y: baseline })
    const below: Point = [x, baseline + 1.1 * SUB_SIZE * pen.px]
    if (number) write(pen, 'al-num', number, below, SUB_NUMBER_SIZE)
  }
}

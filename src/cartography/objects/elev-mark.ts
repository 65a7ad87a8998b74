/*
 * Draws a height as centred letters, with a frame while it is selected, and tells whether a stage
 * pixel hits it. Drawing and hit test both start from sizeNow, so the target grows and shrinks
 * with the letters. Widths are estimated from the number of characters, not measured.
 */
import { fmtInt, ungrouped } from '../../core/basics/numbers'
import { mk } from '../../core/markup/element'
import type { ElevMark } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth, labelSize } from '../../mapview/contours/contour-labels'
import { FONT, halo } from '../../mapview/marks/style'
import { SELECTED, seenFrom, type Thing } from './things'

/** The letters are as large as those on the contour lines. */
const sizeNow = () => labelSize(S.view.k) / growth()

/** A height that the user has set on the map. */
export function markThing(mark: ElevMark, isSelected: boolean): Thing {
  const text = ungrouped(fmtInt(mark.e))
  // Two decimals keep look the same through tiny changes of zoom.
  const size = Number(sizeNow().toFixed(2))
  return {
    record: mark,
    at: [mark.x, mark.y],
    look: JSON.stringify([text, size, isSelected]),
    draw(group) {
      const middle = { 'text-anchor': 'middle', 'dominant-baseline': 'central' }
      const look = { 'font-family': FONT, 'font-size': size, 'font-weight': 500, fill: '#2b2b2b' }
      mk('text', { ...middle, ...look, ...halo(3.2) }, group).textContent = text
      if (!isSelected) return
      // Four characters at size 10 give 2.48 * 10 + 8 = 32.8; one or two fall back on the least
      // width of 1.6 sizes.
      const width = Math.max(1.6, 0.62 * text.length) * size + 8
      const place = { x: -width / 2, y: -0.8 * size, width, height: 1.6 * size, rx: 3 }
      mk('rect', { ...place, ...SELECTED }, group)
    },
  }
}

export function isOnMark(mark: ElevMark, sx: number, sy: number): boolean {
  const size = sizeNow()
  const [dx, dy] = seenFrom(mark, sx, sy)
  // Half a width, since dx counts from the centre: four characters at size 10 reach 21 pixels, a
  // little beyond the frame's 16.4.
  const reach = Math.max(1.1, 0.4 * ungrouped(fmtInt(mark.e)).length) * size + 5
  return Math.abs(dx) <= reach && Math.abs(dy) <= 0.95 * size + 4
}

import type { ObjectBox } from '../../lesson/page/object-box'

export type SnodeKind =
  'triangle' | 'diamond' | 'star' | 'pentagon' | 'bubble' | 'bracket' | 'cross'

type Point = readonly [x: number, y: number]

const at = (...point: number[]) => point.map((value) => value.toFixed(1)).join(' ')
const line = (points: Point[]) => `M${points.map((point) => at(...point)).join('L')}`
const closed = (points: Point[]) => `${line(points)}Z`

/**
 * Points around the middle of a box, clockwise from straight up. Each second one lies closer to the
 * middle when `inner` is below 1.
 */
function ringPoints({ x, y, w, h }: ObjectBox, count: number, inner = 1): Point[] {
  return Array.from({ length: count }, (_, index) => {
    const angle = (index * 2 * Math.PI) / count
    const share = index % 2 ? inner : 1
    const across = (w / 2) * share * Math.sin(angle)
    const down = (h / 2) * share * Math.cos(angle)
    return [x + w / 2 + across, y + h / 2 - down]
  })
}

/** A curly brace whose open side faces right. Its curves are soft at the ends and at the tip. */
function bracePath({ x, y, w, h }: ObjectBox): string {
  const [end, spine, tip] = [x + w, x + 0.52 * w, x + 0.3 * w]
  const bend = spine + 0.35 * (end - spine)
  const middle = y + h / 2
  const tuck = Math.min(0.1 * h, 12)
  const curve = (...points: Point[]) => `C${points.map((point) => at(...point)).join(' ')}`
  return [
    `M${at(end, y)}`,
    curve([bend, y], [spine, y + 0.1 * h], [spine, y + 0.26 * h]),
    `L${at(spine, middle - tuck)}`,
    curve([spine, middle - 4], [tip + 7, middle], [tip, middle]),
    curve([tip + 7, middle], [spine, middle + 4], [spine, middle + tuck]),
    `L${at(spine, y + 0.74 * h)}`,
    curve([spine, y + 0.9 * h], [bend, y + h], [end, y + h]),
  ].join('')
}

/** A body with round corners and a tail at its lower left, all inside the box. */
function bubblePath({ x, y, w, h }: ObjectBox): string {
  const [right, floor] = [x + w, y + 0.78 * h]
  const round = Math.min(14, 0.2 * w, 0.25 * h)
  const corner = (...to: Point) => `A${at(round, round)} 0 0 1 ${at(...to)}`
  return [
    `M${at(x + round, y)}L${at(right - round, y)}`,
    corner(right, y + round),
    `L${at(right, floor - round)}`,
    corner(right - round, floor),
    `L${at(x + 0.44 * w, floor)}L${at(x + 0.16 * w, y + h)}L${at(x + 0.24 * w, floor)}`,
    `L${at(x + round, floor)}`,
    corner(x, floor - round),
    `L${at(x, y + round)}`,
    corner(x + round, y),
    'Z',
  ].join('')
}

/** The path of each kind in a box of page pixels. */
export const outlines: Record<SnodeKind, (box: ObjectBox) => string> = {
  triangle({ x, y, w, h }) {
    return closed([
      [x + w / 2, y],
      [x + w, y + h],
      [x, y + h],
    ])
  },
  diamond: (box) => closed(ringPoints(box, 4)),
  star: (box) => closed(ringPoints(box, 10, 0.42)),
  pentagon: (box) => closed(ringPoints(box, 5)),
  bubble: bubblePath,
  bracket: bracePath,
  cross({ x, y, w, h }) {
    const [right, bottom] = [x + w, y + h]
    const strokes: [Point, Point][] = [
      [
        [x, y],
        [right, bottom],
      ],
      [
        [right, y],
        [x, bottom],
      ],
    ]
    return strokes.map(line).join('')
  },
}

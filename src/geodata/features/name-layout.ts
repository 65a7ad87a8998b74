import { clamp } from '../../core/basics/numbers'
import type { Box, FeatureLabel } from '../../core/state/records'
import { growth } from '../../mapview/contours/contour-labels'
import { lineToView } from '../../mapview/view/view'
import { type Spot, Way } from './along-line'
import { isInside, stretchInside } from './clip'
import type { FeatureLayer } from './feature-layer'
import { advance, nameStyle, SPACING } from './name-style'
import type { Shapes } from './shapes'

/** Where each letter of a name begins, in pixels from the name's place, and where its middle is. */
interface Letter extends Spot {
  middle: [x: number, y: number]
}

export interface NameLayout {
  /** The place of the name, in the units of its layer. */
  x: number
  y: number
  size: number
  letters: Letter[]
  /** The line bends too much for it, or ends too soon. */
  isForced: boolean
}

/** Pixels between a line and the name above it. */
const RISE = 2.2
/** How much two letters that follow each other may be turned, in radians. */
const MOST_TURN = 0.6

function placeLetters(text: string, weight: number, size: number, spotAt: (to: number) => Spot) {
  const steps = [...text].map((letter) => advance(letter, weight) * size)
  let to = -steps.reduce((sum, step) => sum + step, 0) / 2
  return steps.map((step): Letter => {
    const { x, y, angle } = spotAt(to + step / 2)
    to += step
    const [across, down] = [Math.cos(angle), Math.sin(angle)]
    const start = { x: x - (across * step) / 2, y: y - (down * step) / 2, angle }
    const middle: [number, number] = [x + down * size * 0.36, y - across * size * 0.36]
    return { middle, ...start }
  })
}

const widthOf = (text: string, weight: number, size: number) =>
  [...text].reduce((sum, letter) => sum + advance(letter, weight) * size, 0)

type Point = [x: number, y: number]

function lineOf({ points, starts }: Shapes, feature: number): Point[] {
  const line: Point[] = []
  for (let n = starts[feature]; n < starts[feature + 1]; n++) {
    line.push([points[2 * n], points[2 * n + 1]])
  }
  return line
}

/** Upright letters from top to bottom, beside a line that is steeper than it is flat. */
function stackLetters(
  text: string,
  weight: number,
  size: number,
  step: number,
  spotAt: (to: number) => Spot,
) {
  const letters = [...text]
  return letters.map((letter, n): Letter => {
    const { x, y, angle } = spotAt((n - (letters.length - 1) / 2) * step)
    const [across, down] = [Math.cos(angle), Math.sin(angle)]
    const away = (size / 2) * (Math.abs(across) + Math.abs(down))
    const middle: [number, number] = [x + down * away, y - across * away]
    const width = (advance(letter, weight) - SPACING) * size
    return { middle, x: middle[0] - width / 2, y: middle[1] + size * 0.36, angle: 0 }
  })
}

/** Lays a name along a line, as near to a place on it as there is room. */
function follow(name: FeatureLabel, [x, y]: Point, whole: Point[], k: number): NameLayout {
  const { text, kind } = name
  const { weight, size: plain } = nameStyle(kind)
  const size = plain * growth()
  const way = new Way(whole.map(([px, py]): Point => [(px - x) * k, (py - y) * k]))
  const wanted = way.nearest(0, 0)
  const middleFor = (length: number) =>
    way.length < length ? way.length / 2 : clamp(wanted, length / 2, way.length - length / 2)
  const width = widthOf(text, weight, size)
  const course = way.smoothAt(middleFor(width), width / 2).angle
  const [across, down] = [Math.cos(course), Math.sin(course)]
  const isSteep = Math.abs(down) > Math.abs(across)
  // So far apart that upright letters don't touch.
  const step = (size * (1 + SPACING)) / Math.abs(down)
  const length = isSteep ? text.length * step : width
  const middle = middleFor(length)
  const sign = (isSteep ? down : across) < 0 ? -1 : 1
  const spotAt = (to: number): Spot => {
    const spot = way.smoothAt(middle + sign * to, 1.2 * size)
    const angle = sign > 0 ? spot.angle : spot.angle + Math.PI
    const up = RISE * growth()
    return { x: spot.x + Math.sin(angle) * up, y: spot.y - Math.cos(angle) * up, angle }
  }
  const letters = isSteep
    ? stackLetters(text, weight, size, step, spotAt)
    : placeLetters(text, weight, size, spotAt)
  const angles = letters.map((_, n) => spotAt(((n + 0.5) / letters.length - 0.5) * length).angle)
  const turns = angles.slice(1).map((angle, n) => Math.cos(angle - angles[n]))
  const isBent = Math.min(1, ...turns) < Math.cos(MOST_TURN)
  return { x, y, size, letters, isForced: way.length < length || isBent }
}

/** A name beside its point, or about the middle of its area. */
function stand(name: FeatureLabel, [x, y]: Point, isArea: boolean): NameLayout {
  const { weight, size: plain } = nameStyle(name.kind)
  const size = plain * growth()
  const width = widthOf(name.text, weight, size)
  const right = isArea ? 0 : width / 2 + 6 * growth()
  const down = isArea ? 0.36 * size : -5 * growth()
  const spotAt = (to: number) => ({ x: right + to, y: down, angle: 0 })
  return { x, y, size, letters: placeLetters(name.text, weight, size, spotAt), isForced: false }
}

/** A name on the stretch of its line that a box holds, which the line may leave. */
function followInside(name: FeatureLabel, at: Point, line: Point[], k: number, box: Box) {
  const layout = follow(name, at, stretchInside(line, at, box), k)
  // Above a line that runs along the edge the letters lie beyond it.
  const isBeyond = layout.letters.some(
    ({ middle: [x, y] }) => !isInside(at[0] + x / k, at[1] + y / k, box),
  )
  return { ...layout, isForced: layout.isForced || isBeyond }
}

/**
 * Lays out a name for a scale in pixels a unit. Nothing when it has no place. Along a line it stays within
 * `clip`; only one that the user has set may need more room.
 */
export function layOut(
  { feat }: FeatureLayer,
  name: FeatureLabel,
  k: number,
  shapes: Shapes,
  clip: Box | undefined,
): NameLayout | undefined {
  const [left, top] = shapes.corner
  const places = lineToView(name.pts).map(([x, y]): Point => [x - left, y - top])
  if (!places.length) return undefined
  const { itemIdx = -1 } = name
  const t = feat.items[itemIdx]?.t
  if (name.point || places.length === 1) return stand(name, places[0], t === 'poly')
  const line = t === 'line' ? lineOf(shapes, itemIdx) : places
  const at = places[places.length >> 1]
  const layout = clip && followInside(name, at, line, k, clip)
  const isEnough = layout && !(layout.isForced && name.manual)
  return isEnough ? layout : follow(name, at, line, k)
}

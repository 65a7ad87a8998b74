import type { Box, Grid } from '../../core/state/records'
import { SLOPE_CLASSES } from '../../terrain/ground/slopes'
import type { Part } from './landform-words'
import { across, type Bend, type Profile, profilesOf } from './profiles'
import { placeOf, type Samples } from './samples'
import type { Top } from './tops'

/** What a piece of ground is a part of; several, when it holds more than one form. */
export type Form = Part | 'several'

/** A framed piece of ground. */
interface Piece {
  grid: Grid
  win: Box
  samples: Samples
  relief: number
  /** In degrees. */
  meanSlope: number
  /** The parts of its ground in each class of slope. */
  shares: number[]
  /** Its highs, and its lows as highs of the ground turned upside down. */
  highs: Top[]
  lows: Top[]
}

/** The share of the relief by which a high or a low has to stand out to count. */
const STANDS_OUT = 0.25

/** The share of the relief by which the ground has to bend to be more than a slope. */
const BENDS = 0.4

/** Whether the ground falls steeply, and by much of the relief at once, along half of the piece. */
function isCliff({ grid, win, relief }: Piece): boolean {
  const { cols, rows, cellSize } = grid
  const data = grid.data!
  const fall = Math.max(2 * cellSize, relief / 3) ** 2
  const [left, right] = [Math.max(1, win.x0), Math.min(cols - 2, win.x1)]
  let count = 0
  for (let j = Math.max(1, win.y0); j <= Math.min(rows - 2, win.y1); j++) {
    for (let at = j * cols + left; at <= j * cols + right; at++) {
      const dx = data[at + 1] - data[at - 1]
      const dy = data[at + cols] - data[at - cols]
      if (dx * dx + dy * dy > fall) count++
    }
  }
  return count >= Math.min(win.x1 - win.x0 + 1, win.y1 - win.y0 + 1) / 2
}

/** Whether a place lies where people have what they draw a frame around. */
const isInMiddle = (x: number, y: number) => Math.hypot(x, y) <= 0.4

/** Whether one way down from the lower of two tops leads to the other, in the middle of the piece. */
const isPassBetween = (peaks: Top[], samples: Samples) =>
  peaks.length === 2 &&
  peaks.some(({ pass }) => {
    const { x, y } = placeOf(samples, pass)
    return isInMiddle(x, y)
  })

/** Whether the ground bends in both directions, and does so in its middle. */
const bendsTwice = (first: Bend, second: Bend) =>
  second.size >= first.size / 2 &&
  first.size + second.size >= BENDS &&
  isInMiddle(first.turn, second.turn)

/** Whether the ground rises to both sides of its middle, and falls to both sides across that. */
const isPass = ({ arch, trough }: Profile, other: Profile) =>
  arch.size > trough.size ? bendsTwice(arch, other.trough) : bendsTwice(trough, other.arch)

/** Whether closed lines run around the highest place; a lesser high beside higher ground is no top. */
function isTop(peaks: Top[], heights: Float32Array): boolean {
  let highest = Number.NEGATIVE_INFINITY
  for (const height of heights) if (height > highest) highest = height
  return peaks.some(({ at }) => heights[at] === highest)
}

const SLOPES: Part[] = ['平缓地面', '缓坡', '陡坡', '很陡的坡']

/** A slope without any other form, in the classes that all of the program has. */
const slopeForm = (degrees: number) =>
  SLOPES[SLOPE_CLASSES.filter((begin) => degrees >= begin).length]

/** Whether it is flat in one part and steep in another, as at the foot of mountains: the mean is neither. */
const isUneven = ({ shares: [flat, , steep, sheer] }: Piece) => Math.min(flat, steep + sheer) >= 0.3

const bendOf = ({ arch, trough }: Profile) => Math.max(arch.size, trough.size)

export function formOf(piece: Piece): Form {
  const { samples, relief, meanSlope } = piece
  if (isCliff(piece)) return '陡崖'
  if (meanSlope < 3) return '平缓地面'
  const standing = (tops: Top[]) => tops.filter(({ rise }) => rise >= STANDS_OUT * relief)
  const peaks = standing(piece.highs)
  if (peaks.length > 2) return 'several'
  if (isPassBetween(peaks, samples)) return '鞍部'
  const profiles = profilesOf(samples)
  const largest = profiles.reduce((a, b) => (bendOf(b) > bendOf(a) ? b : a))
  const other = across(profiles, largest)
  if (isPass(largest, other)) return '鞍部'
  if (isTop(peaks, samples.heights)) return '山顶'
  if (
    isTop(
      standing(piece.lows),
      samples.heights.map((height) => -height),
    )
  )
    return '洼地'
  if (bendOf(largest) < BENDS) return isUneven(piece) ? 'several' : slopeForm(meanSlope)
  const { arch, trough } = largest
  if (Math.min(arch.size, trough.size) >= BENDS) return 'several'
  if (trough.size > arch.size) return '山谷'
  // A frame that cuts most lines around a top leaves it little to stand out by.
  return bendsTwice(arch, other.arch) && isTop(piece.highs, samples.heights) ? '山顶' : '山脊'
}

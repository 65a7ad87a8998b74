import type { Box, Grid } from '../../core/state/records'
import { SLOPE_CLASSES } from '../../terrain/relief/slopes'
import type { Part } from './landform-words'
import { placeOf, type Samples } from './samples'
import { type Axis, fitSurface } from './surface'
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
  /** Its highs, and its lows as highs of the ground turned upside down. */
  highs: Top[]
  lows: Top[]
}

/** The share of the relief that a high or a bend has to have to count. */
const COUNTS = 0.16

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

/** The form of ground with few highs and lows, which tell it by themselves. */
function byTops({ samples, relief, highs, lows }: Piece): Form | undefined {
  const standing = (tops: Top[]) => tops.filter(({ rise }) => rise >= COUNTS * relief)
  const [peaks, pits] = [standing(highs), standing(lows)]
  const isInMiddle = ({ pass }: Top) => {
    const { x, y } = placeOf(samples, pass)
    return Math.hypot(x, y) <= 0.4
  }
  // One way down leads to the other top, the second one to the edge of the piece.
  if (peaks.length === 2 && peaks.some(isInMiddle)) return '鞍部'
  const isAlone = (tops: Top[]) => tops.length === 1 && tops[0].rise >= relief / 2
  if (isAlone(peaks)) return '山顶'
  return isAlone(pits) ? '洼地' : undefined
}

/** Whether the ground falls to both sides of the middle along an arch: then it is a pass. */
function fallsBothWays({ samples, relief }: Piece, arch: Axis): boolean {
  const lowest = new Array(3).fill(Number.POSITIVE_INFINITY)
  for (const [at, height] of samples.heights.entries()) {
    const { x, y } = placeOf(samples, at)
    const along = x * arch.x + y * arch.y
    const third = along < -1 / 3 ? 0 : along > 1 / 3 ? 2 : 1
    if (height < lowest[third]) lowest[third] = height
  }
  return lowest[1] - Math.max(lowest[0], lowest[2]) > Math.max(3, 0.05 * relief)
}

/** Whether the crest of an arch has a dip in its middle: then it is a pass, too. */
function crestDips({ samples, relief }: Piece, arch: Axis): boolean {
  // With fewer samples than pieces, some would have none of the crest itself.
  if (Math.min(samples.cw, samples.ch) < 9) return false
  const crest = new Array(9).fill(Number.NEGATIVE_INFINITY)
  for (const [at, height] of samples.heights.entries()) {
    const { x, y } = placeOf(samples, at)
    const isOnCrest = Math.abs(x * arch.x + y * arch.y - arch.turn) < 0.5
    const piece = Math.floor(4.5 * (y * arch.x - x * arch.y + 1))
    if (isOnCrest && height > crest[piece]) crest[piece] = height
  }
  const ends = Math.min(Math.max(...crest.slice(0, 3)), Math.max(...crest.slice(6)))
  return ends - Math.min(...crest.slice(3, 6)) > Math.max(3, COUNTS * relief)
}

const SLOPES: Part[] = ['平缓地面', '缓坡', '陡坡', '很陡的坡']

/** A slope without any other form, in the classes that all of the program has. */
const slopeForm = (degrees: number) =>
  SLOPES[SLOPE_CLASSES.filter((begin) => degrees >= begin).length]

/** The form by the way in which the ground bends. */
function bySurface(piece: Piece): Form {
  const { axes, explained } = fitSurface(piece.samples)
  if (explained < 0.15) return 'several'
  const least = Math.max(3, COUNTS * piece.relief)
  const bends = axes.filter(({ bend, turn }) => Math.abs(bend) >= least && Math.abs(turn) <= 0.7)
  if (!bends.length) return slopeForm(piece.meanSlope)
  const [first, second] = bends.sort((a, b) => Math.abs(b.bend) - Math.abs(a.bend))
  const isArch = first.bend < 0
  if (second && isArch === second.bend < 0) return isArch ? '山顶' : '洼地'
  if (isArch && crestDips(piece, first)) return '鞍部'
  if (second && fallsBothWays(piece, isArch ? first : second)) return '鞍部'
  return isArch ? '山脊' : '山谷'
}

export function formOf(piece: Piece): Form {
  if (isCliff(piece)) return '陡崖'
  if (piece.meanSlope < 2) return '平缓地面'
  return byTops(piece) ?? bySurface(piece)
}

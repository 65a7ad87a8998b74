import type { Box, Shift } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { fittedGround } from '../../mapview/hand/fits'
import { type Plate, SIZE, scaledPlate } from './legend-plate'
import { GAP, movedFrom, type Piece, type Place, type Rect, smallness } from './pieces'

/** Between the legend and the frame of the map. */
const EDGE = 10

interface Corner {
  /** How high it may be there. */
  room: number
  /** The corner, else whichever is free. */
  placesFor(plate: Plate): [Place, ...Place[]]
  /** Which of these it will have. */
  own: number
}

/** The corner that the user has chosen. Where the north arrow has the upper right one, it stands below. */
function chosenCorner(box: Box, north?: Rect): Corner {
  const choice = S.settings.mapLegendPos
  const isThere = !!north && north.x > (box.x0 + box.x1) / 2 && north.y < (box.y0 + box.y1) / 2
  const below = choice === 'tr' && isThere ? north.y + north.h + GAP : undefined
  return {
    own: below ? 1 : 0,
    room: Math.min(box.y1 - box.y0 - 70, box.y1 - EDGE - (below ?? box.y0)),
    placesFor({ w, h }) {
      const [left, right] = [box.x0 + EDGE, box.x1 - w - EDGE]
      const [top, bottom] = [box.y0 + EDGE, box.y1 - h - EDGE]
      const lower = [
        { x: left, y: bottom },
        { x: right, y: bottom },
      ] as const
      if (choice === 'br') return [lower[1], lower[0]]
      if (choice !== 'tr') return [...lower]
      return [{ x: right, y: top }, ...(below ? [{ x: right, y: below }] : []), ...lower]
    },
  }
}

const areaOf = ({ x0, y0, x1, y1 }: Box) => Math.max(0, x1 - x0) * Math.max(0, y1 - y0)

/** The share of the land that it may cover while that is seen whole, and of the frame. */
const MOST = 0.25

/** Whether it leaves enough of the map to be seen. Everything is in pixels of the sheet. */
function leavesLand(box: Box, land: Box, { w, h }: Plate, { x, y }: Place): boolean {
  const covered = {
    x0: Math.max(x, land.x0),
    y0: Math.max(y, land.y0),
    x1: Math.min(x + w, land.x1),
    y1: Math.min(y + h, land.y1),
  }
  return areaOf(covered) <= MOST * areaOf(land) && w * h <= MOST * areaOf(box)
}

/** Where the land lies on the sheet while it is seen whole. */
function landOn(box: Box): Box {
  const ground = fittedGround()
  if (!ground) return box
  const { x0, y0, x1, y1 } = ground
  const unit = growth()
  return { x0: x0 / unit, y0: y0 / unit, x1: x1 / unit, y1: y1 / unit }
}

/** Letters of this height on a page of the plain width can be read when that is printed. */
const READABLE = 7.5

/** Sizes in which it is tried, the largest first. */
const SIZES = Array.from({ length: 30 }, (_, n) => 0.95 ** n)

/** Columns in which its rows may stand. */
const COUNTS = [1, 2, 3, 4]

/**
 * How it is tried: in more columns only when its letters can't be read in print otherwise, or it has no room
 * at all.
 */
function triesFor(size: number): [count: number, scale: number][] {
  const isReadable = (scale: number) => scale * size * SIZE >= READABLE
  return [
    ...COUNTS.flatMap((count) =>
      SIZES.filter(isReadable).map((scale): [number, number] => [count, scale]),
    ),
    ...SIZES.filter((scale) => !isReadable(scale)).flatMap((scale) =>
      COUNTS.map((count): [number, number] => [count, scale]),
    ),
  ]
}

type PlacedPlate = Plate & Pick<Piece, 'places'>

/**
 * Finds the size and the place of the legend on the finished map, with letters `size` times the plain ones. It
 * shrinks with the sheet, and further where it is too large, also where the user has moved it.
 */
export function placeLegend(
  box: Box,
  north: Rect | undefined,
  size: number,
  shift: Shift,
  layOut: (count: number) => Plate | undefined,
): PlacedPlate | undefined {
  const { room, placesFor, own } = chosenCorner(box, north)
  const land = landOn(box)
  const plates = COUNTS.map(layOut)
  let placed: PlacedPlate | undefined
  for (const [count, scale] of triesFor(size)) {
    const whole = plates[count - 1]
    if (!whole) return undefined
    const plate = scaledPlate(whole, scale * smallness())
    const places = placesFor(plate)
    const place = shift.dx || shift.dy ? movedFrom(places[0], shift) : places[own]
    placed = { ...plate, places }
    if (plate.h <= room && leavesLand(box, land, plate, place)) return placed
  }
  return placed
}

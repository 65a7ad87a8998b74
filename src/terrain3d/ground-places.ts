import { curLayer, isLayerShown } from '../core/state/layers'
import type { Segment } from '../core/state/records'
import { S } from '../core/state/state'
import type { Area, PageSize } from '../core/windows/in-sight'
import { demToScreen, viewLayer } from '../mapview/view/view'
import { viewNow } from './scene'
import { d3WorldMapper, type Point } from './sight'

/** Finds places in cells of the terrain on the page: on the map or in the 3D view, whichever is shown. */
export function groundNow({ W, H }: PageSize): ((x: number, y: number) => Point) | undefined {
  if (S.mapHidden || S.shown === 'atlas') return undefined
  if (!S.view3d) return demToScreen
  const view = viewNow(W, H)
  return view && d3WorldMapper(view)
}

/** The surroundings of pieces of the ground that are on the page; a piece is told by its corners. */
function around(pieces: Point[][], reach: number, { W, H }: PageSize): Area[] {
  const isOnPage = ([x, y]: Point) => x >= 0 && y >= 0 && x <= W && y <= H
  return pieces
    .filter((corners) => corners.every(isOnPage))
    .map((corners) => {
      const xs = corners.map(([x]) => x)
      const ys = corners.map(([, y]) => y)
      return {
        left: Math.min(...xs) - reach,
        right: Math.max(...xs) + reach,
        top: Math.min(...ys) - reach,
        bottom: Math.max(...ys) + reach,
      }
    })
}

/** The lines of profile and sight that can be seen. */
function linesNow(): Segment[] {
  const layer = curLayer()
  if (!layer || !isLayerShown(layer)) return []
  const { profile, losLine } = layer
  return [profile, losLine?.off ? undefined : losLine].filter((line) => !!line)
}

/** Pieces of the lines, each from one share of their length to another. */
function alongLines(page: PageSize, pieces: number[][], reach: number): Area[] {
  const at = groundNow(page)
  if (!at) return []
  const places = linesNow().flatMap(({ ax, ay, bx, by }) =>
    pieces.map((shares) =>
      shares.map((share) => at(ax + share * (bx - ax), ay + share * (by - ay))),
    ),
  )
  return around(places, reach, page)
}

const PIECES = 24

/** They touch each other: between them a chart would find room on the line. */
const pieces = Array.from({ length: PIECES }, (_, n) => [n / PIECES, (n + 1) / PIECES])

export const linePlaces = (page: PageSize) => alongLines(page, pieces, 2)

/** With their letters. */
export const lineEndPlaces = (page: PageSize) => alongLines(page, [[0], [1]], 17)

/** So many places of the terrain are looked at in each direction. */
const NET = 12

export function landPlaces(page: PageSize): Area[] {
  const work = viewLayer()?.work
  const at = work?.data && groundNow(page)
  if (!at) return []
  const places: Point[][] = []
  for (let j = 0.5; j < NET; j++) {
    for (let i = 0.5; i < NET; i++) {
      const [x, y] = [(i / NET) * work.cols, (j / NET) * work.rows]
      const height = work.data![Math.floor(y) * work.cols + Math.floor(x)]
      if (Number.isFinite(height)) places.push([at(x, y)])
    }
  }
  return around(places, 1, page)
}

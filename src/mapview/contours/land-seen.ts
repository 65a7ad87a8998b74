import { clamp, fmtStep, lerp } from '../../core/basics/numbers'
import { isLayerShown } from '../../core/state/layers'
import type { Box, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { type GroundKey, groundKey } from '../view/ground-key'
import { terrainName } from '../view/map-name'
import { hasTerrain, screenToDem, stageSize, viewAffine, viewLayer } from '../view/view'
import { hasHeight, isHidden, landAbove } from './land-above'

/*
 * Which terrains the map tells of. What lies beside the map or below other land has no colours and lines
 * there that a legend could explain.
 */

type Land = Layer & { work: WorkGrid }

/** So many places across and down are looked at. */
const NET = 24

/** The cells of a terrain that lie in a part of the stage; nothing when it lies beside that. */
function cellsIn({ x0, y0, x1, y1 }: Box, layer: Land): Box | undefined {
  const to = viewAffine(layer)
  if (!to) return undefined
  const { cols, rows } = layer.work
  const [left, top] = screenToDem(x0, y0)
  const [right, bottom] = screenToDem(x1, y1)
  const column = (x: number) => clamp((x - to.ox) / to.sx, 0, cols)
  const row = (y: number) => clamp((y - to.oy) / to.sy, 0, rows)
  const cells = { x0: column(left), y0: row(top), x1: column(right), y1: row(bottom) }
  return cells.x0 < cells.x1 && cells.y0 < cells.y1 ? cells : undefined
}

/** Whether any ground of a terrain is seen in these cells. */
function isSeenIn(cells: Box, layer: Land): boolean {
  const { work } = layer
  if (!work.data) return false
  const lands = landAbove(layer)
  for (let n = 0; n < NET * NET; n++) {
    const x = lerp(cells.x0, cells.x1, ((n % NET) + 0.5) / NET)
    const y = lerp(cells.y0, cells.y1, (Math.floor(n / NET) + 0.5) / NET)
    if (hasHeight(work, Math.floor(x), Math.floor(y)) && !isHidden(lands, x, y)) return true
  }
  return false
}

/** The terrains that are switched on: first the one that the view is on, then the others from the top. */
function landsShown(): Land[] {
  const first = viewLayer()
  const others = S.layers.filter((layer) => layer !== first).reverse()
  return [first, ...others].filter(
    (layer): layer is Land => hasTerrain(layer) && isLayerShown(layer),
  )
}

export function wholeStage(): Box {
  const [x1, y1] = stageSize()
  return { x0: 0, y0: 0, x1, y1 }
}

/** The terrains that are seen in a part of the stage. Where only holes are found, the first one has them. */
export function landsSeen(window = wholeStage()): Land[] {
  const lands = landsShown().flatMap((layer) => {
    const cells = cellsIn(window, layer)
    return cells ? [{ layer, cells }] : []
  })
  const seen = lands.filter(({ layer, cells }) => isSeenIn(cells, layer))
  return (seen.length ? seen : lands.slice(0, 1)).map(({ layer }) => layer)
}

/** What the colours of one terrain mean, or of several that are coloured alike. */
export interface MapKey extends GroundKey {
  /** Whose they are, where other terrain has other colours. */
  of: string
  /** By this name the user's title is kept that is for all colours of their kind. */
  kind: string
}

export const titleOf = ({ title, of }: MapKey) => (of ? `${title} · ${of}` : title)

/** More colourings than this would hide the map that they explain. */
const MOST = 3

/** Letters that a name has at most. */
const LETTERS = 12

/** Of long names the part where they begin to differ: sheets of a series often do so in the middle. */
function shorten(names: string[]): string[] {
  const differs = (letter: string, n: number) => names.some((name) => name[n] !== letter)
  const longest = names.reduce((one, other) => (other.length > one.length ? other : one))
  const first = [...longest].findIndex(differs)
  return names.map((name) => {
    const start = clamp(first - 3, 0, Math.max(0, name.length - LETTERS))
    const end = start + LETTERS
    return (start ? '…' : '') + name.slice(start, end) + (end < name.length ? '…' : '')
  })
}

/** What the colours mean that are seen on the map, and a note where the legend has no room for all. */
export function keysOfMap(window?: Box): { keys: MapKey[]; note: string } {
  const keys = new Map<string, MapKey>()
  for (const layer of landsSeen(window)) {
    const key = groundKey(layer)
    const look = JSON.stringify(key)
    const alike = keys.get(look)
    const name = terrainName(layer.name)
    if (key) keys.set(look, { ...key, kind: key.id, of: alike ? `${alike.of}、${name}` : name })
  }
  const all = [...keys.values()].map((key) => ({ ...key, id: `${key.kind}:${key.of}` }))
  if (all.length < 2) return { keys: all.map((key) => ({ ...key, of: '' })), note: '' }
  const names = shorten(all.map(({ of }) => of))
  const named = all.map((key, n) => ({ ...key, of: names[n] }))
  const left = all.length - MOST
  return { keys: named.slice(0, MOST), note: left > 0 ? `另有 ${left} 种地形颜色未列出` : '' }
}

/** The terrains whose contour lines are seen. */
export const linedLands = (window?: Box) =>
  landsSeen(window).filter(({ sub, contours }) => sub.ct && contours?.levels.length)

/** How far apart the lines of these are, each distance once: "50 m", "100 / 20 m". */
export function intervalsOf(lands: Layer[]): string {
  const intervals = lands.flatMap(({ contours }) => contours?.interval || [])
  const texts = new Set(intervals.map((interval) => fmtStep(interval, interval)))
  return texts.size ? `${[...texts].join(' / ')} m` : ''
}

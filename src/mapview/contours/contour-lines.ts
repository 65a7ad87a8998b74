import { fmtInt } from '../../core/basics/numbers'
import { clearEl, mk, setAttr } from '../../core/markup/element'
import { isLayerShown, layerG } from '../../core/state/layers'
import type { Affine, Box, ContourLevel, Contours } from '../../core/state/records'
import type { LayerSettings } from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { isIndexLevel } from '../../terrain/contours/contours'
import { screenToDem, stageSize, viewAffine } from '../view/view'
import { CT_TILES, cutIntoTiles, type Parts, partsToPath, unitsFor } from './contour-tiles'
import { levelLines } from './joined-lines'
import { cutLines } from './land-above'

/** One path: the part of a level that lies in one tile of the grid. */
interface Tile extends Box {
  path: SVGPathElement
  level: ContourLevel
  parts: Parts
  isShown: boolean
  /** The path has its text, which is written when the tile first comes into view. */
  isWritten: boolean
}

/** What stands on a map of a layer's contours. */
interface Drawing {
  group: SVGGElement
  contours: Contours
  tiles: Tile[]
  /** Pixels that a cell had when the texts were written. */
  scale: number
  /** Whole numbers in the texts for each cell. */
  units: number
  style: string
}

/** The drawings by the group that each fills. */
const drawings = new WeakMap<Element, Drawing>()

const MAX_SEGMENTS = 500000

function levelTiles(level: ContourLevel, group: SVGGElement, cols: number, rows: number): Tile[] {
  const tiles: Tile[] = []
  cutIntoTiles(levelLines(level), cols, rows).forEach((parts, at) => {
    if (!parts.length) return
    const column = at % CT_TILES
    const row = Math.floor(at / CT_TILES)
    tiles.push({
      path: mk('path', { 'vector-effect': 'non-scaling-stroke', display: 'none' }, group),
      level,
      parts,
      isShown: false,
      isWritten: false,
      x0: (column / CT_TILES) * cols,
      x1: ((column + 1) / CT_TILES) * cols,
      y0: (row / CT_TILES) * rows,
      y1: ((row + 1) / CT_TILES) * rows,
    })
  })
  return tiles
}

/** Makes the paths of new contours. Sets too dense to read or to move are refused. */
function makePaths(group: SVGGElement, contours: Contours): Drawing {
  clearEl(group)
  const drawing = { group, contours, tiles: [] as Tile[], scale: 0, units: 1, style: '' }
  if (contours.count > MAX_SEGMENTS) {
    const text = `等值线段过多（${fmtInt(contours.count)}），请增大等高距或降低计算精度`
    toast(text, 3600, true)
    return drawing
  }
  const { cols, rows } = contours.grid
  for (const level of contours.levels) {
    if (level.seg.length) drawing.tiles.push(...levelTiles(level, group, cols, rows))
  }
  return drawing
}

/** Every how many levels a line is an index line; 0 for none. */
export const indexStep = ({ ctIndex }: LayerSettings) => Math.trunc(ctIndex)

/** Lines with the ink of so many full pixels can't be told from those with that of one. */
const ONE_PIXEL = 1.15

/**
 * Width and opacity of a line. The screen draws lines up to one pixel wide many times faster than
 * wider ones, so a slightly wider line becomes a slightly darker one of one pixel.
 */
function lineStyle(width: number, opacity: number): [width: number, opacity: number] {
  const pixels = width * (window.devicePixelRatio || 1)
  if (pixels <= 1 || pixels * opacity > ONE_PIXEL) return [width, opacity]
  return [width / pixels, Math.min(1, pixels * opacity)]
}

/** Gives the lines in place the colour, width and index lines that are set. */
function restyle(drawing: Drawing, settings: LayerSettings) {
  const { ctColor: color, ctWidth: width, ctFill } = settings
  const every = ctFill ? indexStep(settings) : 0
  const style = `${color}|${width}|${every}|${window.devicePixelRatio}`
  if (style === drawing.style) return
  drawing.style = style
  const plain = lineStyle(width, 0.82)
  const heavy = lineStyle(width * 2.1, 0.95)
  setAttr(drawing.group, 'fill', 'none')
  setAttr(drawing.group, 'stroke', color)
  setAttr(drawing.group, 'stroke-linecap', 'round')
  setAttr(drawing.group, 'stroke-linejoin', 'round')
  for (const { path, level } of drawing.tiles) {
    const isHeavy = isIndexLevel(drawing.contours, level.elev, every)
    const [strokeWidth, opacity] = isHeavy ? heavy : plain
    setAttr(path, 'stroke-width', +strokeWidth.toFixed(3))
    setAttr(path, 'stroke-opacity', +opacity.toFixed(3))
  }
}

/** Has all texts written anew when the zoom has left them too coarse or too fine. */
function rescale(drawing: Drawing, scale: number) {
  const units = unitsFor(scale, drawing.scale)
  if (!units) return
  drawing.scale = scale
  drawing.units = Math.max(10, units)
  setAttr(drawing.group, 'transform', `scale(${1 / drawing.units})`)
  for (const tile of drawing.tiles) tile.isWritten = false
}

/** Shows the tiles that meet the window and hides the others. */
function cullVectorContours({ tiles, scale, units }: Drawing, window: Box) {
  const minStep = Math.min(2.5, 0.75 / scale)
  for (const tile of tiles) {
    const isInView =
      tile.x1 >= window.x0 && tile.x0 <= window.x1 && tile.y1 >= window.y0 && tile.y0 <= window.y1
    if (isInView && !tile.isWritten) {
      const { points } = levelLines(tile.level)
      tile.path.setAttribute('d', partsToPath(points, tile.parts, units, minStep))
      tile.isWritten = true
    }
    if (isInView === tile.isShown) continue
    tile.isShown = isInView
    setAttr(tile.path, 'display', isInView ? null : 'none')
  }
}

/** What the stage shows of a layer, in the layer's own cells, with a margin on every side. */
export function shownWindow(to: Affine, margin: number): Box {
  const [W, H] = stageSize()
  const [left, top] = screenToDem(-margin * W, -margin * H)
  const [right, bottom] = screenToDem((1 + margin) * W, (1 + margin) * H)
  return {
    x0: (left - to.ox) / to.sx,
    y0: (top - to.oy) / to.sy,
    x1: (right - to.ox) / to.sx,
    y1: (bottom - to.oy) / to.sy,
  }
}

/** Brings the lines of a layer in step with its data, its settings and the view. */
function updateContours(layer: Layer) {
  const group = layerG(layer, 'ct')
  const to = viewAffine(layer)
  if (!group || !to) return
  let drawing = drawings.get(group)
  if (!layer.contours) {
    if (drawing) clearEl(group)
    drawings.delete(group)
    return
  }
  if (drawing?.contours !== layer.contours) {
    drawing = makePaths(group, layer.contours)
    drawings.set(group, drawing)
  }
  restyle(drawing, layer.settings)
  rescale(drawing, S.view.k * to.sx)
  cutLines(layer, drawing.units)
  cullVectorContours(drawing, shownWindow(to, 0.12))
}

/** Draws the contours of a layer from scratch. Every exact frame does it where they are new. */
export function buildVectorContours(layer: Layer) {
  const group = layerG(layer, 'ct')
  if (!group) return
  drawings.delete(group)
  updateContours(layer)
}

/** Brings the contours of all layers shown up to date. */
export function drawContours() {
  for (const layer of S.layers) {
    if (isLayerShown(layer) && layer.sub.ct) updateContours(layer)
  }
}

import { plateOf } from '../../cartography/around/legend-plate'
import { announce, on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $, h, mk } from '../../core/markup/element'
import { onStage } from '../../core/state/easel'
import { curLayer, isLayerShown } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import type { Grid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { elementsOnPage, standAbove } from '../../core/windows/in-sight'
import { toast } from '../../core/windows/messages'
import { isPicturing } from '../../lesson/pictures/picture-pages'
import { slideOf } from '../../lesson/records/state'
import { growth } from '../../mapview/contours/contour-labels'
import { mapInnerBox } from '../../mapview/hand/fits'
import type { ScreenPainter } from '../../mapview/screen/screen-layer'
import type { GroundKey } from '../../mapview/view/ground-key'
import type { Rgb } from '../../terrain/ground/schemes'
import { borrowFlatMap, returnFlatMap } from './flat-map'

/** Colours of slopes in degrees; those between are mixed, and steeper ones are as the last. */
const COLOURS: [degrees: number, colour: Rgb][] = [
  [0, [46, 204, 113]],
  [15, [241, 196, 15]],
  [30, [230, 126, 34]],
  [50, [231, 76, 60]],
]

/** How much of the ground they cover, up to 255: it is still to be seen. */
const ALPHA = 140

function colourOf(degrees: number): Rgb {
  const next = COLOURS.findIndex(([end]) => degrees < end)
  if (next < 0) return COLOURS.at(-1)![1]
  const [[from, low], [to, high]] = [COLOURS[next - 1], COLOURS[next]]
  const part = (degrees - from) / (to - from)
  return low.map((channel, c) => Math.round(channel + (high[c] - channel) * part)) as Rgb
}

/** Steps of the colour table for each metre that the ground rises in a metre, and their number. */
const FINENESS = 1024
const STEPS = 4 * FINENESS

/** The colours by steepness as whole pixels, the lowest byte first: looking up beats reckoning. */
const table = Uint32Array.from({ length: STEPS + 1 }, (_, step) => {
  const [red, green, blue] = colourOf((Math.atan(step / FINENESS) * 180) / Math.PI)
  return ((ALPHA << 24) | (blue << 16) | (green << 8) | red) >>> 0
})

/** One pixel a cell; clear where no slope is known. */
export function slopePixels(grid: Grid): Uint32Array {
  const { cols, rows } = grid
  const data = grid.data!
  const cellSize = grid.cellSize || 30
  const pixels = new Uint32Array(cols * rows)
  for (let j = 0; j < rows; j++) {
    const north = j ? -cols : 0
    const south = j < rows - 1 ? cols : 0
    const down = FINENESS / (((south - north) / cols || 1) * cellSize)
    for (let i = 0; i < cols; i++) {
      const at = j * cols + i
      const west = i ? -1 : 0
      const east = i < cols - 1 ? 1 : 0
      const dx = ((data[at + east] - data[at + west]) * FINENESS) / ((east - west || 1) * cellSize)
      const dy = (data[at + south] - data[at + north]) * down
      const step = Math.sqrt(dx * dx + dy * dy) + 0 * data[at]
      if (step >= 0) pixels[at] = table[step < STEPS ? (step + 0.5) | 0 : STEPS]
    }
  }
  return pixels
}

/** The picture of each work grid: new terrain, or another page, has its own. */
const pictures = new WeakMap<Grid, HTMLCanvasElement>()

function pictureOf(grid: Grid): HTMLCanvasElement {
  const known = pictures.get(grid)
  if (known) return known
  const { cols: width, rows: height } = grid
  const picture = h('canvas', { width, height })
  const pixels = new Uint8ClampedArray(slopePixels(grid).buffer as ArrayBuffer)
  picture.getContext('2d')!.putImageData(new ImageData(pixels, width, height), 0, 0)
  pictures.set(grid, picture)
  return picture
}

/** The page whose map has them, by its id: each is looked at by itself. */
let coloured: string | undefined

const pageNow = () => slideOf()?.id ?? ''

const isOn = () => coloured === pageNow()

/** In 3D they aren't seen. */
export const hasSlopeColours = () => isOn() && !S.view3d

const showsSlopes = (layer: Layer): layer is Layer & { work: Grid } =>
  isOn() && onStage() && layer === curLayer() && !!layer.work?.data

/** The wrapper by which the current layer shows its slopes on the stage. */
export const withSlopes =
  (below: (layer: Layer) => HTMLCanvasElement | undefined) => (layer: Layer) =>
    showsSlopes(layer) ? pictureOf(layer.work) : below(layer)

const STEEPEST = COLOURS.at(-1)![0]

const slopeKey: GroundKey = {
  id: 'slope',
  title: '坡度 (°)',
  ramp: COLOURS.map(([degrees, colour]) => [degrees / STEEPEST, colour]),
  marks: ['0', String(STEEPEST / 2), `${STEEPEST} 以上`],
  isOverGround: true,
}

/** The wrapper by which the legends explain those colours. */
export const withSlopeKey = (below: (layer: Layer) => GroundKey | undefined) => (layer: Layer) =>
  showsSlopes(layer) && isLayerShown(layer) ? slopeKey : below(layer)

/** Pixels of a plain page between the key and the edges of the map. */
const MARGIN = { left: 14, below: 30 }

/** How far the left column reaches over the page: in class "工具" brings it there. */
const columnEdge = () =>
  isInClass() ? Math.max(0, ...elementsOnPage($('leftRail')).map(({ right }) => right)) : 0

/** Explains the colours on the map itself where no legend does: in class, and in pictures of pages. */
export const slopeKeyOnMap: ScreenPainter = {
  name: 'key of the slope colours',
  ofStage: true,
  paint(group, { W, H }) {
    const layer = curLayer()
    const hasLegend = S.mapMode ? S.settings.mapLegend : !isInClass() && !isPicturing()
    if (hasLegend || !layer || !showsSlopes(layer) || !isLayerShown(layer)) return
    const unit = growth()
    const { w, h: height, draw } = plateOf({ keys: [slopeKey], notes: [] }, [], 1, 1)!
    const { x0, y1 } = S.mapMode ? mapInnerBox(W, H) : { x0: 0, y1: H }
    const left = Math.max(x0, columnEdge()) + MARGIN.left * unit
    const bottom = y1 - MARGIN.below * unit
    const home = { left, right: left + w * unit, top: bottom - height * unit, bottom }
    const place = standAbove(home, { W, H })
    draw(mk('g', { transform: `translate(${place.left} ${place.top}) scale(${unit})` }, group))
  },
}

function switchOff() {
  coloured = undefined
  returnFlatMap('slopes')
}

/** Colours the ground by its slope, or no longer. */
export function tolSlopeToggle() {
  if (hasSlopeColours()) {
    switchOff()
    toast('坡度着色已关闭', 1600)
  } else {
    if (!S.work?.data) return toast('先载入 DEM 数据', 2400)
    coloured = pageNow()
    borrowFlatMap('slopes')
    toast('坡度着色已开启（绿=缓 黄=中 红=陡）', 2800)
  }
  redraw()
}

/** What was coloured when the class began. */
let prepared: { coloured?: string } | undefined

/** How the ground is looked at in class returns when that ends. */
function followClass() {
  if (isInClass()) prepared ??= { coloured }
  else if (prepared) {
    coloured = prepared.coloured
    prepared = undefined
  }
}

/** The page that was seen last, by its id. */
let seen: string | undefined

/** A page that is turned to in class is seen as it was prepared. */
function followPage() {
  if (prepared && pageNow() !== seen) coloured = prepared.coloured
  seen = pageNow()
}

export function startSlopeColours() {
  on('mode', followClass)
  new ResizeObserver(() => isInClass() && hasSlopeColours() && redraw()).observe($('leftRail'))
  on('page', followPage)
  // They cover the ground that a viewshed tints, and their green is another one.
  on('viewshed', () => {
    if (!isOn()) return
    switchOff()
    announce('class tool')
  })
}

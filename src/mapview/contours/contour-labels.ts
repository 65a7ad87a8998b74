import { clamp, fmtStep, ungrouped } from '../../core/basics/numbers'
import { clearEl, mk } from '../../core/markup/element'
import { stageWidth } from '../../core/state/easel'
import { curLayer, isLayerShown, labelG, settingsNow } from '../../core/state/layers'
import type { Affine, Box } from '../../core/state/records'
import { settingsWith } from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { isIndexLevel } from '../../terrain/contours/contours'
import { labelKey, labelPlace } from '../../terrain/grid/regrid'
import { textBox } from '../marks/annotations'
import { FONT, halo, TOOL_BLUE } from '../marks/style'
import { screenToDem, stageSize, viewAffine } from '../view/view'
import { indexStep, shownWindow } from './contour-lines'
import { choosePlaces, type LabelPlace, placesOnLevel, replacesAny } from './label-places'
import { isHidden, landAbove, landKey } from './land-above'

/** A drawn elevation number, at a place in its layer's cells. */
export interface ContourLabel extends LabelPlace {
  /** Names the label in the layer's `labHidden`. */
  key: string
  text: string
}

/** What stands on a map of a layer's numbers. */
interface Drawing {
  group: SVGGElement
  /** What they were laid out for: with another signature they no longer serve. */
  signature: string
  labels: ContourLabel[]
  /** Pixels that the letters had when they were laid out. */
  size: number
  /** Pixels that a cell had then. */
  scale: number
}

/** The drawings by the group that each fills. */
const drawings = new WeakMap<Element, Drawing>()

/** With more lines than this only the index lines carry numbers, unless these are one or two. */
const MANY_LEVELS = 12
const FEW_INDEX_LEVELS = 2
/** Pixels between the middles of two numbers, at the plain sizes. */
const DISTANCE = 66

/** A stage of this width and less has the plain sizes; a wider one, as in class, larger letters. */
export const PLAIN_WIDTH = 960

/** How much larger than on a plain stage letters and symbols are. */
export const growth = () => Math.max(1, stageWidth() / PLAIN_WIDTH)

/** Height of the letters on screen for a scale in pixels a cell. */
export function labelSize(scale: number): number {
  const plain = 11 / Math.max(0.5, Math.log2(scale / growth() + 1.4))
  return clamp(plain, 9, 13) * growth()
}

const widthOf = (text: string, size: number) => text.length * size * 0.58

/** What folders above have put on the map, in the view's units: numbers keep off it, too. */
export const alsoTaken: (() => Box[])[] = []

/** What the teacher has written on the map, in the view's units. Numbers keep off it. */
function writtenTexts(): Box[] {
  return S.layers.flatMap((layer) => {
    const to = isLayerShown(layer) && layer.sub.anno ? viewAffine(layer) : null
    const texts = layer.annotations.filter(({ type, pts }) => type === 'text' && pts.length)
    return to ? texts.map((text) => carryBox(textBox(text), to)) : []
  })
}

function carryBox({ x0, y0, x1, y1 }: Box, { ox, oy, sx, sy }: Affine): Box {
  return { x0: ox + sx * x0, y0: oy + sy * y0, x1: ox + sx * x1, y1: oy + sy * y1 }
}

/** Whether a number of a width in pixels hides nothing when its middle is there in the view. */
function isClear(x: number, y: number, width: number, taken: Box[]): boolean {
  const reach = width / 2 / S.view.k
  const isOver = ({ x0, y0, x1, y1 }: Box) =>
    x > x0 - reach && x < x1 + reach && y > y0 - reach && y < y1 + reach
  return !taken.some(isOver)
}

function layOut(layer: Layer, to: Affine, size: number, taken: Box[]) {
  const scale = S.view.k * to.sx
  const around = shownWindow(to, 0.6)
  const contours = layer.contours!
  const lands = landAbove(layer)
  const live = contours.levels.filter((level) => level.seg.length)
  const numberOf = (e: number) => fmtStep(e, contours.base, contours.interval)
  // Older lessons have commas in them, and remember by its place which number was deleted.
  const roomOf = (e: number) => widthOf(numberOf(e), size)
  const every = indexStep(layer.settings)
  const main = live.filter(({ elev }) => isIndexLevel(contours, elev, every))
  const areFew = main.length > 0 && main.length <= FEW_INDEX_LEVELS
  const levels = (live.length <= MANY_LEVELS || areFew ? live : main)
    .map((level) => placesOnLevel(level, contours.grid, roomOf(level.elev) / scale))
    .map((places) =>
      places.filter(
        ({ x, y }) =>
          x >= around.x0 &&
          x <= around.x1 &&
          y >= around.y0 &&
          y <= around.y1 &&
          !isHidden(lands, x, y),
      ),
    )
  const most = clamp(Math.floor(2.4 * live.length), 8, 70)
  const distance = (DISTANCE * growth()) / scale
  const isFree = ({ x, y, e }: LabelPlace) =>
    isClear(to.ox + to.sx * x, to.oy + to.sy * y, roomOf(e), taken)
  const choose = (from: LabelPlace[][], standing?: LabelPlace[]) =>
    choosePlaces(from, shownWindow(to, 0), distance, most, standing)
  // Chosen as if none were deleted or covered: the others stay where they are.
  const chosen = choose(levels)
  const covered = new Set(chosen.filter((place) => !isFree(place)).map(({ e }) => e))
  const elsewhere = levels.map((places) =>
    places.filter((place) => covered.has(place.e) && isFree(place)),
  )
  const labels = choose(elsewhere, chosen.filter(isFree)).map((place) => ({
    ...place,
    key: labelKey(place.e, place.x, place.y),
    text: ungrouped(numberOf(place.e)),
  }))
  const deleted = Object.keys(layer.labHidden ?? {})
  return labels.filter(
    (label) =>
      !deleted.includes(label.key) && !replacesAny(label, deleted.map(labelPlace), distance),
  )
}

/** A dashed frame around the selected number, which pictures leave out. */
function drawFrame(
  group: SVGGElement,
  { x, y, text, angle }: ContourLabel,
  { size, scale }: Drawing,
) {
  const width = (text.length * size * 0.68 + 6) / scale
  const height = (1.7 * size) / scale
  const look = {
    rx: 2 / scale,
    fill: 'none',
    stroke: TOOL_BLUE,
    'stroke-width': 1.2 / scale,
    'stroke-dasharray': `${4 / scale} ${3 / scale}`,
    'data-ui': 1,
  }
  const place = { x: x - width / 2, y: y - height / 2, width, height }
  mk('rect', { ...place, ...look, transform: `rotate(${angle.toFixed(1)} ${x} ${y})` }, group)
}

function drawLabel(group: SVGGElement, { x, y, text, angle }: ContourLabel) {
  const turned = { x, y, transform: `rotate(${angle.toFixed(1)} ${x} ${y})` }
  mk('text', turned, group).textContent = text
}

function draw(drawing: Drawing) {
  const { group, labels, size, scale } = drawing
  clearEl(group)
  const letters = mk(
    'g',
    {
      'font-family': FONT,
      'font-size': size / scale,
      'font-weight': 500,
      'text-anchor': 'middle',
      'dominant-baseline': 'central',
      fill: '#2b2b2b',
      ...halo(3.2 / scale),
    },
    group,
  )
  for (const label of labels) {
    drawLabel(letters, label)
    if (label.key === selectedKey()) drawFrame(group, label, drawing)
  }
}

function selectedKey(): string | undefined {
  const { selObj } = S
  return selObj?.kind === 'ctlab' ? (selObj.ref as ContourLabel).key : undefined
}

/** Settings that lines and numbers are drawn by. */
const STROKES = settingsWith('strokes')

/** Changes when the numbers in place no longer serve: a new zoom, a quarter of the stage further. */
function signature(layer: Layer, scale: number, taken: Box[]): string {
  const [W, H] = stageSize()
  const [left, top] = screenToDem(0, 0)
  return [
    layer.contours?.revision,
    ...STROKES.map((id) => layer.settings[id]),
    Math.round(Math.log2(scale) * 48),
    Math.round((left * S.view.k) / (W / 4)),
    Math.round((top * S.view.k) / (H / 4)),
    `${W}x${H}`,
    Object.keys(layer.labHidden ?? {}).join(),
    growth(),
    selectedKey(),
    JSON.stringify(taken),
    landKey(landAbove(layer)),
  ].join('|')
}

function hide(group: SVGGElement) {
  if (drawings.delete(group)) clearEl(group)
}

function renderLayerLabels(layer: Layer, taken: Box[]) {
  const group = labelG(layer)
  if (!group) return
  const { sub, contours } = layer
  const isOn = isLayerShown(layer) && sub.ct && sub.lab && contours
  const to = isOn && settingsNow().ctLabels ? viewAffine(layer) : null
  if (!to) return hide(group)
  const scale = S.view.k * to.sx
  const sign = signature(layer, scale, taken)
  if (layer._labSig && drawings.get(group)?.signature === sign) return
  const size = labelSize(scale)
  const labels = layOut(layer, to, size, taken)
  const drawing = { group, signature: sign, labels, size, scale }
  drawings.set(group, drawing)
  layer._labSig = sign
  draw(drawing)
}

/** Lays out the elevation numbers of every layer that needs it. */
export function renderLabels() {
  const taken = [...writtenTexts(), ...alsoTaken.flatMap((boxes) => boxes())]
  for (const layer of S.layers) renderLayerLabels(layer, taken)
}

/** The elevation number of the current layer under a stage pixel. */
export function hitCtLabel(
  sx: number,
  sy: number,
): { kind: 'ctlab'; ref: ContourLabel } | undefined {
  const layer = curLayer()
  const group = layer && labelG(layer)
  const drawing = group && drawings.get(group)
  const to = layer && viewAffine(layer)
  if (!drawing || !to) return undefined
  const [X, Y] = screenToDem(sx, sy)
  const x = (X - to.ox) / to.sx
  const y = (Y - to.oy) / to.sy
  const ref = drawing.labels.findLast((label) => {
    const turn = (label.angle * Math.PI) / 180
    const dx = x - label.x
    const dy = y - label.y
    const along = dx * Math.cos(turn) + dy * Math.sin(turn)
    const across = dy * Math.cos(turn) - dx * Math.sin(turn)
    const reach = (widthOf(label.text, drawing.size) / 2 + 4) / drawing.scale
    return Math.abs(along) <= reach && Math.abs(across) <= (0.85 * drawing.size) / drawing.scale
  })
  return ref && { kind: 'ctlab', ref }
}

import { clamp } from '../../core/basics/numbers'
import { mk } from '../../core/markup/element'
import { boxOf, type ObjectBox } from '../../lesson/page/object-box'
import { type DrawObject, OBJECT_FONT, withPresets } from '../../lesson/records/objects'
import { axisFor } from './axis'
import { type ChartKind, type ChartObject, type Item, itemsOf } from './record'

export const presets = {
  kind: 'bar' as ChartKind,
  title: '',
  bg: '#ffffff',
  titleColor: '#1b2a22',
  letters: 1,
}

/** In a new chart they are as large as in a new table: the last row reads them. */
export const NEW_LETTERS = 1.75

/** A colour for each item that a chart can have: neighbours are easily told apart. */
const PALETTE = [
  ...['#2E8B5E', '#3C78C8', '#E0A030', '#B85C5C', '#7A5EA8', '#4AA3A3'],
  ...['#8FBF4D', '#D97FB0', '#8A6A45', '#5B6B7F', '#E8734A', '#B5A642'],
]

export const FIRST_COLOR = PALETTE[0]

/** Colour of the words and numbers at the axes. */
const LABELS = '#5d6f63'

interface Frame extends ObjectBox {
  /** Size of letters, from which the smaller ones follow. */
  fs: number
  /** What they may shrink to where they have no room. */
  least: number
  pad: number
  top: number
  bottom: number
}

type Look = ChartObject & typeof presets

function frameOf(box: ObjectBox, { title, letters }: Look): Frame {
  const { y, w, h } = box
  const least = clamp(w / 34, 8, 15)
  const fs = least * letters
  const pad = Math.max(8, 0.045 * w)
  return {
    ...box,
    fs,
    least,
    pad,
    top: y + pad + (title ? 1.8 * fs : 0),
    bottom: y + h - pad - 1.4 * fs,
  }
}

type Words = Record<string, string | number>

function write(group: Element, text: string, place: Words) {
  mk('text', { 'font-family': OBJECT_FONT, ...place }, group).textContent = text
}

/** Width of a text in letters of size 1: Chinese ones are as wide as high. */
const widthOf = (text: string) =>
  [...text].reduce((sum, letter) => sum + (letter > '\u2e7f' ? 1 : 0.58), 0)

/** Where the disc of a pie and the rows of its names lie, three in a row. */
function layOutPie({ y, w, h, least, fs: wanted, pad, top }: Frame, count: number) {
  const rows = Math.ceil(count / 3)
  // Many names are smaller: they leave most of the room to the pie.
  const row = clamp((0.4 * (y + h - pad - top)) / rows, least + 3, wanted + 3)
  const fs = row - 3
  const bottom = y + h - pad - row * rows
  const radius = Math.max(10, Math.min((bottom - top - fs) / 2, w / 2 - 2 * pad))
  return { fs, row, bottom, radius, cy: (top + bottom - fs) / 2 }
}

/** The part of the card's height that the disc of a pie takes, before title and names grow. */
const DISC = 0.48

/** The frame of a pie with the largest letters that leave its disc the room. */
function frameOfPie(box: ObjectBox, look: Look, count: number): Frame {
  let frame = frameOf(box, look)
  const radius = Math.min((DISC * box.h) / 2, box.w / 2 - 2 * frame.pad)
  for (let { letters } = look; letters > 1 && layOutPie(frame, count).radius < radius; ) {
    letters = Math.max(1, letters - 0.05)
    frame = frameOf(box, { ...look, letters })
  }
  return frame
}

function drawPie(group: Element, items: Item[], frame: Frame) {
  const { x, w, least, pad } = frame
  const { fs, row, bottom, radius, cy } = layOutPie(frame, items.length)
  const cx = x + w / 2
  const slot = (w - 2 * pad) / 3
  const names = items.map(({ label }) => label.slice(0, 8))
  const fitting = (slot - 1.4 * fs) / Math.max(1, ...names.map(widthOf))
  const letters = clamp(fitting, 0.82 * least, 0.82 * fs)
  const total = items.reduce((sum, { value }) => sum + Math.max(0, value), 0) || 1
  const line = { stroke: '#fff', 'stroke-width': 1 }
  let angle = 0
  items.forEach(({ value }, at) => {
    const share = Math.max(0, value) / total
    const fill = PALETTE[at]
    const edge = (turn: number) =>
      `${(cx + radius * Math.sin(turn)).toFixed(2)},${(cy - radius * Math.cos(turn)).toFixed(2)}`
    const end = angle + share * 2 * Math.PI
    if (share > 0.9999) mk('circle', { cx, cy, r: radius, fill, ...line }, group)
    else if (share > 0.0001) {
      const arc = `A${radius},${radius} 0 ${share > 0.5 ? 1 : 0} 1 ${edge(end)}`
      mk('path', { d: `M${cx},${cy}L${edge(angle)}${arc}Z`, fill, ...line }, group)
    }
    angle = end
    const left = x + pad + (at % 3) * slot
    const base = bottom + row * (Math.floor(at / 3) + 1)
    const size = 0.8 * fs
    mk('rect', { x: left, y: base - size, width: size, height: size, rx: 1, fill }, group)
    const place = { x: left + 1.1 * fs, y: base - 0.1 * fs, 'font-size': letters }
    write(group, names[at], { ...place, fill: '#3b4a42' })
  })
}

interface Labels {
  texts: string[]
  size: number
  /** Labels without room beside each other stand in turn in as many rows; more than fit are left out. */
  step: number
  rows: number
}

const ROWS = 2

/** Sets the labels below the axis so that none lies on another. */
function setLabels(items: Item[], slot: number, { fs, least }: Frame): Labels {
  const texts = items.map(({ label }) => label.slice(0, 6))
  const widest = Math.max(1, ...texts.map(widthOf)) + 0.3
  const usual = 0.78 * fs
  // Slightly smaller letters keep all in one row, and longer names in two.
  const fitting = slot / widest
  const size =
    fitting > 0.85 * usual ? Math.min(usual, fitting) : clamp(ROWS * fitting, 0.78 * least, usual)
  const step = Math.ceil((widest * size) / slot - 1e-9)
  return { texts, size, step, rows: Math.min(step, ROWS) }
}

/** Writes them from the first row on, whose base line is `y`. */
function writeLabels(
  group: Element,
  { texts, size, step, rows }: Labels,
  middle: Place,
  y: number,
) {
  texts.forEach((text, at) => {
    const row = at % step
    if (row >= rows) return
    const place = { x: middle(at), y: y + row * 1.2 * size, 'font-size': size }
    write(group, text, { ...place, 'text-anchor': 'middle', fill: LABELS })
  })
}

type Place = (value: number) => number

function drawAxes(group: Element, look: Look, items: Item[], frame: Frame) {
  const { x, w, fs, pad, top } = frame
  const { low, high, ticks, digits } = axisFor(items.map(({ value }) => value))
  const numbers = ticks.map((tick) => tick.toFixed(digits).replace(/^-0(\.0+)?$/, '0'))
  const left = x + pad + Math.max(1.8 * fs, Math.max(...numbers.map(widthOf)) * 0.72 * fs + 3)
  const width = x + w - pad - left
  const slot = width / Math.max(1, items.length)
  const labels = setLabels(items, slot, frame)
  const bottom = frame.bottom - (labels.rows - 1) * 1.2 * labels.size
  const height = Math.max(10, bottom - top)
  const heightOf = (value: number) => bottom - ((value - low) / (high - low)) * height
  ticks.forEach((tick, at) => {
    const y = heightOf(tick)
    const stroke = Math.abs(tick) < 1e-9 ? 'rgba(20,40,70,.40)' : 'rgba(20,40,70,.10)'
    mk('line', { x1: left, x2: left + width, y1: y, y2: y, stroke }, group)
    const place = { x: left - 3, y: y + 0.25 * fs, 'font-size': 0.72 * fs }
    write(group, numbers[at], { ...place, 'text-anchor': 'end', fill: LABELS })
  })
  const middle = (at: number) => left + slot * (at + 0.5)
  if (look.kind === 'line') drawLine(group, look, items, middle, heightOf)
  else drawBars(group, look, items, middle, heightOf, clamp(0.62 * slot, 4, 54))
  writeLabels(group, labels, middle, bottom + 1.05 * fs)
}

function drawBars(
  group: Element,
  { color }: Look,
  items: Item[],
  middle: Place,
  heightOf: Place,
  width: number,
) {
  items.forEach(({ value }, at) => {
    const [y, end] = [heightOf(Math.max(0, value)), heightOf(Math.min(0, value))]
    const box = { x: middle(at) - width / 2, y, width, height: end - y, rx: 2 }
    mk('rect', { ...box, fill: color || FIRST_COLOR }, group)
  })
}

function drawLine(group: Element, { color }: Look, items: Item[], middle: Place, heightOf: Place) {
  const stroke = color || PALETTE[1]
  const points = items.map(({ value }, at) => [middle(at), heightOf(value)])
  const line = { fill: 'none', stroke, 'stroke-width': 2.2 }
  const ends = { 'stroke-linejoin': 'round', 'stroke-linecap': 'round' }
  mk('polyline', { points: points.join(' '), ...line, ...ends }, group)
  for (const [cx, cy] of points) {
    mk('circle', { cx, cy, r: 2.6, fill: '#fff', stroke, 'stroke-width': 1.6 }, group)
  }
}

export const drawChart: DrawObject<ChartObject> = (group, chart, W, H) => {
  const look = withPresets(chart, presets)
  const box = boxOf(chart, W, H)
  const { x, y, w, h } = box
  const edge = { stroke: 'rgba(20,40,70,.14)', 'stroke-width': 1 }
  mk('rect', { x, y, width: w, height: h, rx: 6, fill: look.bg, ...edge }, group)
  const items = itemsOf(chart)
  const isPie = look.kind === 'pie'
  const frame = isPie ? frameOfPie(box, look, items.length) : frameOf(box, look)
  const { fs, least, pad } = frame
  if (look.title) {
    const place = { x: x + w / 2, y: y + pad + 1.15 * fs, 'text-anchor': 'middle' }
    write(group, look.title, {
      ...place,
      'font-size': clamp((w - 2 * pad) / widthOf(look.title), least, fs),
      'font-weight': 700,
      fill: look.titleColor,
    })
  }
  if (isPie) drawPie(group, items, frame)
  else drawAxes(group, look, items, frame)
}

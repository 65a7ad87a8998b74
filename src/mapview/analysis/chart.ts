import { clamp, fmtStep } from '../../core/basics/numbers'
import { multiples, roundStep } from '../../core/basics/round-steps'
import { clearEl, mk } from '../../core/markup/element'

/** A chart of heights over a distance: its drawing and where its plot stands in it, in pixels. */
export interface Chart {
  drawing: SVGSVGElement
  left: number
  top: number
  width: number
  height: number
  /** The place of a distance, and of a height, both in metres. */
  x(distance: number): number
  y(elevation: number): number
}

export interface ChartFrame {
  /** Size of the whole drawing. */
  width: number
  height: number
  margins: { left: number; right: number; top: number; bottom: number }
  /** Metres from the start at the left and right end of the plot. */
  distances: [from: number, to: number]
  /** Metres at the bottom and top of the plot. */
  heights: [low: number, high: number]
}

export function chartText(
  host: Element,
  text: string,
  place: { x: number; y: number; anchor?: 'start' | 'middle' | 'end'; class?: string },
): SVGTextElement {
  const { x, y, anchor = 'middle' } = place
  const element = mk('text', { x, y, 'text-anchor': anchor }, host)
  if (place.class) element.setAttribute('class', place.class)
  element.textContent = text
  return element
}

/** Pixels that the lines of an axis keep apart at least, so that their figures have room. */
const ROOM = { height: 18, distance: 72 }

const stepFor = ([from, to]: number[], pixels: number, room: number) =>
  roundStep(to - from || 1, clamp(pixels / room, 1, 8))

/** Lines across the plot at round heights, each with its height. */
function drawHeights({ drawing, left, width, height, y: place }: Chart, heights: number[]) {
  const step = stepFor(heights, height, ROOM.height)
  for (const elevation of multiples(heights[0], heights[1], step)) {
    const y = place(elevation)
    mk('line', { x1: left, x2: left + width, y1: y, y2: y, class: 'grid' }, drawing)
    chartText(drawing, fmtStep(elevation, step), { x: left - 6, y: y + 3.5, anchor: 'end' })
  }
}

/** Lines up the plot at round distances, each with its distance: on long lines in kilometres. */
function drawDistances(
  { drawing, left, top, width, height, x: place }: Chart,
  distances: number[],
) {
  const step = stepFor(distances, width, ROOM.distance)
  const [unit, name] = distances[1] > 2000 && step >= 100 ? [1000, 'km'] : [1, 'm']
  for (const distance of multiples(distances[0], distances[1], step)) {
    const x = place(distance)
    mk('line', { x1: x, x2: x, y1: top, y2: top + height, class: 'grid' }, drawing)
    const text = `${fmtStep(distance / unit, step / unit)} ${name}`
    const right = left + width + 12
    const at = x + 24 > right ? ({ x: right, anchor: 'end' } as const) : { x }
    chartText(drawing, text, { ...at, y: top + height + 12 })
  }
}

/** Empties a drawing and gives it the axes of a chart, with round figures. */
export function openChart(drawing: SVGSVGElement, frame: ChartFrame): Chart {
  const { margins, distances, heights } = frame
  clearEl(drawing)
  drawing.classList.add('chart')
  drawing.setAttribute('viewBox', `0 0 ${frame.width} ${frame.height}`)
  const { left, top } = margins
  const width = Math.max(10, frame.width - left - margins.right)
  const height = Math.max(10, frame.height - top - margins.bottom)
  const across = width / (distances[1] - distances[0] || 1)
  const up = height / (heights[1] - heights[0] || 1)
  const chart: Chart = {
    drawing,
    left,
    top,
    width,
    height,
    x: (distance) => left + (distance - distances[0]) * across,
    y: (elevation) => top + (heights[1] - elevation) * up,
  }
  drawHeights(chart, heights)
  drawDistances(chart, distances)
  return chart
}

interface Sample {
  d: number
  e: number
}

/** The ground as a line with the area below it. It is broken where no height is known. */
export function drawGround(host: Element, chart: Chart, samples: Sample[], name: string) {
  const bottom = chart.top + chart.height
  let run: string[] = []
  let start = 0
  let last = 0
  const close = () => {
    if (run.length > 1) {
      const line = `M${run.join('L')}`
      const area = `${line}L${last.toFixed(1)},${bottom}L${start.toFixed(1)},${bottom}Z`
      mk('path', { d: area, class: `${name}-area` }, host)
      mk('path', { d: line, class: `${name}-line` }, host)
    }
    run = []
  }
  for (const { d, e } of samples) {
    if (!Number.isFinite(e)) {
      close()
      continue
    }
    last = chart.x(d)
    if (!run.length) start = last
    run.push(`${last.toFixed(1)},${chart.y(e).toFixed(1)}`)
  }
  close()
}

/** Lowest and highest known height; infinite when none is. */
export function heightRange(samples: Sample[]): [low: number, high: number] {
  let low = Number.POSITIVE_INFINITY
  let high = Number.NEGATIVE_INFINITY
  for (const { e } of samples) {
    if (e < low) low = e
    if (e > high) high = e
  }
  return [low, high]
}

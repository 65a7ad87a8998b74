/*
 * Draws as SVG what is set on the current layer: the selected box, the observer, the sight line,
 * the queried point and the profile line. A painter gets that layer as `live` and draws nothing
 * when the layer or its own field is missing. Places are turned from cells into stage pixels by
 * demToScreen at each drawing, then handed to small helpers that append shapes to the group. What
 * is appended later covers what came before, so the order of calls within a painter matters.
 */
import { mk } from '../../core/markup/element'
import { onStage } from '../../core/state/easel'
import type { Cell, Segment } from '../../core/state/records'
import { type Layer, S, type Tool } from '../../core/state/state'
import { PF_MAIN } from '../analysis/profile'
import { growth } from '../contours/contour-labels'
import { sightLook } from '../marks/sight-look'
import { BLOCKED, FONT, halo, TOOL_BLUE } from '../marks/style'
import { demToScreen } from '../view/view'
import type { ScreenPainter } from './screen-layer'

interface Letters {
  size?: number
  weight?: number
  /** Width of the white edge. */
  edge?: number
  anchor?: 'start' | 'middle' | 'end'
}

let pen: CanvasRenderingContext2D | undefined

/** How wide a text is drawn. */
export function widthOf(text: string, size: number, weight = 400): number {
  // One canvas context is made at the first call and kept for all later ones, so the font has to
  // be set before each measurement.
  pen ??= document.createElement('canvas').getContext('2d')!
  // The weight defaults to 400 here but to 600 in markText: whoever measures a text must pass the
  // weight it is drawn with, or the width won't fit.
  pen.font = `${weight} ${size}px ${FONT}`
  return pen.measureText(text).width
}

/** A short text in stage pixels with a white halo. */
export function markText(
  group: SVGGElement,
  x: number,
  y: number,
  text: string,
  fill: string,
  { size = 11, weight = 600, edge = 3, anchor = 'start' }: Letters = {},
) {
  const look = {
    'font-family': FONT,
    'font-size': size,
    'font-weight': weight,
    'text-anchor': anchor,
    fill,
    ...halo(edge),
  }
  mk('text', { x, y, ...look }, group).textContent = text
}

/** A text beside a place, so many pixels of a plain stage away. It grows with the page. */
function nameBeside(
  group: SVGGElement,
  [x, y]: [number, number],
  [dx, dy]: [number, number],
  text: string,
  fill: string,
) {
  // Offset and letters grow by the same factor: at a growth of 2, an offset of [10, -9] becomes
  // [20, -18] and the size 22.
  const scale = growth()
  const letters = { size: 11 * scale, edge: 3 * scale }
  markText(group, x + dx * scale, y + dy * scale, text, fill, letters)
}

type Look = Record<string, string | number>

function cross(group: SVGGElement, [x, y]: [number, number], arm: number, look: Look) {
  const d = `M${x - arm} ${y}H${x + arm}M${x} ${y - arm}V${y + arm}`
  mk('path', { d, fill: 'none', ...look }, group)
}

function disc(group: SVGGElement, [cx, cy]: [number, number], r: number, look: Look) {
  mk('circle', { cx, cy, r, ...look }, group)
}

/** A line between two places of the map, in a white casing that sets it off from the ground. */
function casedLine(group: SVGGElement, { ax, ay, bx, by }: Segment, color: string, look: Look) {
  // Each pair from demToScreen turns into "x,y" inside the template, which gives a path such as
  // M10,20L30,40.
  const line = { d: `M${demToScreen(ax, ay)}L${demToScreen(bx, by)}`, 'stroke-linecap': 'round' }
  // Read as a number because the casing is derived from it: `look` must bring a stroke-width, or
  // the casing gets NaN. A line of 2.4 gets a casing of 5.2, which leaves 1.4 of white on either
  // side.
  const width = Number(look['stroke-width'])
  // The casing takes no dashes from `look`, so a dashed line lies on an unbroken white band. It
  // must be appended before the line, which it would cover otherwise.
  mk('path', { ...line, stroke: 'rgba(255,255,255,.88)', 'stroke-width': 2 * width + 0.4 }, group)
  mk('path', { ...line, stroke: color, ...look }, group)
}

/** Whether a tool is at hand that may change the layer. */
const holds = (tool: Tool, layer?: Layer) => onStage() && S.tool === tool && !layer?.locked

/** The ends of a line. While its tool can drag them they are handles, which pictures leave out. */
function drawEnds(
  group: SVGGElement,
  { ax, ay, bx, by }: Segment,
  { color, ink = color, isHeld }: { color: string; ink?: string; isHeld: boolean },
) {
  const ends: [string, number, number][] = [
    ['A', ax, ay],
    ['B', bx, by],
  ]
  // The `data-ui` mark is what copyVectors looks for when it strips a copied layer for a picture.
  const handle = { fill: '#fff', stroke: color, 'stroke-width': 2.2, 'data-ui': 1 }
  for (const [letter, x, y] of ends) {
    const at = demToScreen(x, y)
    // Drawn even under a handle: once the handle is stripped from a picture, this disc still marks
    // the end.
    disc(group, at, 3.6, { fill: color, stroke: '#fff', 'stroke-width': 1.2 })
    if (isHeld) {
      disc(group, at, 6.5, handle)
      disc(group, at, 2.1, { fill: color, 'data-ui': 1 })
    }
    nameBeside(group, at, [10, -9], letter, ink)
  }
}

export const boxMark: ScreenPainter = {
  name: 'box selection',
  ofStage: true,
  paint(group, { live }) {
    if (!live?.boxSel) return
    const { x0, y0, x1, y1 } = live.boxSel
    // The corners may be stored in either order. Sorting them keeps width and height from going
    // negative, which an SVG rect can't draw.
    const [left, top] = demToScreen(Math.min(x0, x1), Math.min(y0, y1))
    const [right, bottom] = demToScreen(Math.max(x0, x1), Math.max(y0, y1))
    const look = { fill: 'rgba(26,111,212,.07)', stroke: TOOL_BLUE, 'stroke-width': 1.4 }
    const place = { x: left, y: top, width: right - left, height: bottom - top }
    mk('rect', { ...place, ...look, 'stroke-dasharray': '6 4', 'data-ui': 1 }, group)
  },
}

export const observerMark: ScreenPainter = {
  name: 'observer',
  paint(group, { live }) {
    if (!live?.observer) return
    const at = demToScreen(live.observer.x, live.observer.y)
    disc(group, at, 7, { fill: 'rgba(26,111,212,.18)', stroke: TOOL_BLUE, 'stroke-width': 1.6 })
    disc(group, at, 2.4, { fill: TOOL_BLUE })
    nameBeside(group, at, [11, -8], '观察点', '#0f4c8c')
  },
}

export const sightMark: ScreenPainter = {
  name: 'line of sight',
  paint(group, { live }) {
    const line = live?.losLine
    // A line that is switched off stays on the layer but is not drawn.
    if (!line || line.off) return
    const { color, worst } = sightLook(live)
    casedLine(group, line, color, { 'stroke-width': 2.4 })
    // Appended after the line and before the ends, so this mark covers the line, while an end
    // close by covers the mark.
    if (worst) {
      const at = demToScreen(worst.x, worst.y)
      disc(group, at, 6, { fill: 'rgba(255,255,255,.9)', stroke: BLOCKED, 'stroke-width': 2 })
      cross(group, at, 8, { stroke: BLOCKED, 'stroke-width': 1.4 })
    }
    // `holds` is true only on the stage, with this tool chosen and the layer not locked; otherwise
    // the ends are plain discs.
    drawEnds(group, line, { color, isHeld: holds('los', live) })
  },
}

export const queryMark: ScreenPainter = {
  name: 'queried point',
  paint(group, { live }) {
    if (!live?.queryPt) return
    const at = demToScreen(live.queryPt.x, live.queryPt.y)
    const look = { fill: 'none', stroke: '#d92b2b', 'stroke-width': 1.4 }
    cross(group, at, 9, look)
    disc(group, at, 5, look)
  },
}

export const newSightMark: ScreenPainter = {
  name: 'line of sight being drawn',
  ofStage: true,
  paint(group, { live }) {
    const line = live?.losPending
    if (!line) return
    casedLine(group, line, TOOL_BLUE, { 'stroke-width': 2.2, 'stroke-dasharray': '7 5' })
    for (const at of [demToScreen(line.ax, line.ay), demToScreen(line.bx, line.by)]) {
      disc(group, at, 5.5, { fill: '#fff', stroke: TOOL_BLUE, 'stroke-width': 2 })
    }
  },
}

function hoverMark(group: SVGGElement, { x, y }: Cell) {
  const at = demToScreen(x, y)
  disc(group, at, 5, { fill: 'none', stroke: PF_MAIN, 'stroke-width': 2 })
  disc(group, at, 1.8, { fill: PF_MAIN })
}

export const profileMark: ScreenPainter = {
  name: 'profile line',
  paint(group, { live }) {
    // A pending profile takes the place of the finished one, so the two are never shown together;
    // its dashes tell them apart.
    const line = live?.profilePend ?? live?.profile
    if (!line) return
    const dash: Look = live?.profilePend ? { 'stroke-dasharray': '6 4' } : {}
    casedLine(group, line, PF_MAIN, { 'stroke-width': 2.4, ...dash })
    // Drawn before the ends, so that a handle stays on top when the hovered place comes close to
    // it.
    if (live?.pfHover) hoverMark(group, live.pfHover)
    const isHeld = holds('profile', live)
    drawEnds(group, line, { color: PF_MAIN, ink: '#5b21b6', isHeld })
  },
}

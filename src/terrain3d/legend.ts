import { fmtInt } from '../core/basics/numbers'
import { h } from '../core/markup/element'
import { isWholePage } from '../core/state/easel'
import { type Area, type PageSize, standAbove } from '../core/windows/in-sight'
import { growth } from '../mapview/contours/contour-labels'
import { FONT } from '../mapview/marks/style'
import { heightKey } from '../mapview/view/ground-key'
import { colourAt } from '../terrain/ground/height-colours'
import type { Level } from './levels'
import { type Overlay, type OverlayPainter, write } from './overlay'
import { inkOf, type Scene } from './renderer'
import { sceneNow } from './scene'

const MARGIN = 12
const ROW = 18
const GAP = 12
/** Width of a colour and its distance to the text. */
const SWATCH = 18
/** Stands for the ground of satellite pictures. */
const PHOTO = '#47533f'

const THEMES = {
  dark: {
    panel: 'rgba(10,18,26,.52)',
    edge: 'rgba(255,255,255,.10)',
    title: 'rgba(238,245,251,.95)',
    text: 'rgba(240,246,252,.94)',
    foot: 'rgba(186,202,218,.75)',
  },
  light: {
    panel: 'rgba(255,255,255,.88)',
    edge: 'rgba(20,30,40,.10)',
    title: '#2c3a4c',
    text: '#3b4859',
    foot: '#6b7787',
  },
}

let pen: CanvasRenderingContext2D | undefined

/** How wide a text of the legend is drawn. */
function widthOf(text: string): number {
  pen ??= h('canvas').getContext('2d')!
  pen.font = `500 11px ${FONT}`
  return pen.measureText(text).width
}

/** Heights of the title, of the colours with their values, and of the note at the bottom. */
const TITLE = 27
const RAMP = 29
const FOOT = 21

const NAME = '等高线'

/**
 * Puts the contour lines into rows, as wide as the picture allows, and finds the room for all. It is
 * in pixels of a plain stage, `unit` screen pixels each.
 */
function layOut({ view, look, levels, satellite }: Scene) {
  const note = `垂直夸张 ×${view.exaggeration.toFixed(1)}　正交投影（无透视变形）`
  const least = Math.max(200, widthOf(note) + 2 * MARGIN)
  const lines = look.hasLines ? levels : []
  const indent = MARGIN + widthOf(NAME) + GAP
  const widths = lines.map(({ v }) => SWATCH + widthOf(String(v)))
  const need = widths.reduce((sum, width) => sum + width + GAP, indent)
  const unit = growth()
  const width = Math.min(view.W / unit - 2 * MARGIN, Math.max(least, need))
  const top = satellite ? TITLE : TITLE + RAMP
  let x = indent
  let row = 0
  const items = lines.map((level, n) => {
    if (x > indent && x + widths[n] > width - MARGIN) {
      x = indent
      row++
    }
    const item = { level, x, y: top + ROW * (row + 0.5) }
    x += widths[n] + GAP
    return item
  })
  const height = top + (lines.length ? ROW * (row + 1) : 0) + FOOT
  const bottom = view.H - MARGIN * unit
  const home = {
    left: MARGIN * unit,
    right: (MARGIN + width) * unit,
    top: bottom - height * unit,
    bottom,
  }
  return { unit, items, note, width, height, place: standAbove(home, view) }
}

/** Where it is in the 3D view, or in a picture of that. */
export function legend3dPlace({ W, H }: PageSize): Area[] {
  const scene = isWholePage() && sceneNow(W, H)
  return scene ? [layOut(scene).place] : []
}

const css = (color: number[]) => `rgb(${color.map(Math.round)})`

/** The colours of the ground, with the heights that they stand for below. */
function drawRamp({ pen, work, colours }: Overlay, width: number, color: string) {
  const [left, right] = [MARGIN, width - MARGIN]
  const key = heightKey(work, colours)
  const shades = pen.createLinearGradient(left, 0, right, 0)
  for (const [position, colour] of key.ramp) shades.addColorStop(position, css(colour))
  pen.fillStyle = shades
  pen.fillRect(left, TITLE, right - left, 9)
  const [low, middle, high] = key.marks
  const letters = { size: 10.5, weight: 500, color }
  write(pen, low, [left, TITLE + 17], { ...letters, align: 'left' })
  write(pen, high, [right, TITLE + 17], { ...letters, align: 'right' })
  if (key.hasShore) write(pen, middle, [(left + right) / 2, TITLE + 17], letters)
}

/** A piece of the ground at the height of a line, with the line on it. */
function drawSwatch(scene: Overlay, level: Level, x: number, y: number) {
  const { pen, colours, satellite } = scene
  pen.fillStyle = satellite ? PHOTO : css(colourAt(colours, level.v))
  pen.fillRect(x, y - 5, 13, 10)
  pen.fillStyle = css(inkOf(level, scene).map((share) => 255 * share))
  pen.fillRect(x, y - 1, 13, 2)
}

/** The lower left panel: what the colours and the lines mean, and the exaggeration. */
export const legend: OverlayPainter = {
  name: 'legend',
  ofPage: true,
  paint(overlay) {
    const { pen, look, land, satellite } = overlay
    const theme = look.isLight ? THEMES.light : THEMES.dark
    const { unit, items, note, width, height, place } = layOut(overlay)
    const align = 'left'
    pen.translate(place.left, place.top)
    pen.scale(unit, unit)

    pen.beginPath()
    pen.roundRect(0, 0, width, height, 9)
    pen.fillStyle = theme.panel
    pen.fill()
    pen.strokeStyle = theme.edge
    pen.stroke()
    const { min, max } = land.work.dem
    const title = `高程 ${fmtInt(min)} ~ ${fmtInt(max)} m`
    write(pen, title, [MARGIN, 15], { size: 11.5, color: theme.title, align })
    if (!satellite) drawRamp(overlay, width, theme.text)
    const letters = { size: 11, weight: 500, color: theme.text, align } as const
    if (items.length) write(pen, NAME, [MARGIN, items[0].y + 0.5], letters)
    for (const { level, x, y } of items) {
      drawSwatch(overlay, level, x, y)
      write(pen, String(level.v), [x + SWATCH, y + 0.5], letters)
    }
    write(pen, note, [MARGIN, height - 11], { size: 10.5, weight: 500, color: theme.foot, align })
  },
}

import { h } from '../core/markup/element'
import { isWholePage } from '../core/state/sheet'
import { type Area, type PageSize, standAbove } from '../core/windows/in-sight'
import { growth } from '../mapview/contours/contour-labels'
import { FONT } from '../mapview/marks/style'
import { type OverlayPainter, write } from './overlay'
import type { Scene } from './renderer'
import { sceneNow } from './scene'

const MARGIN = 12
const ROW = 18
const GAP = 12
/** Width of a colour and its distance to the text. */
const SWATCH = 18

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

/**
 * Puts one item for each contour line into rows, as wide as the picture allows, and finds the room for
 * them. All is in pixels of a plain stage, `unit` screen pixels each.
 */
function layOut({ view, levels }: Pick<Scene, 'view' | 'levels'>) {
  const note = `垂直夸张 ×${view.exaggeration.toFixed(1)}　正交投影（无透视变形）`
  const least = Math.max(200, widthOf(note) + 2 * MARGIN)
  const texts = levels.map(({ v }) => String(v))
  const widths = texts.map((text) => SWATCH + widthOf(text))
  const need = widths.reduce((sum, width) => sum + width + GAP, -GAP) + 2 * MARGIN
  const unit = growth()
  const width = Math.min(view.W / unit - 2 * MARGIN, Math.max(least, need))
  let x = MARGIN
  let row = 0
  const items = texts.map((text, n) => {
    if (x > MARGIN && x + widths[n] > width - MARGIN) {
      x = MARGIN
      row++
    }
    const item = { text, x, y: 36 + ROW * row, color: levels[n].color }
    x += widths[n] + GAP
    return item
  })
  const height = 34 + ROW * (row + 1) + 12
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

/** The lower left panel: the contour lines with their colours, the heights, the exaggeration. */
export const legend: OverlayPainter = {
  name: 'legend',
  ofPage: true,
  paint(overlay) {
    const { pen, look, land } = overlay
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
    const title = `高程 ${Math.round(min)} ~ ${Math.round(max)} m`
    write(pen, title, [14, 17], { size: 11.5, color: theme.title, align })
    for (const { text, x, y, color } of items) {
      pen.fillStyle = color
      pen.fillRect(x, y - 4.5, 12, 9)
      write(pen, text, [x + 16, y + 0.5], { size: 11, weight: 500, color: theme.text, align })
    }
    write(pen, note, [14, height - 12], { size: 10.5, weight: 500, color: theme.foot, align })
  },
}

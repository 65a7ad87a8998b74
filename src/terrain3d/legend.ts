import { $ } from '../core/markup/element'
import { isWholePage } from '../core/state/sheet'
import { S } from '../core/state/state'
import { growth } from '../mapview/contours/contour-labels'
import { FONT } from '../mapview/marks/style'
import { footRoom } from '../mapview/view/foot-room'
import { type Overlay, type OverlayPainter, write } from './overlay'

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

/**
 * Puts one item for each contour line into rows, as wide as the picture allows, and finds the room for
 * them. All is in pixels of a plain stage, `unit` screen pixels each.
 */
function layOut({ pen, view, levels }: Overlay) {
  const note = `垂直夸张 ×${view.exaggeration.toFixed(1)}　正交投影（无透视变形）`
  pen.font = `500 11px ${FONT}`
  const least = Math.max(200, pen.measureText(note).width + 2 * MARGIN)
  const texts = levels.map(({ v }) => String(v))
  const widths = texts.map((text) => SWATCH + pen.measureText(text).width)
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
  const foot = footRoom(view.H, MARGIN * unit, (MARGIN + width) * unit)
  const bottom = view.H / unit - Math.max(MARGIN, foot / unit)
  return { unit, items, note, width, height, top: bottom - height }
}

type Layout = ReturnType<typeof layOut>

/** That of each frame: the numbers on the lines ask for it, too. */
const layouts = new WeakMap<Overlay, Layout>()

function layoutOf(overlay: Overlay): Layout {
  const layout = layouts.get(overlay) ?? layOut(overlay)
  layouts.set(overlay, layout)
  return layout
}

/** Whether a place lies under the legend or so close that a text there would. */
export function underLegend(overlay: Overlay): (x: number, y: number) => boolean {
  if (!isWholePage()) return () => false
  const { unit, width, top } = layoutOf(overlay)
  const right = MARGIN + width + 2 * MARGIN
  return (x, y) => x < right * unit && y > (top - MARGIN) * unit
}

/** Where the screen shows it, in stage pixels. */
let shown = new DOMRect()

/** Where it is on the screen while the 3D view is shown. */
export function legendPlaces(): DOMRect[] {
  const surface = $('cv3dTop')
  if (!S.view3d || !surface.checkVisibility()) return []
  const { left, top } = surface.getBoundingClientRect()
  return [new DOMRect(left + shown.x, top + shown.y, shown.width, shown.height)]
}

/** The lower left panel: the contour lines with their colours, the heights, the exaggeration. */
export const legend: OverlayPainter = {
  name: 'legend',
  ofPage: true,
  paint(overlay) {
    const { pen, look, land, isScreen } = overlay
    const theme = look.isLight ? THEMES.light : THEMES.dark
    const { unit, items, note, width, height, top } = layoutOf(overlay)
    const align = 'left'
    if (isScreen) shown = new DOMRect(MARGIN * unit, top * unit, width * unit, height * unit)
    pen.scale(unit, unit)
    pen.translate(MARGIN, top)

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

/*
 * Draws the marks of the measuring tools over the 3D terrain: selection box, observer, line of
 * sight, profile and queried point. A table holds one function per mark, which reads its own field
 * of the current layer and draws nothing while that is unset. The marks share helpers for ends,
 * crosses and labels, which use the drawing functions of the overlay. The table becomes painters
 * in its own order, so a later mark covers an earlier one. No state is kept between paints.
 */
import { fmtInt } from '../core/basics/numbers'
import type { Cell, Segment } from '../core/state/records'
import { knownStretches, PF_MAIN } from '../mapview/analysis/profile'
import { growth } from '../mapview/contours/contour-labels'
import { sightLook } from '../mapview/marks/sight-look'
import { BLOCKED, TOOL_BLUE } from '../mapview/marks/style'
import { aroundBox, fillGround, strokeGround } from './on-ground'
import {
  disc,
  type Overlay,
  type OverlayPainter,
  type Pen,
  polyline,
  type Stroke,
  stroke,
  write,
} from './overlay'
import type { Point } from './sight'
import { type AirLine, drawAt, onWater, strokeStraight, THROUGH } from './through-land'

/** A text beside a place, so many pixels of a plain stage away. It grows with the page. */
function label(pen: Pen, text: string, [x, y]: Point, [dx, dy]: Point, color: string) {
  // Size, halo and distance grow by the same factor: at 2, an offset of [11, -10] becomes [22,
  // -20] and the letters 23 pixels.
  const scale = growth()
  const letters = { size: 11.5 * scale, color, halo: 3.4 * scale }
  write(pen, text, [x + dx * scale, y + dy * scale], letters)
}

function cross(pen: Pen, [x, y]: Point, arm: number, look: Stroke) {
  const path = polyline([
    [x - arm, y],
    [x + arm, y],
  ])
  // Lifts the pen; without this a slanted line would join the right end of the first arm to the
  // top of the second.
  path.moveTo(x, y - arm)
  path.lineTo(x, y + arm)
  stroke(pen, path, look)
}

const endsOf = ({ ax, ay, bx, by }: Segment): Cell[] => [
  { x: ax, y: ay },
  { x: bx, y: by },
]

/** The ends of a line, with their letters if it has any. No tool drags them here: they are no handles. */
function drawEnds(overlay: Overlay, ends: Cell[], color: string, letters = ['', '']) {
  ends.forEach((end, n) => {
    drawAt(overlay, end, (at) => {
      disc(overlay.pen, at, 3.6, color, { color: '#fff', width: 1.2 })
      if (letters[n]) label(overlay.pen, letters[n], at, [11, -10], color)
    })
  })
}

function drawSight(overlay: Overlay, line: AirLine, look: Stroke, letters?: string[]) {
  // `look` is spread last, so a casing of its own would replace 2.6.
  strokeStraight(overlay, line, { casing: 2.6, ...look })
  const ends = endsOf(line).map((end) => onWater(overlay, end))
  drawEnds(overlay, ends, look.color, letters)
}

function drawProfile(overlay: Overlay, line: Segment, dash?: number[]) {
  const look = { color: PF_MAIN, width: 2.4, casing: 2.6, dash }
  // Each stretch is stroked by itself, so nothing bridges the gaps between them. The ends below
  // come from the whole line and are marked even where no stretch reaches them.
  for (const stretch of knownStretches(overlay.land.work, line)) {
    strokeGround(overlay, stretch, look, THROUGH)
  }
  drawEnds(overlay, endsOf(line), PF_MAIN, ['A', 'B'])
}

/** What is marked on the current layer, lowest first. */
const MARKS: Record<string, (overlay: Overlay, live: NonNullable<Overlay['live']>) => void> = {
  'box selection'(overlay, { boxSel }) {
    if (!boxSel) return
    const { x0, y0, x1, y1 } = boxSel
    const way = aroundBox({ x: x0, y: y0 }, { x: x1, y: y1 })
    const ring = way.slice(1).map(({ x, y }): Point => [x, y])
    fillGround(overlay, ring, 'rgba(26,111,212,.10)')
    const line = { color: TOOL_BLUE, width: 1.6, dash: [6, 4] }
    const seen = strokeGround(overlay, way, line, THROUGH)
    // Runs along the path that the blue line gave back. The patterns repeat after 10 and 8 pixels,
    // so they shift against each other and meet again every 40.
    stroke(overlay.pen, seen, { color: 'rgba(255,255,255,.85)', width: 1.1, dash: [2, 6] })
  },

  observer(overlay, { observer }) {
    if (!observer) return
    const { pen } = overlay
    drawAt(overlay, onWater(overlay, observer), (at) => {
      disc(pen, at, 7, 'rgba(26,111,212,.20)', { color: TOOL_BLUE, width: 1.8 })
      disc(pen, at, 2.4, TOOL_BLUE)
      label(pen, '观察点', at, [18, -11], '#0f4c8c')
    })
  },

  'line of sight'(overlay, live) {
    const { losLine } = live
    if (!losLine || losLine.off) return
    const { pen } = overlay
    const { color, worst } = sightLook(live)
    drawSight(overlay, { ...losLine, isClear: !losLine.blocked }, { color, width: 2.4 }, ['A', 'B'])
    if (!worst) return
    drawAt(overlay, onWater(overlay, worst), (at) => {
      disc(pen, at, 6, 'rgba(255,255,255,.9)', { color: BLOCKED, width: 2 })
      // The arms reach 8 pixels, just past the ring, whose outer edge is at 7.
      cross(pen, at, 8, { color: BLOCKED, width: 1.4 })
    })
  },

  'line of sight being drawn'(overlay, { losPending, settings }) {
    if (!losPending) return
    // An unfinished line has no result yet, so it counts as not clear and takes its heights from
    // the settings.
    const line = { ...losPending, hA: settings.vsObsH, hB: settings.vsTgtH, isClear: false }
    drawSight(overlay, line, { color: TOOL_BLUE, width: 2.2, dash: [7, 5] })
  },

  'profile line'(overlay, { profile, profilePend }) {
    // The finished profile gives way while a new one is drawn.
    if (profile && !profilePend) drawProfile(overlay, profile)
  },

  'profile line being drawn'(overlay, { profilePend }) {
    if (profilePend) drawProfile(overlay, profilePend, [6, 4])
  },

  'place in the profile'(overlay, { pfHover }) {
    if (!pfHover) return
    const { pen } = overlay
    drawAt(overlay, pfHover, (at) => {
      disc(pen, at, 5, 'transparent', { color: PF_MAIN, width: 2 })
      disc(pen, at, 1.8, PF_MAIN)
    })
  },

  'queried point'(overlay, { queryPt }) {
    if (!queryPt) return
    const { pen } = overlay
    const { e } = queryPt
    const look = { color: '#d92b2b', width: 1.6 }
    drawAt(overlay, queryPt, (at) => {
      cross(pen, at, 9, look)
      disc(pen, at, 5, 'transparent', look)
      // Compared with undefined so that a height of 0 still gets its label.
      if (e !== undefined) label(pen, `${fmtInt(e)} m`, at, [24, -11], '#a11d1d')
    })
  },
}

/** What was found out stays with the page: pictures have it, too. */
const FINDINGS = ['observer', 'line of sight', 'profile line']

/**
 * A finding is matched by its exact key: renamed in one place only, it would count as a tool's
 * mark and vanish from pictures.
 */
export const toolMarks3d: OverlayPainter[] = Object.entries(MARKS).map(([name, draw]) => ({
  name,
  isTool: !FINDINGS.includes(name),
  paint(overlay) {
    if (overlay.live) draw(overlay, overlay.live)
  },
}))

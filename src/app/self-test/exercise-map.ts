/*
 * Plays the main gestures on the map and its panels: leaving the start page, drawing and zooming a
 * profile, moving its window, drawing a line of sight, folding the side. Each function acts first,
 * pauses where the page needs time, and then reads state and elements into named findings that are
 * judged elsewhere. The profile functions need their order, because the zoom and the window work
 * on the profile drawn before them.
 */
import { byId, doc, drag, press, round, wait } from './document'

/** The main interactions on the map. Each answers its findings by name. */

export async function home() {
  const page = byId('home')
  const homeShown = page.classList.contains('show')
  const homeBtn = !!byId('btnStart')
  press('btnStart')
  await wait(420)
  return { homeShown, homeBtn, homeHidden: !page.classList.contains('show') }
}

export function datum() {
  const [lon, lat] = [119.9727, 31.8112]
  const [gcjLon, gcjLat] = doc.wgs84ToGcj(lon, lat)
  // Degrees to metres: a degree of longitude shrinks with the cosine of the latitude, here to
  // about 94,600 m, while one of latitude is taken as 110,540 m. The length of both together is
  // the shift.
  const east = (gcjLon - lon) * 111320 * Math.cos((lat * Math.PI) / 180)
  const north = (gcjLat - lat) * 110540
  return {
    bmFix: byId<HTMLInputElement>('bmFix')?.checked === true,
    gcjShift: Math.round(Math.hypot(east, north)),
    gcjRoundTrip: Math.abs(doc.gcj02ToWgs84(gcjLon, gcjLat)[0] - lon) < 1e-7,
  }
}

export function profile() {
  const { S } = doc
  // Without terrain there is nothing to cut through; the error stops the whole exercise with this
  // text.
  if (!S.work) throw new Error('S.work 为空，示例地形未生成')
  const { cols, rows } = S.work
  doc.setTool('profile')
  // In grid cells, along the middle row: with 200 columns the line runs from column 30 to 170.
  S.profile = { ax: 0.15 * cols, ay: 0.5 * rows, bx: 0.85 * cols, by: 0.5 * rows }
  doc.refreshProfile(false)
  return {
    pfResult: !!S.profileResult,
    pfDist: Math.round(S.profileResult?.dist ?? 0),
    pfBadge: byId('pfSub')?.textContent ?? '',
    pfPanel: byId('pfPanel').classList.contains('show'),
    pfChartKids: byId('pfChart').children.length,
    pfStatsLen: byId('pfStats').textContent?.length ?? 0,
    pfLineOnMap: byId('gScreen').querySelectorAll('path[stroke*="7c3aed"]').length,
  }
}

export function profileZoom() {
  const { S } = doc
  // Twofold zoom about the middle: the visible share should fall from 1 to about a half.
  doc.pfZoomAt(0.5, 2)
  doc.pfYScale(3)
  doc.drawPfChart()
  const chart = byId('pfChart')
  const zoomed = {
    pfZoomWin: round(S.pfX1 - S.pfX0, 3),
    pfClip: !!chart.querySelector('clipPath rect'),
    pfYExag: S.pfYExag,
    pfChartKidsZoom: chart.children.length,
  }
  // Undone again for the functions after it, and the reset is itself a finding.
  doc.pfViewReset()
  return { ...zoomed, pfReset: S.pfX0 === 0 && S.pfX1 === 1 && S.pfYExag === 1 }
}

export function profileWindow() {
  const panel = byId('pfPanel')
  const before = panel.getBoundingClientRect()
  const grasp = [before.left + 40, before.top + 12]
  drag(byId('pfHead'), grasp, [grasp[0] + 100, grasp[1] - 80])
  // Measured anew after each drag, because the grip travels with the panel and the second drag
  // must start where it is now.
  const moved = panel.getBoundingClientRect()
  const grip = [moved.right - 6, moved.bottom - 6]
  drag(byId('pfGrip'), grip, [grip[0] + 60, grip[1] + 50])
  const sized = panel.getBoundingClientRect()
  press('pfMax')
  const pfMaxOn = panel.classList.contains('max')
  press('pfMax')
  const pfMaxOff = !panel.classList.contains('max')
  const chart = byId('pfChart')
  const box = chart.getBoundingClientRect()
  const centre = { clientX: box.x + box.width / 2, clientY: box.y + box.height / 2 }
  chart.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, ...centre }))
  const move = [moved.left - before.left, moved.top - before.top]
  const size = [sized.width - moved.width, sized.height - moved.height]
  // Allows 8 pixels either way: a drag of 100 passes between 92 and 108, one of -80 between -88
  // and -72.
  const isNear = (value: number, wanted: number) => Math.abs(value - wanted) <= 8
  return {
    pfMove: move,
    pfSize: size,
    pfMovedOk: isNear(move[0], 100) && isNear(move[1], -80),
    pfResizedOk: isNear(size[0], 60) && isNear(size[1], 50),
    pfMaxOn,
    pfMaxOff,
    pfHover: !!doc.S.pfHover,
  }
}

export async function sight() {
  const canvas = byId('cv2d')
  const { x, y, width, height } = canvas.getBoundingClientRect()
  doc.setTool('los')
  // Given as shares of the canvas, so the line lies inside it at any window size.
  drag(canvas, [x + 0.25 * width, y + 0.35 * height], [x + 0.72 * width, y + 0.68 * height])
  await wait(420)
  return {
    losDrawn: !!doc.S.losLine,
    losBlocked: doc.S.los?.blocked,
    losPanel: getComputedStyle(byId('losPanel')).display !== 'none',
    losChartKids: byId('losProfile').children.length,
    losDetailLen: byId('losDetail').textContent?.length ?? 0,
  }
}

export function sides() {
  const left = byId('left').classList
  doc.toggleSide('left')
  const folded = {
    leftCollapsed: left.contains('collapsed'),
    mainHideLeft: byId('main').classList.contains('hide-left'),
  }
  // The second call unfolds the side again, so later measurements meet the usual layout.
  doc.toggleSide('left')
  const miniGone = !byId('btnGeo') && !byId('miniPanel')
  return { ...folded, leftRestored: !left.contains('collapsed'), miniGone }
}

export function exportStrokes() {
  // Scaling works on a copy, so the map on screen keeps its stroke widths.
  const copy = byId('vecLayer').cloneNode(true) as Element
  const strokes = copy.querySelectorAll('[vector-effect]')
  const first = strokes[0]
  // Read before the scaling, which changes the same element. Without any stroke this is NaN, and
  // the comparison below comes out false.
  const width = Number(first?.getAttribute('stroke-width'))
  const vecScaledN = doc.scaleStrokesForExport(copy, 2)
  return {
    vecStrokeCount: strokes.length,
    vecScaledN,
    vecScaled: Math.abs(Number(first?.getAttribute('stroke-width')) - 2 * width) < 1e-6,
    vecKept: !!first?.getAttribute('vector-effect'),
  }
}

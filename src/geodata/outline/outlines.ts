import { isButton, type KeyHandler, type PointerHandler } from '../../core/input/input'
import { announce } from '../../core/joints/announce'
import { $, clearEl, mk } from '../../core/markup/element'
import { S, type Tool } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { handTool } from '../../mapview/hand/hand'
import { evPos, type MapPoint, type MapTool, panFrom, tapOr } from '../../mapview/hand/pointer'
import { cornerPath } from '../../mapview/marks/path-text'
import type { ScreenPainter } from '../../mapview/screen/screen-layer'
import { requestView } from '../../mapview/view/frame'

type Place = [sx: number, sy: number]

/** What is outlined on the map, as it is drawn until it is closed. */
interface Shape {
  /** In stage pixels. */
  corners: Place[]
  fill: string
  /** Of the fill. */
  opacity: number
  stroke: string
}

/** Something that the user draws on the map corner by corner. */
export interface Outline {
  isBegun(): boolean
  finish(): void
  /** Does nothing where nothing is begun. */
  drop(): void
  /** What the user is told when it was dropped by Escape. */
  dropped: string
  /** For an area, which is drawn with the tool "select" in hand. */
  area?: { add(place: MapPoint): void; shape(): Shape }
}

/** `start.ts` fills it. Of several, the first goes on. */
export const outlines: Outline[] = []

const begun = () => outlines.find((outline) => outline.isBegun())
const areaBegun = () => outlines.find(({ area, isBegun }) => area && isBegun())?.area

/** The tool "select" sets the corners of an area while one is outlined; else it is the hand. */
export const selectTool: MapTool = (press) => {
  const area = areaBegun()
  if (!area) return handTool(press)
  return tapOr(
    press,
    () => area.add(press),
    () => panFrom(press),
  )
}

/** Another tool ends what is being outlined. */
export const endAreas = (below: (tool: Tool) => void) => (tool: Tool) => {
  for (const { area, isBegun, drop } of outlines) if (area && isBegun()) drop()
  below(tool)
}

const isMap = ({ target }: Event) => target === $('cv2d') || target === $('cv3d')

function finish(outline: Outline) {
  outline.finish()
  announce('corners')
}

/** A double press on the map sets the last corner. */
export const outlinePointer: PointerHandler = {
  double(event) {
    const outline = isMap(event) ? begun() : undefined
    if (!outline || !(outline.area || S.tool === 'route')) return false
    finish(outline)
    return true
  },
}

/** Gives up what is being drawn, and says so. */
export function cancelOutline({ drop, dropped }: Outline) {
  drop()
  announce('corners')
  requestView()
  tip(dropped)
}

/** Gives up what is being drawn, on whatever page. */
export function dropOutlines() {
  for (const { drop } of outlines) drop()
  announce('corners')
}

export const outlineKeys: KeyHandler = {
  key({ key, target }) {
    const outline = begun()
    if (!outline) return false
    if (key === 'Enter' && !isButton(target)) finish(outline)
    else if (key === 'Escape') cancelOutline(outline)
    else return false
    return true
  },
}

/** Where the pointer is on the map, and the group of the last frame that the outline is drawn in. */
let pointer: Place | undefined
let host: SVGGElement | undefined

/** Sets the outline off from the ground. */
const CASING = { stroke: 'rgba(255,255,255,.85)', 'stroke-width': 3.4 }
const DASHED = { 'stroke-width': 1.6, 'stroke-dasharray': '6 4', 'stroke-linejoin': 'round' }

/** Draws the outline with its last sides to the pointer, as it would be if it were closed there. */
function drawOutline() {
  if (!host) return
  clearEl(host)
  const shape = areaBegun()?.shape()
  if (!shape?.corners.length) return
  const { corners, fill, opacity, stroke } = shape
  const all = pointer ? [...corners, pointer] : corners
  const d = `${cornerPath(all)}Z`
  mk('path', { d, fill, 'fill-opacity': opacity, ...CASING }, host)
  mk('path', { d, fill: 'none', stroke, ...DASHED }, host)
  for (const [cx, cy] of corners) {
    mk('circle', { cx, cy, r: 4, fill: '#fff', stroke, 'stroke-width': 1.8 }, host)
  }
}

export const outlineMark: ScreenPainter = {
  name: 'area being outlined',
  ofStage: true,
  paint(group) {
    $('stage').classList.toggle('drawarea', !!areaBegun())
    host = mk('g', { 'data-ui': 1 }, group)
    drawOutline()
  },
}

export function startOutlines() {
  const surface = $('cv2d')
  const follow = (place?: Place) => {
    pointer = place
    // A pan moves the whole picture, and the outline with it.
    if (!S.fastPan && areaBegun()) drawOutline()
  }
  surface.addEventListener('pointermove', (event) => follow(evPos(event)))
  surface.addEventListener('pointerleave', () => follow())
}

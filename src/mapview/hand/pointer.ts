import { isFinger, slackOf } from '../../core/input/fingers'
import { giveKeysToStage, holdPointer, type PointerHandler } from '../../core/input/input'
import { $ } from '../../core/markup/element'
import { isInClass } from '../../core/state/mode'
import { S, type Tool } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { refusesTools } from '../../terrain/layer/locked'
import { draw2d, request2d } from '../view/frame'
import { screenToDem, zoomAt } from '../view/view'
import { leaveWaiting } from './current-layer'
import { hitAt } from './hit-tests'

/** A place of the pointer: in stage pixels from the map's top left corner, and in view units. */
export interface MapPoint {
  sx: number
  sy: number
  x: number
  y: number
}

export interface MapPress extends MapPoint {
  event: PointerEvent
}

/** What a press started. It hears the pointer until the release, also outside the map. */
export interface Gesture {
  move?(at: MapPoint): void
  /** The release; the exact frame is drawn afterwards. */
  end?(at: MapPoint): void
  /** The user has thought better of it: all is as it was before the press. */
  drop?(): void
}

/** What a tool does with a press: all of it at once, or a gesture that goes on. */
export type MapTool = (press: MapPress) => Gesture | undefined

/** The tools that act on the map. `start.ts` fills it; a tool without an entry is a hand, as "pan". */
export const mapTools: Partial<Record<Tool, MapTool>> = {}

/** Tools that only look: they also work on a locked layer. */
export const HANDS: Tool[] = ['pan', 'select', 'mouse']

/** Tools that work on the heights of the current layer. */
export const ON_HEIGHTS: Tool[] = ['box', 'query', 'observer', 'los', 'profile', 'mark']

/** Whether the active tool takes hold of what is on the map, rather than drawing over it. */
export const takesHold = () => S.tool === 'sel' || HANDS.includes(S.tool)

/** The pointer in stage pixels, from the top left corner of the map or the 3D view. */
export function evPos(event: MouseEvent): [sx: number, sy: number] {
  const box = $(S.view3d ? 'cv3d' : 'cv2d').getBoundingClientRect()
  return [event.clientX - box.left, event.clientY - box.top]
}

export function pointOf(event: MouseEvent): MapPoint {
  const [sx, sy] = evPos(event)
  const [x, y] = screenToDem(sx, sy)
  return { sx, sy, x, y }
}

/** Whether two places are further apart than this many pixels on either axis. */
export function strayed(from: MapPoint, to: MapPoint, slack: number): boolean {
  return Math.abs(to.sx - from.sx) > slack || Math.abs(to.sy - from.sy) > slack
}

/** Moves the map by so many stage pixels. */
export function panBy(dx: number, dy: number) {
  const { view } = S
  view.x -= dx / view.k
  view.y -= dy / view.k
  request2d()
}

let panning = false

function setPanning(on: boolean) {
  panning = on
  S.fastPan = on
  $('stage').classList.toggle('panning', on)
}

/** Moves the map with the pointer. */
export function panFrom(from: MapPoint): Gesture {
  let last = from
  setPanning(true)
  return {
    move(at) {
      panBy(at.sx - last.sx, at.sy - last.sy)
      last = at
    },
  }
}

/** Pixels that a mouse may stray before a tap becomes a drag. */
const TAP_SLACK = 4

/** Whether a press was let go too far away for a tap. */
export const isDragged = (press: MapPress, at: MapPoint) =>
  strayed(press, at, slackOf(press.event, TAP_SLACK))

/** A press that acts at its release, or turns into another gesture when it strays before. */
export function tapOr(press: MapPress, tap: () => void, drag: () => Gesture): Gesture {
  let dragged: Gesture | undefined
  return {
    move(at) {
      if (isDragged(press, at)) dragged ??= drag()
      dragged?.move?.(at)
    },
    end: (at) => (dragged ? dragged.end?.(at) : tap()),
    drop: () => dragged?.drop?.(),
  }
}

/** A tool that acts on a place by a tap; a drag moves the map. */
export function tapTool(act: (place: MapPress) => void): MapTool {
  return (press) =>
    tapOr(
      press,
      () => act(press),
      () => panFrom(press),
    )
}

/** A tool that acts where it is pressed. A finger may be the first of two, so it has to tap. */
export function pointTool(act: (place: MapPress) => void): MapTool {
  const tap = tapTool(act)
  return (press) => (isFinger(press.event) ? tap(press) : void act(press))
}

/** Whether the current layer has no heights that a tool could work on. The user is told what to do. */
export function lacksHeights(): boolean {
  if (S.work?.data) return false
  const isElsewhere = S.layers.some((layer) => layer.dem)
  toast(isElsewhere ? '请先在图层栏点选一个有地形的图层' : '请先载入 DEM 数据', 2400)
  return true
}

let gesture: Gesture | undefined
let pressed: MapPress | undefined
/** The last press was let go elsewhere. */
let dragged = false

/** Lets the active tool act on a press. */
export function pressTool(press: MapPress) {
  if (!HANDS.includes(S.tool)) {
    leaveWaiting()
    if (refusesTools()) return
  }
  const { button, shiftKey } = press.event
  const movesMap = button !== 0 || (S.tool === 'box' && shiftKey)
  if (!movesMap && ON_HEIGHTS.includes(S.tool) && lacksHeights()) return
  startGesture(press, (!movesMap && mapTools[S.tool]) || mapTools.pan)
}

/** Lets a tool act on a press, active or not. */
export function startGesture(press: MapPress, tool?: MapTool) {
  pressed = press
  gesture = tool?.(press)
}

/** Ends the gesture and draws the exact frame, whatever became of it. */
function endGesture(at: MapPoint) {
  if (!gesture) return
  const ended = gesture
  gesture = undefined
  dragged = !!pressed && isDragged(pressed, at)
  setPanning(false)
  try {
    ended.end?.(at)
  } finally {
    draw2d()
  }
}

/** Whether a press on the map, of this pointer, still does something else than to move the map. */
export const isDrawnBy = ({ pointerId }: PointerEvent) =>
  !!gesture && !panning && pressed?.event.pointerId === pointerId

/** Whether a press on the map still goes on. */
export const isMapHeld = () => !!gesture

/** Abandons what is being drawn; the release then does nothing more. False when nothing was. */
export function dropGesture(): boolean {
  const dropped = gesture
  if (!dropped) return false
  gesture = undefined
  setPanning(false)
  dropped.drop?.()
  return true
}

/** Whether a press is one on the map itself. The map then hears the pointer until its release. */
export function takesMap(event: PointerEvent): boolean {
  const surface = $('cv2d')
  if (event.target !== surface) return false
  giveKeysToStage()
  holdPointer(surface, event)
  return true
}

/** Asks for the menu again when the button is released. */
function askAtRelease(event: MouseEvent) {
  const { target, clientX, clientY, pointerType } = event as PointerEvent
  const asked = { clientX, clientY, pointerType, bubbles: true, cancelable: true }
  const ask = () => target?.dispatchEvent(new PointerEvent('contextmenu', asked))
  window.addEventListener('pointerup', ask, { once: true })
}

/**
 * The first who hears a right press: one that has just moved the map opens no menu. Some systems ask
 * for the menu while the button is still held, when nobody knows yet what the press will be.
 */
export const menuAfterDrag: PointerHandler = {
  press: () => (dragged = false),
  menu(event) {
    const isHeld = (event.buttons & 2) > 0
    if (isHeld) askAtRelease(event)
    return isHeld || dragged
  },
}

/** Does what a double press on the thing under the pointer does. False when that is nothing. */
export function editAt(event: MouseEvent): boolean {
  const [test, hit] = hitAt(...evPos(event)) ?? []
  if (!test?.edit) return false
  test.edit(hit!, event)
  return true
}

/** The last who hears a press on the stage. */
export const mapPointer: PointerHandler = {
  press(event) {
    if (!takesMap(event)) return false
    pressTool({ ...pointOf(event), event })
    return true
  },
  double: (event) => event.target === $('cv2d') && takesHold() && !isInClass() && editAt(event),
}

/** How much larger a turn of the wheel makes the map. */
export const wheelFactor = ({ deltaY }: WheelEvent) => (deltaY < 0 ? 1.16 : 1 / 1.16)

const WHEEL_REST = 140
let wheelTimer: ReturnType<typeof setTimeout> | undefined

function zoomByWheel(event: WheelEvent) {
  event.preventDefault()
  if (!event.deltaY) return
  S.fastPan = true
  zoomAt(...evPos(event), wheelFactor(event))
  clearTimeout(wheelTimer)
  wheelTimer = setTimeout(() => {
    S.fastPan = panning
    draw2d()
  }, WHEEL_REST)
}

export function startPointer() {
  const hear = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: (at: MapPoint) => void) =>
    window.addEventListener(type, (event) => {
      // Other fingers may be busy elsewhere on the board.
      if (event.pointerId === pressed?.event.pointerId) act(pointOf(event))
    })
  hear('pointermove', (at) => gesture?.move?.(at))
  hear('pointerup', endGesture)
  hear('pointercancel', endGesture)
  $('cv2d').addEventListener('wheel', zoomByWheel, { passive: false })
}

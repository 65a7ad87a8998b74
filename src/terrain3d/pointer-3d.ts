import { clamp } from '../core/basics/numbers'
import { isFinger, slackOf } from '../core/input/fingers'
import { giveKeysToStage, holdPointer, type PointerHandler } from '../core/input/input'
import { $ } from '../core/markup/element'
import { isInClass } from '../core/state/mode'
import { S } from '../core/state/state'
import { tip } from '../core/windows/messages'
import { leaveWaiting } from '../mapview/hand/current-layer'
import { tapAt } from '../mapview/hand/hit-tests'
import { editAt, evPos, HANDS, lacksHeights, mapTools, ON_HEIGHTS } from '../mapview/hand/pointer'
import { fingersBefore, joinFingers, partOf } from '../mapview/hand/touch'
import { request3d } from '../mapview/view/frame'
import { refusesTools } from '../terrain/layer/locked'
import { ZOOM } from './camera'
import { type GroundTool, groundTools } from './ground-tools'
import { d3Pick } from './pick'
import { viewNow } from './scene'

/** What a press started: it hears how far the pointer has gone since, in pixels. */
interface Gesture {
  move(dx: number, dy: number, event: PointerEvent): void
  end?(distance: number): unknown
  drop?(): void
}

const surface = () => $('cv3d')

function groundUnder(event: PointerEvent) {
  const { left, top } = surface().getBoundingClientRect()
  const hit = d3Pick(event.clientX - left, event.clientY - top)
  return hit && { x: hit[0], y: hit[1] }
}

/** Pixels that a line or a box must have. */
const LEAST_LENGTH = 12

function pressGround(tool: GroundTool, event: PointerEvent): Gesture | undefined {
  leaveWaiting()
  if (refusesTools() || (ON_HEIGHTS.includes(S.tool) && lacksHeights())) return undefined
  const ground = groundUnder(event)
  if (!ground) {
    tip(`这里没有地形，换个位置${tool.again}`, 2000)
    return undefined
  }
  const started = tool.press(ground)
  return (
    started && {
      move(_dx, _dy, at) {
        const place = groundUnder(at)
        if (place) started.move(place)
      },
      end: (distance) => started.end(distance >= LEAST_LENGTH),
      drop: started.drop,
    }
  )
}

/** A finger may be the first of two: a tool that acts at once waits until it has tapped. */
function tapGround(tool: GroundTool, event: PointerEvent): Gesture {
  const turn = turnCamera(event)
  let isTap = true
  return {
    move(dx, dy, at) {
      isTap &&= Math.hypot(dx, dy) < LEAST_LENGTH
      if (!isTap) turn.move(dx, dy, at)
    },
    end() {
      if (isTap) pressGround(tool, event)
    },
  }
}

const TURN = 0.008
const PITCH = { low: 0.12, high: 1.52 }

/** Turns the camera by so many pixels of a drag, from where it stood. */
export function turnBy(dx: number, dy: number, { yaw, pitch } = S.cam3d) {
  S.cam3d.yaw = yaw + TURN * dx
  S.cam3d.pitch = clamp(pitch - TURN * dy, PITCH.low, PITCH.high)
  request3d()
}

/** Says that the map has what was asked for, and the terrain hasn't. In class there is no way to the map. */
export function tellMapOnly() {
  const instead = isInClass() ? '这里请用授课栏的「画笔」' : '请先切到「二维等高线」'
  tip(`这个工具只在二维图上用：${instead}`, 2800)
}

/** A press without a move turns nothing: with a tool that only the map has, the user waits for it. */
function tapTerrain(event: PointerEvent) {
  const isOfMap = mapTools[S.tool] && !groundTools[S.tool] && !HANDS.includes(S.tool)
  if (isOfMap) tellMapOnly()
  else if (!event.button) tapAt(...evPos(event))?.()
}

function turnCamera(event: PointerEvent): Gesture {
  const from = { ...S.cam3d }
  return {
    move: (dx, dy) => turnBy(dx, dy, from),
    end: (distance) => distance < LEAST_LENGTH && tapTerrain(event),
  }
}

/** Moves the terrain with the pointer. */
function moveCamera(): Gesture | undefined {
  const view = viewNow(surface().clientWidth, surface().clientHeight)
  if (!view) return undefined
  const { r, u, wpp } = view
  const { tx = 0, ty = 0, th = 0 } = S.cam3d
  return {
    move(dx, dy) {
      const way = (axis: 0 | 1 | 2) => (u[axis] * dy - r[axis] * dx) * wpp
      Object.assign(S.cam3d, { tx: tx + way(0), ty: ty + way(2), th: th + way(1) })
    },
  }
}

let drag: { from: PointerEvent; gesture: Gesture } | undefined

/** The last press was let go elsewhere. */
let isDragged = false

const wayOf = (from: PointerEvent, to: PointerEvent) =>
  [to.clientX - from.clientX, to.clientY - from.clientY] as const

function moveDrag(event: PointerEvent) {
  if (drag?.from.pointerId !== event.pointerId) return
  const [dx, dy] = wayOf(drag.from, event)
  isDragged ||= Math.hypot(dx, dy) > slackOf(event, 4)
  drag.gesture.move(dx, dy, event)
  request3d()
}

function endDrag(event: PointerEvent) {
  if (drag?.from.pointerId !== event.pointerId) return
  const { from, gesture } = drag
  drag = undefined
  gesture.end?.(Math.hypot(...wayOf(from, event)))
  request3d()
}

/** Whether a tool draws with this pointer, which else moves the camera. */
const isDrawnBy = ({ pointerId }: PointerEvent) =>
  !!drag?.gesture.drop && drag.from.pointerId === pointerId

/** Where the fingers that zoom the terrain were last, by pointer id. */
const fingers = new Map<number, PointerEvent>()

function moveFinger(event: PointerEvent) {
  const from = fingers.get(event.pointerId)
  if (!from) return
  fingers.set(event.pointerId, event)
  const [other, third] = [...fingers.values()].filter((finger) => finger !== event)
  if (!other || third) return
  // The terrain goes along with the middle between them.
  const [dx, dy] = wayOf(from, event)
  moveCamera()?.move(dx / 2, dy / 2, event)
  const [before, now] = [from, event].map((at) => Math.hypot(...wayOf(other, at)))
  if (before && now) zoomBy(before / now)
}

function takesTerrain(event: PointerEvent): boolean {
  if (event.target !== surface()) return false
  giveKeysToStage()
  holdPointer(surface(), event)
  return true
}

/**
 * From the second finger on they zoom and move the terrain, and what the first one has just begun is taken
 * back.
 */
export const terrainTouch: PointerHandler = {
  press(event) {
    if (!fingersBefore(event).length || !takesTerrain(event)) return false
    const part = partOf(event, isDrawnBy)
    if (part === 'rest') return true
    drag?.gesture.drop?.()
    drag = undefined
    if (part === 'draw') return false
    fingers.clear()
    for (const finger of joinFingers(event)) fingers.set(finger.pointerId, finger)
    request3d()
    return true
  },
}

/** The last who hears a press on the stage while the 3D view is shown. */
export const terrainPointer: PointerHandler = {
  press(event) {
    if (!takesTerrain(event)) return false
    const isPlain = event.button === 0 && !event.shiftKey && !event.altKey
    const tool = isPlain ? groundTools[S.tool] : undefined
    const pans = event.button === 2 || event.shiftKey
    const waits = tool?.isPoint && isFinger(event)
    const press = waits ? tapGround : pressGround
    const gesture = tool ? press(tool, event) : pans ? moveCamera() : turnCamera(event)
    drag = gesture && { from: event, gesture }
    request3d()
    return true
  },
  double: (event) => event.target === surface() && !isInClass() && editAt(event),
  menu: (event) => event.target === surface(),
}

/** Stands before all who have a menu: after a drag that moved the terrain none opens. */
export const menuAfterMove: PointerHandler = {
  press: () => (isDragged = false),
  menu: (event) => event.target === surface() && isDragged,
}

/** How many times as far away a turn of the wheel brings the camera. */
export const wheelStep = ({ deltaY }: WheelEvent) => (deltaY < 0 ? 0.9 : 1.1)

/** Brings the camera so many times as far away. */
export function zoomBy(factor: number) {
  const { cam3d } = S
  cam3d.dist = clamp((cam3d.dist || 1) * factor, ZOOM.nearest, ZOOM.farthest)
  request3d()
}

function zoomByWheel(event: WheelEvent) {
  event.preventDefault()
  // A sideways turn of the wheel is no zoom.
  if (!event.deltaY) return
  zoomBy(wheelStep(event))
}

export function startPointer3d() {
  window.addEventListener('pointermove', moveDrag)
  window.addEventListener('pointermove', moveFinger)
  for (const end of ['pointerup', 'pointercancel'] as const) {
    window.addEventListener(end, endDrag)
    window.addEventListener(end, ({ pointerId }) => fingers.delete(pointerId))
  }
  surface().addEventListener('wheel', zoomByWheel, { passive: false })
}

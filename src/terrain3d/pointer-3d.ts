import { $ } from '../core/element'
import { giveKeysToStage, holdPointer, type PointerLayer } from '../core/input'
import { tip } from '../core/messages'
import { isInClass } from '../core/mode'
import { clamp } from '../core/numbers'
import { S } from '../core/state'
import { request3d } from '../mapview/frame'
import { hitAt } from '../mapview/hit-tests'
import { evPos, refusesTools } from '../mapview/pointer'
import { ZOOM } from './camera'
import { type GroundTool, groundTools } from './ground-tools'
import { d3Pick } from './pick'
import { viewNow } from './scene'

/** What a press started: it hears how far the pointer has gone since, in pixels. */
interface Gesture {
  move(dx: number, dy: number, event: PointerEvent): void
  end?(distance: number): void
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
  if (refusesTools()) return undefined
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
    }
  )
}

const TURN = 0.008
const PITCH = { low: 0.12, high: 1.52 }

function turnCamera(): Gesture {
  const { yaw, pitch } = S.cam3d
  return {
    move(dx, dy) {
      S.cam3d.yaw = yaw + TURN * dx
      S.cam3d.pitch = clamp(pitch - TURN * dy, PITCH.low, PITCH.high)
    },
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
  isDragged ||= Math.hypot(dx, dy) > 4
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

/** The last who hears a press on the stage while the 3D view is shown. */
export const terrainPointer: PointerLayer = {
  press(event) {
    if (event.target !== surface()) return false
    // A second finger changes nothing.
    if (drag && !event.isPrimary) return true
    giveKeysToStage()
    holdPointer(surface(), event)
    const isPlain = event.button === 0 && !event.shiftKey && !event.altKey
    const tool = isPlain ? groundTools[S.tool] : undefined
    const pans = event.button === 2 || event.shiftKey
    const gesture = tool ? pressGround(tool, event) : pans ? moveCamera() : turnCamera()
    drag = gesture && { from: event, gesture }
    request3d()
    return true
  },
  double(event) {
    const isHeld = event.target === surface() && !isInClass()
    const [test, hit] = (isHeld && hitAt(...evPos(event))) || []
    if (!test?.edit) return false
    test.edit(hit!, event)
    return true
  },
  menu: (event) => event.target === surface(),
}

/** Stands before all who have a menu: after a drag that moved the terrain none opens. */
export const menuAfterMove: PointerLayer = {
  press: () => (isDragged = false),
  menu: (event) => event.target === surface() && isDragged,
}

const ZOOM_STEP = { nearer: 0.9, farther: 1.1 }

function zoomByWheel(event: WheelEvent) {
  event.preventDefault()
  // A sideways turn of the wheel is no zoom.
  if (!event.deltaY) return
  const { cam3d } = S
  const step = event.deltaY < 0 ? ZOOM_STEP.nearer : ZOOM_STEP.farther
  cam3d.dist = clamp((cam3d.dist || 1) * step, ZOOM.nearest, ZOOM.farthest)
  request3d()
}

export function startPointer3d() {
  window.addEventListener('pointermove', moveDrag)
  window.addEventListener('pointerup', endDrag)
  window.addEventListener('pointercancel', endDrag)
  surface().addEventListener('wheel', zoomByWheel, { passive: false })
}

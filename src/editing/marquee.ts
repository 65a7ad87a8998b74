import { followPress, giveKeysToStage, holdPointer, type KeyHandler } from '../core/input/input'
import { $ } from '../core/markup/element'
import { S } from '../core/state/state'
import { tip, toast } from '../core/windows/messages'
import { redrawObjects } from '../lesson/page/draw-objects'
import { isFixed, isShown } from '../lesson/page/object-box'
import { selectedObjects, selectObjects } from '../lesson/page/selection'
import { PAGE_H, PAGE_W, pageScale, screenToPage } from '../lesson/records/page-scale'
import { LESSON, slideObjects } from '../lesson/records/state'
import { HANDS } from '../mapview/hand/pointer'
import { setMarquee } from './marks'

type Point = [x: number, y: number]

/** The box between two points of the page. */
const between = ([ax, ay]: Point, [bx, by]: Point) => ({
  x: Math.min(ax, bx),
  y: Math.min(ay, by),
  w: Math.abs(ax - bx),
  h: Math.abs(ay - by),
})

/** The objects that a box in page pixels touches; a locked background stays where it is. */
function objectsIn(box: ReturnType<typeof between>) {
  const [left, top] = [box.x / PAGE_W, box.y / PAGE_H]
  const [right, bottom] = [(box.x + box.w) / PAGE_W, (box.y + box.h) / PAGE_H]
  return slideObjects().filter((object) => {
    const { x, y, w, h } = object
    const isTouched = x < right && x + w > left && y < bottom && y + h > top
    return isTouched && !isFixed(object)
  })
}

/** Screen pixels below which a marquee was just a press. */
const SLACK = 4

function selectIn(box: ReturnType<typeof between>) {
  const isPress = Math.max(box.w, box.h) * pageScale() < SLACK
  selectObjects(isPress ? [] : objectsIn(box).filter(isShown))
  const count = selectedObjects().length
  if (count) toast(`选中 ${count} 个对象（Shift 点选可增减）`, 2000)
}

/** On terrain in 3D, Shift moves the camera; tools that draw on the map keep their press. */
function isFree({ shiftKey, altKey }: PointerEvent): boolean {
  const isCamera = S.view3d && !S.mapHidden
  if (LESSON.mode !== 'prep') return false
  return shiftKey && !altKey && !isCamera && (S.tool === 'sel' || HANDS.includes(S.tool))
}

/** Gives up the marquee that is being drawn. */
let giveUp: (() => void) | undefined

/** Escape gives up a marquee before it closes any window. */
export const marqueeKeys: KeyHandler = {
  key({ key }) {
    if (key !== 'Escape' || !giveUp) return false
    giveUp()
    return true
  },
}

let wasExplained = false

/**
 * Shift and a press on an empty place begin a rectangle; at the release it selects what it touches.
 * False when the press is for others.
 */
export function startMarquee(press: PointerEvent): boolean {
  if (!isFree(press)) return false
  const from = screenToPage(press.clientX, press.clientY)
  const boxTo = (event: PointerEvent) => between(from, screenToPage(event.clientX, event.clientY))
  const follow = (event: PointerEvent) => {
    setMarquee(boxTo(event))
    redrawObjects()
  }
  const drop = () => {
    giveUp = undefined
    setMarquee()
    redrawObjects()
    stop()
  }
  const stop = followPress(press, follow, (event) => {
    drop()
    if (event.type === 'pointerup') selectIn(boxTo(event))
  })
  giveUp = drop
  giveKeysToStage()
  holdPointer($('desk'), press)
  if (!wasExplained) tip('框选：按住 Shift 拖出矩形。左键直接拖 = 平移地图', 4200)
  wasExplained = true
  return true
}

import { isFinger } from '../core/input/fingers'
import { followPress, giveKeysToStage, isFollowed, type PointerHandler } from '../core/input/input'
import { $, setAttr } from '../core/markup/element'
import { type Corner, handleAt, objectAt } from '../lesson/page/object-box'
import {
  isGathering,
  lessonSel,
  selectedObjects,
  selectObjects,
  selectPressed,
  toggleSelected,
} from '../lesson/page/selection'
import { kindOf, type PageObject, type TextObject } from '../lesson/records/objects'
import { screenToPage } from '../lesson/records/page-scale'
import { awaitsPicture, isPlaceholder } from '../lesson/records/placeholders'
import { LESSON, slideObjects } from '../lesson/records/state'
import { fingersBefore } from '../mapview/hand/touch'
import { choosePicture } from '../objects/picture/picture-files'
import { editObjectText } from '../objects/text/text-editor'
import { isObjectDragged, isObjectHeld, startDrag } from './drag'
import { startMarquee } from './marquee'
import { openObjectMenu } from './object-menu'

/** Whether the pointer is on the page or beside it, not in a field or panel above. */
function isOnDesk({ target }: Event): boolean {
  return (
    target instanceof Element &&
    $('desk').contains(target) &&
    !target.closest('#txtInput, #legendFloat')
  )
}

interface Grip {
  object: PageObject
  corner?: Corner
}

/** What a press there takes hold of: a corner of the selected object, else the topmost object. */
function gripAt(event: MouseEvent): Grip | undefined {
  if (LESSON.mode !== 'prep' || !isOnDesk(event)) return undefined
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const leading = lessonSel()
  const corner = leading && handleAt(leading, px, py)
  if (corner) return { object: leading, corner }
  const object = objectAt(px, py)
  return object && { object }
}

/** Lets the pointer tell what a press would do. */
function showGrip(event: MouseEvent) {
  if (event.buttons) return
  const grip = gripAt(event)
  setAttr($('desk'), 'data-grip', grip ? (grip.corner ?? 'move') : null)
}

/**
 * Selects nothing more. While objects are gathered, a finger has to tap for that: it may move or zoom the
 * map, to find the next one.
 */
function endSelection(press: PointerEvent) {
  if (!isGathering() || !isFinger(press)) return selectObjects([])
  let isTap = true
  const move = () => {
    isTap = false
  }
  followPress(press, move, ({ type }) => {
    if (isTap && type === 'pointerup') selectObjects([])
  })
}

/** Takes hold of an object. A press beside all of them ends the selection and goes on to the map. */
function pressObject(event: PointerEvent): boolean {
  if (event.button !== 0 || !isOnDesk(event)) return false
  if (isObjectDragged()) return true
  // On a blank page there is no map to zoom: while a finger moves something, others take nothing else.
  if (fingersBefore(event).some(isFollowed)) return isObjectHeld()
  // What is being typed in a panel belongs to what is selected until now.
  if (lessonSel()) giveKeysToStage()
  const grip = gripAt(event)
  if (!grip) {
    if (startMarquee(event)) return true
    if (lessonSel() || isGathering()) endSelection(event)
    return false
  }
  giveKeysToStage()
  takeObject(event, grip)
  return true
}

/** What waits to be filled opens with one click: its editor, or the choice of a picture. */
function tapOf(object: PageObject): (() => void) | undefined {
  if (awaitsPicture(object, slideObjects())) return () => choosePicture()
  return isPlaceholder(object, slideObjects())
    ? () => editObjectText(object as TextObject)
    : undefined
}

/**
 * What a press does while objects are gathered. One more joins at once, so that all can be moved from
 * there; one of them leaves by a tap.
 */
function gather(event: PointerEvent, object: PageObject) {
  const isNew = !selectedObjects().includes(object)
  if (isNew) toggleSelected(object)
  startDrag(event, object, isNew ? {} : { tap: () => toggleSelected(object) })
}

/**
 * What a press does with an object. With Shift it joins what is selected, or leaves it; only the one
 * that alone is selected hears such a press first, which may be about its cells.
 */
function takeObject(event: PointerEvent, { object, corner }: Grip) {
  if (corner) return startDrag(event, object, { corner })
  const isAlone = selectedObjects().length === 1 && lessonSel() === object
  if (event.shiftKey && !isAlone) return toggleSelected(object)
  if (isGathering()) return gather(event, object)
  selectPressed(object)
  if (kindOf(object)?.press?.(object, event)) return
  if (event.shiftKey) toggleSelected(object)
  else startDrag(event, object, { tap: tapOf(object) })
}

export const objectPointer: PointerHandler = {
  press: pressObject,
  double(event) {
    const object = gripAt(event)?.object
    // The first of the two presses has opened what waits to be filled.
    if (object && !isGathering() && !tapOf(object)) kindOf(object)?.open?.(object, event)
    return !!object
  },
  menu(event) {
    const object = gripAt(event)?.object
    if (object) openObjectMenu(object, { x: event.clientX, y: event.clientY })
    return !!object
  },
}

export function startObjectPointer() {
  window.addEventListener('pointermove', showGrip)
}

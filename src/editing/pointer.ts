import './pointer.css'
import { $, setAttr } from '../core/element'
import { giveKeysToStage, type PointerLayer } from '../core/input'
import { type Corner, decoHandleAt, decoHit } from '../lesson/deco-box'
import { selectDeco } from '../lesson/deco-edit'
import type { PageObject } from '../lesson/objects'
import { screenToPage } from '../lesson/page-scale'
import { LESSON } from '../lesson/state'
import { editDecoText } from '../objects/text-editor'
import { isDecoDragged, startDrag } from './drag'
import { openDecoMenu } from './object-menu'

/** Whether the pointer is on the page or beside it, not in a field or panel above. */
function isOnDesk({ target }: Event): boolean {
  return target instanceof Element && $('desk').contains(target) && !target.closest('#txtInput')
}

/** What a press there takes hold of: a corner of the selected object, else the topmost object. */
function gripAt(event: MouseEvent): { object: PageObject; corner?: Corner } | undefined {
  if (LESSON.mode !== 'prep' || !isOnDesk(event)) return undefined
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const corner = LESSON.sel && decoHandleAt(LESSON.sel, px, py)
  if (corner) return { object: LESSON.sel!, corner }
  const object = decoHit(px, py)
  return object && { object }
}

/** Lets the pointer tell what a press would do. */
function showGrip(event: MouseEvent) {
  if (event.buttons) return
  const grip = gripAt(event)
  setAttr($('desk'), 'data-grip', grip ? (grip.corner ?? 'move') : null)
}

/** Takes hold of an object. A press beside all of them ends the selection and goes on to the map. */
function pressObject(event: PointerEvent): boolean {
  if (event.button !== 0 || !isOnDesk(event)) return false
  if (isDecoDragged()) return true
  const grip = gripAt(event)
  if (!grip) {
    if (LESSON.sel) selectDeco()
    return false
  }
  giveKeysToStage()
  selectDeco(grip.object)
  startDrag(event, grip.object, grip.corner)
  return true
}

export const decoPointer: PointerLayer = {
  press: pressObject,
  double(event) {
    const object = gripAt(event)?.object
    if (object) editDecoText(object)
    return !!object
  },
  menu(event) {
    const object = gripAt(event)?.object
    if (object) openDecoMenu(object, { x: event.clientX, y: event.clientY })
    return !!object
  },
}

export function startDecoPointer() {
  window.addEventListener('pointermove', showGrip)
}

/*
 * Inserts text boxes at a set place on the page, with size, colour and alignment taken from the
 * text selected last. That memory fills just after startInserting has begun to listen; until then
 * the defaults hold.
 */
import { on } from '../core/joints/announce'
import { tip } from '../core/windows/messages'
import { insertObjects } from '../lesson/page/edit-objects'
import { lessonSel } from '../lesson/page/selection'
import { newObjectId, type TextObject } from '../lesson/records/objects'
import { awaitsPicture, NEW_TEXT } from '../lesson/records/placeholders'
import { slideObjects } from '../lesson/records/state'

/** The text that was selected last: new ones look like it. */
let last: Partial<TextObject> = {}

export function insertText() {
  const { size = 28, color = '#1a2432', align = 'left' } = last
  const look = { size, color, align, bg: '#ffffff', bgAlpha: 0.82 }
  const box = { x: 0.3, y: 0.32, w: 0.4, h: 0.14 }
  insertObjects({ id: newObjectId(), type: 'text', text: NEW_TEXT, ...box, ...look })
  tip('文字框已插入：拖动移动、四角缩放、双击改字、右键删除', 3600)
}

export function startInserting() {
  on('selection', () => {
    const object = lessonSel()
    // Keeps the object itself, not a copy, so changes made to it later count too.
    if (object?.type === 'text' && !awaitsPicture(object, slideObjects())) last = object
  })
}

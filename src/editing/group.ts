import { operation } from '../core/joints/operation'
import { toast } from '../core/windows/messages'
import { bind } from '../lesson/page/groups'
import { selectedObjects } from '../lesson/page/selection'
import type { PageObject } from '../lesson/records/objects'
import { pushUndo } from '../mapview/undo/history'

/** The selected objects when there are several; else the user is told how to select them. */
export function severalSelected(): readonly PageObject[] | undefined {
  const objects = selectedObjects()
  if (objects.length > 1) return objects
  toast('先选中两个以上的对象：按住 Shift 点选或框选，或用对象菜单里的「选择多个」', 3600)
  return undefined
}

/** Makes a group of objects that were none. */
export const makeGroup = operation(bind)

/** Has the selected objects selected, moved and copied as one from now on. */
export function groupSelected() {
  const objects = severalSelected()
  if (!objects) return
  pushUndo()
  makeGroup(objects)
  toast(`已组合 ${objects.length} 个对象`, 1800)
}

export function ungroupSelected() {
  const grouped = selectedObjects().filter(({ gid }) => gid)
  if (!grouped.length) return toast('选中的对象没有组合', 1800)
  pushUndo()
  for (const object of grouped) delete object.gid
  toast('已取消组合', 1500)
}

import { toast } from '../core/windows/messages'
import { bind } from '../lesson/page/groups'
import { selectedObjects } from '../lesson/page/selection'
import { pushUndo } from '../mapview/undo/history'

/** Has the selected objects selected, moved and copied as one from now on. */
export function groupSelected() {
  const objects = selectedObjects()
  if (objects.length < 2) return toast('先按住 Shift 点选（或框选）两个以上对象再组合', 2400)
  pushUndo()
  bind(objects)
  toast(`已组合 ${objects.length} 个对象`, 1800)
}

export function ungroupSelected() {
  const grouped = selectedObjects().filter(({ gid }) => gid)
  if (!grouped.length) return toast('选中的对象没有组合', 1800)
  pushUndo()
  for (const object of grouped) delete object.gid
  toast('已取消组合', 1500)
}

import topSvg from 'lucide-static/icons/bring-to-front.svg?raw'
import pasteSvg from 'lucide-static/icons/clipboard-paste.svg?raw'
import copySvg from 'lucide-static/icons/copy.svg?raw'
import showSvg from 'lucide-static/icons/eye.svg?raw'
import hideSvg from 'lucide-static/icons/eye-off.svg?raw'
import bottomSvg from 'lucide-static/icons/send-to-back.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { setAttr } from '../core/element'
import { type MenuEntry, openMenu } from '../core/menu'
import { toast } from '../core/messages'
import { operation } from '../core/operation'
import { moveObjectsTo, removeObjects } from '../lesson/deco-edit'
import { kindOf, nameOf, type PageObject } from '../lesson/objects'
import { PAGE_H, PAGE_W, screenToPage } from '../lesson/page-scale'
import { selectedObjects, selectPressed } from '../lesson/selection'
import { LESSON } from '../lesson/state'
import { pushUndo } from '../mapview/history'
import { copySelected, hasCopied, pasteCopied } from './clipboard'

function toggleInTeach(objects: readonly PageObject[], isHidden: boolean) {
  pushUndo()
  for (const object of objects) object.hideInTeach = isHidden
  toast(isHidden ? '这一条在授课时不再显示' : '这一条恢复在授课时显示', 2200)
}

/** What can be done with every object, whatever its type. It goes to all that are selected. */
export const objectEntries = operation((object: PageObject): MenuEntry[] => {
  const objects = selectedObjects()
  const paste = { label: '粘贴', icon: pasteSvg, hint: 'Ctrl+V', run: () => pasteCopied() }
  const isHidden = !!object.hideInTeach
  return [
    { label: '复制', icon: copySvg, hint: 'Ctrl+C', run: copySelected },
    ...(hasCopied() ? [paste] : []),
    'line',
    { label: '置于顶层', icon: topSvg, run: () => moveObjectsTo('top', objects) },
    { label: '置于底层', icon: bottomSvg, run: () => moveObjectsTo('bottom', objects) },
    'line',
    {
      label: isHidden ? '上课时显示' : '上课时隐藏',
      icon: isHidden ? showSvg : hideSvg,
      run: () => toggleInTeach(objects, !isHidden),
    },
    'line',
    {
      label: '删除',
      icon: deleteSvg,
      hint: 'Delete',
      danger: true,
      run: () => removeObjects(objects),
    },
  ]
})

/** Selects an object and offers what can be done with it: first what only its type has. */
export function openDecoMenu(object: PageObject, at: { x: number; y: number }) {
  selectPressed(object)
  const own = kindOf(object)?.menu?.(object, at) ?? []
  const entries = [...own, ...(own.length ? ['line' as const] : []), ...objectEntries(object)]
  setAttr(openMenu(entries, at), 'aria-label', nameOf(object))
}

/** The layer that puts "粘贴" on top of what the menu of an empty place offers. */
export function pasteHere(below: (event: MouseEvent) => MenuEntry[]) {
  return (event: MouseEvent): MenuEntry[] => {
    const entries = below(event)
    if (LESSON.mode !== 'prep' || !hasCopied()) return entries
    const [px, py] = screenToPage(event.clientX, event.clientY)
    const run = () => pasteCopied({ x: px / PAGE_W, y: py / PAGE_H })
    return [{ label: '粘贴', icon: pasteSvg, hint: 'Ctrl+V', run }, 'line', ...entries]
  }
}

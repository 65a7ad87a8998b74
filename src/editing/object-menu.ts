/*
 * Builds the menus for objects and for empty places of the page. Opening one on an object selects
 * it first, then joins the entries of its type with those for every object, which depend on the
 * selection and on whether something has been copied. For an empty place, pasteHere wraps another
 * builder of entries and adds pasting at the pointer.
 */
import pasteSvg from 'lucide-static/icons/clipboard-paste.svg?raw'
import copySvg from 'lucide-static/icons/copy.svg?raw'
import severalSvg from 'lucide-static/icons/list-checks.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { operation } from '../core/joints/operation'
import { setAttr } from '../core/markup/element'
import { type MenuEntry, openMenu } from '../core/windows/menu'
import { tip } from '../core/windows/messages'
import { removeObjects } from '../lesson/page/edit-objects'
import {
  gatherObjects,
  isGathering,
  selectedObjects,
  selectPressed,
} from '../lesson/page/selection'
import { kindOf, nameOf, type PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W, screenToPage } from '../lesson/records/page-scale'
import { LESSON } from '../lesson/records/state'
import { commandEntry } from '../workbench/context-menu'
import { copySelected, hasCopied, pasteCopied } from './clipboard'

function selectSeveral() {
  gatherObjects()
  tip('再点别的对象，把它们一起选中；点空白处结束', 3600)
}

/** What can be done with every object, whatever its type. It goes to all that are selected. */
export const objectEntries = operation((_object: PageObject): MenuEntry[] => [
  { label: '复制', icon: copySvg, hint: 'Ctrl+C', run: copySelected },
  ...(hasCopied()
    ? [{ label: '粘贴', icon: pasteSvg, hint: 'Ctrl+V', run: () => pasteCopied() }]
    : []),
  { label: '选择多个', icon: severalSvg, on: isGathering(), run: selectSeveral },
  'line',
  ...commandEntry('objTop', '置于顶层'),
  ...commandEntry('objBottom', '置于底层'),
  ...(selectedObjects().length > 1 ? commandEntry('objGroup') : []),
  ...(selectedObjects().some(({ gid }) => gid) ? commandEntry('objUngroup') : []),
  'line',
  ...commandEntry('objLock'),
  ...commandEntry('objHide'),
  ...commandEntry('objStyle'),
  'line',
  {
    label: '删除',
    icon: deleteSvg,
    hint: 'Delete',
    danger: true,
    // The selection is read when the entry is chosen, not when the menu is built.
    run: () => removeObjects(selectedObjects()),
  },
])

/** Selects an object and offers what can be done with it: first what only its type has. */
export function openObjectMenu(object: PageObject, at: { x: number; y: number }) {
  // This has to come before the entries are built: whether grouping and ungrouping are offered
  // depends on what is selected by then.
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
    // The point is worked out while the menu opens, so pasting goes to the place that was pressed
    // even if the view moves before the entry is chosen. It is passed as shares of the page: half
    // of PAGE_W becomes 0.5.
    const [px, py] = screenToPage(event.clientX, event.clientY)
    const run = () => pasteCopied({ x: px / PAGE_W, y: py / PAGE_H })
    return [{ label: '粘贴', icon: pasteSvg, hint: 'Ctrl+V', run }, 'line', ...entries]
  }
}

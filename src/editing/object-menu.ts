import topSvg from 'lucide-static/icons/bring-to-front.svg?raw'
import ellipseSvg from 'lucide-static/icons/circle.svg?raw'
import pasteSvg from 'lucide-static/icons/clipboard-paste.svg?raw'
import copySvg from 'lucide-static/icons/copy.svg?raw'
import showSvg from 'lucide-static/icons/eye.svg?raw'
import hideSvg from 'lucide-static/icons/eye-off.svg?raw'
import arrowSvg from 'lucide-static/icons/move-up-right.svg?raw'
import editSvg from 'lucide-static/icons/pencil.svg?raw'
import bottomSvg from 'lucide-static/icons/send-to-back.svg?raw'
import lineSvg from 'lucide-static/icons/slash.svg?raw'
import rectSvg from 'lucide-static/icons/square.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { type MenuEntry, openMenu } from '../core/menu'
import { toast } from '../core/messages'
import { moveDecoTo, removeDeco, selectDeco } from '../lesson/deco-edit'
import type { PageObject, ShapeKind, ShapeObject } from '../lesson/objects'
import { PAGE_H, PAGE_W, screenToPage } from '../lesson/page-scale'
import { LESSON } from '../lesson/state'
import { pushUndo } from '../mapview/history'
import { editDecoText } from '../objects/text-editor'
import { copyDeco, hasCopiedDeco, pasteDeco } from './clipboard'

const KINDS: [kind: ShapeKind, label: string, icon: string][] = [
  ['rect', '矩形', rectSvg],
  ['ellipse', '椭圆', ellipseSvg],
  ['line', '直线', lineSvg],
  ['arrow', '箭头', arrowSvg],
]

function kindEntries(shape: ShapeObject): MenuEntry[] {
  const entries = KINDS.map(([kind, label, icon]) => ({
    label,
    icon,
    on: (shape.kind || 'rect') === kind,
    run() {
      pushUndo()
      shape.kind = kind
    },
  }))
  return ['line', ...entries]
}

function toggleInTeach(object: PageObject) {
  pushUndo()
  object.hideInTeach = !object.hideInTeach
  toast(object.hideInTeach ? '这一条在授课时不再显示' : '这一条恢复在授课时显示', 2200)
}

/** What can be done with an object. */
function entriesFor(object: PageObject): MenuEntry[] {
  const edit = { label: '编辑文字', icon: editSvg, run: () => editDecoText(object) }
  const paste = { label: '粘贴', icon: pasteSvg, hint: 'Ctrl+V', run: () => pasteDeco() }
  const isHidden = !!object.hideInTeach
  return [
    ...(object.type === 'text' ? [edit] : []),
    { label: '复制', icon: copySvg, hint: 'Ctrl+C', run: () => copyDeco(object) },
    ...(hasCopiedDeco() ? [paste] : []),
    'line',
    { label: '置于顶层', icon: topSvg, run: () => moveDecoTo('top', object) },
    { label: '置于底层', icon: bottomSvg, run: () => moveDecoTo('bottom', object) },
    ...(object.type === 'shape' ? kindEntries(object) : []),
    'line',
    {
      label: isHidden ? '上课时显示' : '上课时隐藏',
      icon: isHidden ? showSvg : hideSvg,
      run: () => toggleInTeach(object),
    },
    'line',
    {
      label: '删除',
      icon: deleteSvg,
      hint: 'Delete',
      danger: true,
      run: () => removeDeco(object),
    },
  ]
}

/** Selects an object and offers what can be done with it. */
export function openDecoMenu(object: PageObject, at: { x: number; y: number }) {
  selectDeco(object)
  openMenu(entriesFor(object), at)
}

/** The layer that puts "粘贴" on top of what the menu of an empty place offers. */
export function pasteHere(below: (event: MouseEvent) => MenuEntry[]) {
  return (event: MouseEvent): MenuEntry[] => {
    const entries = below(event)
    if (LESSON.mode !== 'prep' || !hasCopiedDeco()) return entries
    const [px, py] = screenToPage(event.clientX, event.clientY)
    const run = () => pasteDeco({ x: px / PAGE_W, y: py / PAGE_H })
    return [{ label: '粘贴', icon: pasteSvg, hint: 'Ctrl+V', run }, 'line', ...entries]
  }
}

import boldSvg from 'lucide-static/icons/bold.svg?raw'
import groupSvg from 'lucide-static/icons/group.svg?raw'
import pictureSvg from 'lucide-static/icons/image.svg?raw'
import listSvg from 'lucide-static/icons/list.svg?raw'
import shapeSvg from 'lucide-static/icons/shapes.svg?raw'
import centerSvg from 'lucide-static/icons/text-align-center.svg?raw'
import rightSvg from 'lucide-static/icons/text-align-end.svg?raw'
import leftSvg from 'lucide-static/icons/text-align-start.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import textSvg from 'lucide-static/icons/type.svg?raw'
import ungroupSvg from 'lucide-static/icons/ungroup.svg?raw'
import type { Command } from '../core/commands'
import { tip } from '../core/messages'
import { insertDeco, removeObjects } from '../lesson/deco-edit'
import { newObjectId } from '../lesson/objects'
import { lessonSel, selectedObjects } from '../lesson/selection'
import { LESSON } from '../lesson/state'
import { choosePicture } from '../objects/picture/picture-files'
import { groupSelected, ungroupSelected } from './group'
import { isListShown, toggleList } from './object-list'
import { alignText, isAligned, isBold, nextText, toggleBold } from './text-look'

const isPreparing = () => LESSON.mode === 'prep'

function insertText() {
  const box = { x: 0.3, y: 0.32, w: 0.4, h: 0.14 }
  const look = { ...nextText, bg: 'rgba(255,255,255,.82)' }
  insertDeco({ id: newObjectId(), type: 'text', text: '双击编辑文字', ...box, ...look })
  tip('文字框已插入：拖动移动、四角缩放、双击改字、右键删除', 3600)
}

function insertShape() {
  insertDeco({ id: newObjectId(), type: 'shape', kind: 'rect', x: 0.36, y: 0.34, w: 0.28, h: 0.3 })
}

function deleteSelected() {
  if (lessonSel()) removeObjects(selectedObjects())
  else tip('先点一下要删除的文字、图片或交互框', 2400)
}

/** What the ribbon offers for the objects of a page. */
export const decoCommands: Command[] = [
  {
    act: 'prepAddText',
    label: '文字',
    title: '在画面中间插入文字框（可拖动 / 缩放）',
    icon: textSvg,
    run: insertText,
  },
  {
    act: 'prepAddImg',
    label: '图片',
    title: '插入图片（PNG / JPG），可拖动缩放',
    icon: pictureSvg,
    run: () => choosePicture(),
  },
  {
    act: 'prepAddShape',
    label: '形状',
    title: '插入形状（矩形 / 椭圆 / 直线 / 箭头，右键可换）',
    icon: shapeSvg,
    run: insertShape,
  },
  { act: 'prepBold', label: '加粗', icon: boldSvg, run: toggleBold, on: isBold },
  {
    act: 'prepLeft',
    label: '左对齐',
    icon: leftSvg,
    run: () => alignText('left'),
    on: () => isAligned('left'),
  },
  {
    act: 'prepCenter',
    label: '居中',
    icon: centerSvg,
    run: () => alignText('center'),
    on: () => isAligned('center'),
  },
  {
    act: 'prepRight',
    label: '右对齐',
    icon: rightSvg,
    run: () => alignText('right'),
    on: () => isAligned('right'),
  },
  {
    act: 'prepDel',
    label: '删除',
    title: '删除选中的文字 / 图片（也可右键删除）',
    icon: deleteSvg,
    hint: 'Delete',
    run: deleteSelected,
  },
  {
    act: 'objGroup',
    label: '组合',
    title: '把选中的对象组合在一起，一起移动和复制',
    icon: groupSvg,
    hint: 'Ctrl+G',
    run: groupSelected,
  },
  {
    act: 'objUngroup',
    label: '取消组合',
    icon: ungroupSvg,
    hint: 'Ctrl+Shift+G',
    run: ungroupSelected,
  },
  {
    act: 'objList',
    label: '对象',
    title: '显示 / 隐藏右侧「对象」列表（列出本页所有文字、图片、表格、形状）',
    icon: listSvg,
    run: toggleList,
    on: isListShown,
  },
].map((command) => ({ ...command, enabled: isPreparing }))

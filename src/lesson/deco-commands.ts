/*
 * Builds two command lists for the ribbon, one for the objects on a page and one for the pages of
 * the deck. The entries hold little logic: they pass the work on to the modules that insert,
 * remove, align or add, and these act on the shared LESSON state. Both lists end in a map that
 * gives each entry the same enabled test, so a new entry gets it without further work.
 */
import boldSvg from 'lucide-static/icons/bold.svg?raw'
import duplicateSvg from 'lucide-static/icons/copy-plus.svg?raw'
import deletePageSvg from 'lucide-static/icons/file-minus.svg?raw'
import newPageSvg from 'lucide-static/icons/file-plus.svg?raw'
import pictureSvg from 'lucide-static/icons/image.svg?raw'
import shapeSvg from 'lucide-static/icons/shapes.svg?raw'
import centerSvg from 'lucide-static/icons/text-align-center.svg?raw'
import rightSvg from 'lucide-static/icons/text-align-end.svg?raw'
import leftSvg from 'lucide-static/icons/text-align-start.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import textSvg from 'lucide-static/icons/type.svg?raw'
import { tolConfirm } from '../core/dialogs'
import { tip } from '../core/messages'
import type { Command } from '../workbench/commands'
import { insertDeco, removeDeco } from './deco-edit'
import { choosePicture } from './deco-pictures'
import { alignText, isAligned, isBold, nextText, toggleBold } from './deco-ribbon'
import { newObjectId } from './objects'
import { addSlide } from './pages'
import { deleteSlide } from './slide-actions'
import { LESSON } from './state'

/**
 * Handed over as a function, not as a value, so the answer follows LESSON.mode whenever it is
 * called.
 */
const isPreparing = () => LESSON.mode === 'prep'

function insertText() {
  // Shares of the page, not pixels: 0.3 + 0.4 / 2 = 0.5 puts the box in the middle from left to
  // right.
  const box = { x: 0.3, y: 0.32, w: 0.4, h: 0.14 }
  // The background comes after the spread, so it wins over one in nextText.
  const look = { ...nextText, bg: 'rgba(255,255,255,.82)' }
  // Needs a fresh object for each call, since insertDeco may shift it: if another object already
  // begins at 0.3, 0.32, this one lands at 0.33, 0.35.
  insertDeco({ id: newObjectId(), type: 'text', text: '双击编辑文字', ...box, ...look })
  tip('文字框已插入：拖动移动、四角缩放、双击改字、右键删除', 3600)
}

function insertShape() {
  insertDeco({ id: newObjectId(), type: 'shape', kind: 'rect', x: 0.36, y: 0.34, w: 0.28, h: 0.3 })
}

function deleteSelected() {
  // removeDeco records the undo step and clears the selection itself.
  if (LESSON.sel) removeDeco(LESSON.sel)
  else tip('先点一下要删除的文字、图片或交互框', 2400)
}

/** Takes the current page out of the deck, after a question. */
async function deleteCurrentPage() {
  const isOnly = LESSON.slides.length < 2
  // The only page can't be deleted, so the question is skipped and deleteSlide just says that one
  // page must stay.
  if (isOnly || (await tolConfirm('删除当前这一页？页面上的文字图片会一起删掉。'))) {
    deleteSlide(LESSON.cur)
  }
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
    run: choosePicture,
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
].map((command) => ({ ...command, enabled: isPreparing }))

/** What the ribbon offers for the pages of the deck. */
export const pageCommands: Command[] = [
  {
    act: 'prepNewSlide',
    label: '新建',
    title: '新建一页（Ctrl+M）',
    icon: newPageSvg,
    hint: 'Ctrl+M',
    // Wrapped so that no argument given to run can reach the first parameter of addSlide, which
    // asks for a copy.
    run: () => addSlide(),
  },
  {
    act: 'prepDupSlide',
    label: '复制',
    title: '复制当前页',
    icon: duplicateSvg,
    run: () => addSlide(true),
  },
  {
    act: 'prepDelSlide',
    label: '删除',
    title: '删除当前页',
    icon: deletePageSvg,
    run: deleteCurrentPage,
  },
].map((command) => ({ ...command, enabled: isPreparing }))

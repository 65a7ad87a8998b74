/*
 * Offers the layouts in a popup and puts the chosen one on the page being edited. The command
 * builds the picker afresh at each run; a click on a card closes the popup and then applies its
 * layout, which copies the placeholders onto the page. Nothing already there is removed, so two
 * layouts applied in turn lie over each other.
 */
import layoutSvg from 'lucide-static/icons/layout-template.svg?raw'
import closeSvg from 'lucide-static/icons/x.svg?raw'
import { announce } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, h, mk } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import { toast } from '../../core/windows/messages'
import { closePopup, openPopupBelow } from '../../core/windows/popup'
import { selectObjects } from '../../lesson/page/selection'
import { newObjectId, type PageObject } from '../../lesson/records/objects'
import { activePage, LESSON, type Page, slideObjects } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'
import { LAYOUTS, type Placeholder } from './layouts'

/** Adds what a layout brings to the page being edited, above all that is there. */
export function applyLayout(name: string) {
  const page = activePage() as Page | undefined
  // Object.hasOwn keeps inherited names such as "toString" from passing as a layout.
  if (!page || !Object.hasOwn(LAYOUTS, name)) return
  const { name: label, objects } = LAYOUTS[name]
  if (objects.length) {
    // Pushed before the objects go in, so that one undo takes them all away.
    pushUndo()
    // LAYOUTS serves every page, so each object is copied and gets an id of its own, also when one
    // layout is applied twice.
    const added = objects.map((object) => ({ ...object, id: newObjectId() }) as PageObject)
    slideObjects().push(...added)
    selectObjects([])
  }
  page.layout = name
  announce('edit')
  if (objects.length) toast(`已套用「${label}」：单击占位文字就能改`, 2800)
  else toast('空白版式：直接插入文字 / 图片即可', 2200)
}

/** A text is shown by a bar where its lines begin, a frame as it is. */
function sketch(objects: Placeholder[]): SVGSVGElement {
  const drawing = mk('svg', { viewBox: '0 0 96 54', 'aria-hidden': 'true' })
  for (const { type, x, y, w, h: height, ...look } of objects) {
    const isTitle = 'bold' in look && look.bold
    // Page fractions become units of the 96 by 54 view box: x 0.07 and w 0.86 give a bar from
    // 6.72, 82.56 wide.
    const box = { x: x * 96, y: y * 54, width: w * 96, height: height * 54, rx: 1.5 }
    mk('rect', { ...box, class: type === 'shape' ? 'frame' : isTitle ? 'title' : 'text' }, drawing)
  }
  return drawing
}

function makePicker(): HTMLElement {
  const cards = Object.entries(LAYOUTS).map(([layout, { name, objects }]) => {
    const onclick = () => {
      closePopup()
      applyLayout(layout)
    }
    return h('button', { type: 'button', 'data-layout': layout, onclick }, sketch(objects), name)
  })
  const close = iconButton('关闭', closeSvg, { onclick: closePopup })
  const head = h('div', { class: 'layout-head' }, '选择版式', close)
  const look = { id: 'layoutPop', class: 'popup', role: 'dialog', 'aria-label': '选择版式' }
  return h('div', look, head, ...cards)
}

export const layoutCommand: Command = {
  act: 'layouts',
  label: '版式',
  title: '选一个版式：标题页 / 标题和内容 / 两栏 / 仅标题 / 图片和标题 / 空白',
  icon: layoutSvg,
  run: () => openPopupBelow($('ptLayoutBtn'), makePicker()),
  enabled: () => LESSON.mode === 'prep',
}

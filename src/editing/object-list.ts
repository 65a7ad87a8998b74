/*
 * Keeps a list of the objects on the page being edited, one row each and the topmost first, and
 * turns presses on a row into a selection or a change to the object's group. Rows stay in a map
 * between renderings, so an object that is still there gets its old row, refreshed by showRow. A
 * press finds its object by the position of its row, so the list must be rendered again whenever
 * the order on the page changes; thenObjectList does that after the step it wraps.
 */
import eyeSvg from 'lucide-static/icons/eye.svg?raw'
import hiddenSvg from 'lucide-static/icons/eye-off.svg?raw'
import lockedSvg from 'lucide-static/icons/lock.svg?raw'
import openSvg from 'lucide-static/icons/lock-open.svg?raw'
import downSvg from 'lucide-static/icons/move-down.svg?raw'
import upSvg from 'lucide-static/icons/move-up.svg?raw'
import { $, arrange, h, setAttr, setText } from '../core/markup/element'
import { icon } from '../core/markup/markup'
import { moveObjectsTo } from '../lesson/page/edit-objects'
import { groupOf } from '../lesson/page/groups'
import {
  isGathering,
  lessonSel,
  selectedObjects,
  selectObjects,
  toggleSelected,
} from '../lesson/page/selection'
import { kindOf, nameOf, type PageObject } from '../lesson/records/objects'
import { LESSON, slideObjects } from '../lesson/records/state'
import { reveal } from '../mapview/reveal'
import { retitle, rowButton } from '../workbench/layer-rows'
import { switchInClass, switchLock } from './whole'

/** A row of the list. It stays while its object is there, so that the focus does, too. */
interface Row {
  item: HTMLLIElement
  name: HTMLButtonElement
  label: HTMLElement
  button: Record<'eye' | 'up' | 'down' | 'lock', HTMLButtonElement>
}

/** The rows by the ids of their objects and the types that they have. */
let rows = new Map<string, Row>()

function makeRow(object: PageObject): Row {
  const label = h('span')
  const drawing = kindOf(object)?.icon
  const name = h('button', { type: 'button', class: 'lyr-name' }, drawing && icon(drawing), label)
  // The eye and the lock get no title here, because showRow sets theirs from the object's state at
  // each rendering.
  const button = {
    eye: rowButton('eye', '', eyeSvg, hiddenSvg),
    up: rowButton('up', '上移一层（更靠前）', upSvg),
    down: rowButton('down', '下移一层（更靠后）', downSvg),
    lock: rowButton('lock', '', openSvg, lockedSvg),
  }
  button.eye.classList.add('lyr-eye')
  const { eye, up, down, lock } = button
  const acts = h('span', { class: 'lyr-acts' }, up, down, lock)
  const row = h('div', { class: 'lyr-row' }, eye, name, acts)
  const item = h('li', { class: 'lyr-item', 'data-type': object.type }, row)
  return { item, name, label, button }
}

function showRow({ item, name, label, button }: Row, object: PageObject) {
  const text = nameOf(object)
  setText(label, text)
  setAttr(name, 'title', text)
  const isSelected = selectedObjects().includes(object)
  setAttr(name, 'aria-pressed', String(isSelected))
  item.classList.toggle('on', isSelected)
  item.classList.toggle('cur', object === lessonSel())
  const { eye, up, down, lock } = button
  eye.classList.toggle('off', !!object.hideInTeach)
  retitle(eye, object.hideInTeach ? '授课时隐藏中，点一下恢复' : '点一下：授课时不显示')
  lock.classList.toggle('on', !!object.locked)
  retitle(lock, object.locked ? '已锁定：点一下解锁' : '点一下锁定（画布上点不中、拖不动）')
  // A group can't go up when the last places of the list, as many as it has members, are all its
  // own. In a list a, b, c, d the group c, d fills the last two, so up is disabled; the group b, d
  // doesn't, as c is among them, so it can still move. The same holds for down at the start of the
  // list.
  const [list, group] = [slideObjects(), groupOf(object)]
  const isAll = (end: PageObject[]) => end.every((other) => group.includes(other))
  up.disabled = isAll(list.slice(-group.length))
  down.disabled = isAll(list.slice(0, group.length))
}

/** Lists the objects of the page being edited, the topmost first. */
function renderObjectList() {
  if (LESSON.mode !== 'prep') return
  const shown = new Map<string, Row>()
  // The page's list runs from the bottom up. The copy matters: reverse() on the list itself would
  // turn the stacking of the page over.
  for (const object of [...slideObjects()].reverse()) {
    const key = `${object.type} ${object.id}`
    const row = rows.get(key) ?? makeRow(object)
    showRow(row, object)
    shown.set(key, row)
  }
  // Rows whose objects are gone or belong to another page are forgotten here.
  rows = shown
  arrange(
    $('objList'),
    [...rows.values()].map(({ item }) => item),
  )
  setText($('objCount'), String(rows.size))
  $('objNone').hidden = rows.size > 0
}

/** The wrapper by which the list follows the page. */
export const thenObjectList = (below: () => void) => () => {
  below()
  renderObjectList()
}

/** What the buttons of a row do. They take all of its group. */
const ACTS: Record<string, (objects: readonly PageObject[]) => void> = {
  eye: switchInClass,
  up: (objects) => moveObjectsTo('up', objects),
  down: (objects) => moveObjectsTo('down', objects),
  lock: switchLock,
}

function pressRow(event: MouseEvent) {
  const target = event.target as Element
  const index = [...$('objList').children].findIndex((item) => item.contains(target))
  // Row 0 is the topmost object, at(-1); row 2 is at(-3). A press beside all rows gives the index
  // -1 and so at(0), the bottom object, which is why the next line tests the index as well.
  const object = slideObjects().at(-1 - index)
  if (index < 0 || !object) return
  const act = target.closest<HTMLElement>('[data-row]')?.dataset.row
  if (act) ACTS[act](groupOf(object))
  else if (event.shiftKey || isGathering()) toggleSelected(object)
  else selectObjects([object])
}

const section = () => $<HTMLDetailsElement>('objSec')

/** Whether the list can be seen: its column may be scrolled to other things. */
function isInSight(): boolean {
  // Tests a point just under the heading, where an open section has its content. Outside the
  // window elementFromPoint gives null, which counts as not in sight.
  const { left, bottom } = section().querySelector('summary')!.getBoundingClientRect()
  return section().contains(document.elementFromPoint(left + 20, bottom + 10))
}

/** Shows the list, whatever hides it, or folds it. */
export function toggleList() {
  if (isInSight()) {
    section().open = false
    return
  }
  reveal(section())
  section().scrollIntoView({ block: 'nearest' })
}

export function startObjectList() {
  $('objList').addEventListener('click', pressRow)
}

/*
 * Runs the window in which land use classes are listed, drawn with, hidden, cleared and added.
 * Presses that edit go through changeLand, turnClass or setActive, which alter S.land and announce
 * 'land use'; that announcement redraws the list, so the handlers needn't touch the rows.
 * startLandPanel has to run first, since it makes the window and attaches the listeners.
 */
import eyeSvg from 'lucide-static/icons/eye.svg?raw'
import hiddenSvg from 'lucide-static/icons/eye-off.svg?raw'
import penSvg from 'lucide-static/icons/pencil.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { closesOnEscape } from '../../core/input/escape'
import { isComposed } from '../../core/input/input'
import { announce, on } from '../../core/joints/announce'
import { $, arrange, h, setAttr, setText } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import { isInClass } from '../../core/state/mode'
import type { LandClass } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tolConfirm } from '../../core/windows/dialogs'
import { tip, toast } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { cancelOutline } from '../outline/outlines'
import { changeLand, classOf, parcelsOf, turnClass } from './land'
import { landSelDelete, newParcel, setActive, undoOne } from './parcels'

/** Hides a class or shows it again. False when there is none with this id. */
export function landToggleType(id: string): boolean {
  const type = classOf(id)
  if (!type) return false
  toast(turnClass(type), 1600)
  return true
}

async function clearClass({ id, name }: LandClass) {
  const count = parcelsOf(id).length
  if (!count) return toast(`「${name}」还没有地块`, 1800)
  const question = `删除「${name}」的全部 ${count} 块用地？（删除后可用「撤销」找回）`
  if (!(await tolConfirm(question))) return
  // The list is read again after the answer, so parcels of other classes that arrived while the
  // dialog was open are kept.
  changeLand({ items: S.land.items.filter(({ t }) => t !== id) })
  toast(`已删除「${name}」的 ${count} 块`)
}

async function clearAll() {
  const count = S.land.items.length
  if (!count) return toast('还没有画过地块', 1800)
  if (!(await tolConfirm(`清空全部 ${count} 块用地？（清空后可用「撤销」找回）`))) return
  // Only the parcels go, the classes stay. As this is one changeLand call, a single undo brings
  // them all back.
  changeLand({ items: [] })
  toast('已清空全部地块')
}

function addClass() {
  const field = $<HTMLInputElement>('landNewName')
  // Trimmed and cut to 12 characters before the comparison below, so that duplicates are sought in
  // the form that is stored.
  const name = field.value.trim().slice(0, 12)
  if (!name) {
    field.focus()
    return toast('先给新类型起个名字', 2000)
  }
  if (S.land.types.some((type) => type.name === name)) {
    return toast(`已经有叫「${name}」的类型了`, 2400, true)
  }
  const color = $<HTMLInputElement>('landNewColor').value
  const type = { id: `t${Date.now().toString(36)}`, name, color, on: true }
  changeLand({ types: [...S.land.types, type] })
  field.value = ''
  toast(`已新增类型「${name}」，点它的画笔就能画`)
}

/** The row of each class, which stays while the class changes: focus and double presses outlive it. */
const rows = new Map<string, HTMLElement>()

function makeRow(id: string): HTMLElement {
  // A row outlives the class objects, which are replaced at each edit. Its handlers therefore hold
  // only the id and find the class when pressed; if it has gone, nothing happens.
  const current = (act: (type: LandClass) => unknown) => () => {
    const type = classOf(id)
    if (type) act(type)
  }
  const draw = current(() => setActive(id))
  return h(
    'li',
    { class: 'land-row' },
    h('button', { type: 'button', class: 'land-name', onclick: draw }, h('i'), h('span'), h('b')),
    iconButton('用这一类画地块', penSvg, { onclick: draw }),
    h('span', { class: 'land-eye' }),
    iconButton('删除这一类的全部地块', deleteSvg, { onclick: current(clearClass) }),
  )
}

function rowOf({ id, name, color, on }: LandClass): HTMLElement {
  const row = rows.get(id) ?? makeRow(id)
  rows.set(id, row)
  const isActive = id === S.land.active
  row.classList.toggle('on', isActive)
  row.classList.toggle('off', !on)
  const [swatch, label, count] = row.querySelectorAll<HTMLElement>('.land-name > *')
  setAttr(row.querySelector('.land-name')!, 'aria-pressed', String(isActive))
  swatch.style.background = color
  setText(label, name)
  setText(count, String(parcelsOf(id).length))
  const eye = row.querySelector<HTMLElement>('.land-eye')!
  // The button is made anew only when `on` has changed. A new row has no `data-on` yet, so its
  // first pass always makes one.
  if (eye.dataset.on !== String(on)) {
    eye.dataset.on = String(on)
    const title = on ? '隐藏这一类' : '显示这一类'
    eye.replaceChildren(
      iconButton(title, on ? eyeSvg : hiddenSvg, { onclick: () => landToggleType(id) }),
    )
  }
  return row
}

function renderPanel() {
  const { types, items } = S.land
  arrange($('landList'), types.map(rowOf))
  // Counts the distinct classes among the parcels: farm, water, water gives 3 parcels in 2
  // classes.
  const used = new Set(items.map(({ t }) => t)).size
  setText($('landStat'), items.length ? `共 ${items.length} 块 · ${used} 类` : '尚未绘制地块')
}

/**
 * Assigned in startLandPanel; the functions that open, close or ask for the panel fail before
 * that.
 */
let panel: FloatingWindow

export const isLandOpen = () => panel.isOpen()

export function openLandPanel() {
  panel.open()
  announce('tool')
  tip('点某一类的画笔，再在图上依次点击围出地块', 3200)
}

function closed() {
  // Without an id setActive finds no class, so drawing ends and a ring that was begun is dropped.
  if (S.land.active) setActive()
  announce('tool')
}

export function toggleLandPanel() {
  if (!panel.isOpen()) return openLandPanel()
  panel.close()
  closed()
}

let forgetEscape = () => {}

/** While parcels are drawn, Escape ends that and leaves the panel open. */
function listenToEscape() {
  // This runs at each 'land use' announcement, so the previous listener is withdrawn first;
  // otherwise they would pile up while a class is active.
  forgetEscape()
  if (S.land.active) {
    forgetEscape = closesOnEscape($('landList'), () => cancelOutline(newParcel))
  }
}

export function startLandPanel() {
  panel = floatingWindow($('landPanel'), { name: 'land', docks: true, closed })
  // A class begins with nothing over its page.
  on('mode', () => {
    // The check for an open panel matters, as toggling a closed one would open it.
    if (isInClass() && panel.isOpen()) toggleLandPanel()
  })
  $('landAdd').addEventListener('click', addClass)
  $('landNewName').addEventListener('keydown', (event) => {
    // Enter that only confirms characters in an input method must not add the class yet.
    if (event.key === 'Enter' && !isComposed(event)) addClass()
  })
  $('landUndo').addEventListener('click', undoOne)
  $('landDelSel').addEventListener('click', landSelDelete)
  $('landClear').addEventListener('click', clearAll)
  on('land use', () => {
    renderPanel()
    listenToEscape()
  })
  // Fills the list from the present state; later passes wait for an announcement.
  renderPanel()
}

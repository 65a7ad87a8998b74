/*
 * Fills a dialog with one card for each project that listProjects gives, and lets the user open,
 * delete, export or import from there. openProjLib reads the library through refresh and shows the
 * dialog only if that worked. A click on a card puts it in plSel, which the open, delete and
 * export actions work on. startLibrary has to run first, since it finds the elements and creates
 * the dialog that the rest relies on.
 */
import mapSvg from 'lucide-static/icons/map.svg?raw'
import { $, h } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { user } from '../../core/outside/server'
import { tolConfirm } from '../../core/windows/dialogs'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { reason, toast } from '../../core/windows/messages'
import { savedAs } from '../../core/work/files'
import { saveProjectAs } from '../files/write-file'
import { lineageOf } from '../records/lineage'
import {
  type Card,
  deleteProject,
  getProject,
  hidesProjects,
  listProjects,
} from '../stores/library-store'
import { forgetCopy } from '../workspace/copies'
import { isBound, projId } from '../workspace/current'
import { takeApart } from '../workspace/snapshot'
import { openFromLibrary, projOpenFile } from './open'

let dialog: MarkedDialog
let grid: HTMLElement
/** Says that there is more to see for whoever signs in. */
let hiddenNote: HTMLElement
/** Buttons for the selected project. */
let needSelection: HTMLButtonElement[] = []
let plSel: Card | undefined

const nameOf = ({ name }: Card) => name || '未命名项目'

function timeOf({ ts }: Card): string {
  // A record without a time, or with 0, shows the present moment.
  const time = new Date(ts || Date.now())
  return time.toLocaleString('zh-CN', { dateStyle: 'long', timeStyle: 'short' })
}

const cards = () => [...grid.querySelectorAll<HTMLElement>('.pl-card')]

/**
 * Called without arguments it clears the selection: no card matches undefined, so all lose their
 * mark and the buttons that need one are disabled.
 */
function select(card?: Card, chosen?: HTMLElement) {
  plSel = card
  for (const other of cards()) {
    other.classList.toggle('on', other === chosen)
    other.setAttribute('aria-pressed', String(other === chosen))
  }
  for (const button of needSelection) button.disabled = !card
}

/** The file of a lesson, with its folder: classes often have files of one name. */
const fileOf = ({ file }: Card) =>
  file?.path?.split(/[\\/]/).slice(-2).join(' / ') ?? file?.label ?? '只在项目库里'

/** The card of a project. One that shares its name with another one says where it lives. */
function cardButton(card: Card, _: number, cards: Card[]): HTMLElement {
  // Two projects without a name count as namesakes too, because nameOf gives both the same
  // placeholder.
  const isOneOfSome = cards.some((other) => other !== card && nameOf(other) === nameOf(card))
  const picture = card.thumb ? h('img', { src: card.thumb, alt: '' }) : icon(mapSvg)
  const button = h(
    'button',
    { type: 'button', class: 'pl-card', title: nameOf(card), ondblclick: openSelected },
    h('span', { class: 'pl-picture' }, picture),
    h('b', {}, nameOf(card)),
    h('small', {}, ...(isOneOfSome ? [fileOf(card), h('br')] : []), timeOf(card)),
  )
  button.addEventListener('click', () => select(card, button))
  button.addEventListener('keydown', (event) => {
    // Enter on a card that isn't selected stays an ordinary click and selects it; the next Enter
    // opens it. A key held down does not run through both steps.
    if (event.key !== 'Enter' || event.repeat || card !== plSel) return
    event.preventDefault()
    openSelected()
  })
  return button
}

/** Reads the library anew. False when it can't be read, with a message. */
async function refresh(): Promise<boolean> {
  try {
    // map hands over the whole list as third argument, which cardButton needs to find namesakes.
    const found = (await listProjects()).map(cardButton)
    const hasMore = !user() && (await hidesProjects())
    const note = '项目库还是空的 —— 用「文件 → 保存项目」把当前作品存进来'
    // The note on an empty library appears only when nothing is hidden either; otherwise
    // hiddenNote explains the empty grid.
    grid.replaceChildren(
      ...(found.length || hasMore ? found : [h('p', { class: 'empty-note' }, note)]),
    )
    hiddenNote.hidden = !hasMore
    // The old cards are gone from the grid, so a selection kept from them would point at nothing
    // visible.
    select()
    return true
  } catch (error) {
    toast(`无法读取项目库：${reason(error)}`, 3200, true)
    return false
  }
}

function openSelected() {
  if (!plSel) return
  dialog.close()
  openFromLibrary(plSel.id)
}

async function removeSelected() {
  if (!plSel) return
  // Kept now, because refresh clears plSel further down.
  const { id } = plSel
  const question = `删除项目「${nameOf(plSel)}」？此操作不可恢复。`
  if (!(await tolConfirm(question, '删除'))) return
  // Must be read before refresh replaces the cards. With three cards and place 1, focus goes to
  // the new card at 1; with place 2 there is none, so the last one gets it, and an empty grid
  // leaves the import button.
  const place = cards().findIndex((card) => card.classList.contains('on'))
  await deleteProject(id)
  if (id === projId) forgetCopy('library')
  await refresh()
  // Keys go on where they were.
  const left = cards()
  const next = left[place] ?? left.at(-1) ?? $('plImport')
  next.focus()
}

/** Saves the selected project in a file of the user's choice. The open one stays as it is. */
async function exportSelected() {
  // Relies on the export button being disabled while nothing is selected.
  const { id, name } = plSel!
  // Handed over as a function, so the record is read when saveProjectAs asks for it, and a project
  // deleted by then raises an error.
  const make = async () => {
    const snapshot = await getProject(id)
    if (!snapshot) throw new Error('项目库里没有这个项目了')
    return takeApart({ ...snapshot, ts: Date.now(), madeFrom: lineageOf(snapshot) })
  }
  try {
    const file = await saveProjectAs(name || '项目', make)
    if (file) toast(`${savedAs(isBound(file))}：${file.label}`, 3200)
  } catch (error) {
    toast(`导出失败：${reason(error)}`, 3600, true)
  }
}

function importFile() {
  dialog.close()
  projOpenFile()
}

/** Shows the saved projects, to open, delete and export them. */
export async function openProjLib() {
  // Focus starts on the first card, or on the import button when there is none before it.
  if (await refresh()) dialog.open(dialog.box.querySelector<HTMLElement>('.pl-card, #plImport')!)
}

export function startLibrary() {
  grid = $('plGrid')
  hiddenNote = $('plHidden')
  needSelection = ['plOpen', 'plDel', 'plExport'].map((id) => $<HTMLButtonElement>(id))
  const actions = {
    plOpen: openSelected,
    plDel: removeSelected,
    plExport: exportSelected,
    plImport: importFile,
  }
  for (const [id, run] of Object.entries(actions)) $(id).addEventListener('click', run)
  dialog = markedDialog('projLib', {
    closeButton: 'plClose',
    confirm: openSelected,
    besideCancels: true,
  })
}

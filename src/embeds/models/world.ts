/*
 * Runs the dialog in which models are tried out, put into the lesson, uploaded and deleted. The
 * platform's list is read at each opening and kept in `models`; the search and the chips only
 * filter that copy and paint again, without asking the server. The user's own models are painted
 * separately, from their store, whenever it announces a change. `startWorld` has to run before the
 * dialog can open, since it fills `parts` and `dialog`.
 */
import boxesSvg from 'lucide-static/icons/boxes.svg?raw'
import { onWords } from '../../core/input/words'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, setAttr, setText } from '../../core/markup/element'
import { isStudentEdition } from '../../core/outside/edition'
import { serverAddress } from '../../core/outside/server-address'
import { tolConfirm } from '../../core/windows/dialogs'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { type Model, nameOfModel } from './model'
import { takeModelFile } from './model-file'
import { deleteOwnModel, listOwnModels, type OwnModel } from './own-models'
import { askPlatformModels, type PlatformModel } from './platform-list'
import { isUsable, putInLesson } from './use-model'
import { startViewer, viewModel } from './viewer'
import { type CardActs, gridNote, ownCard, platformCard } from './world-cards'

let dialog: MarkedDialog
let parts: Record<'grid' | 'count' | 'mine' | 'search' | 'chips', HTMLElement>

/** The platform's list as it was last read; nothing while it hasn't been. */
let models: PlatformModel[] | undefined
/**
 * The product line chosen by a chip; while it is empty, models of all lines are shown.
 */
let line = ''
/**
 * True only when reading failed and no earlier list is there to show instead.
 */
let isFailed = false

/**
 * The dialog closes once the page is in the lesson; if the user cancels the choice of a place, it
 * stays open.
 */
const insert = (model: Model) => putInLesson(model, () => dialog.close())

async function remove(own: OwnModel) {
  const question = `删除「${own.name || '这个模型'}」？已插进课件的仍保留。`
  if (!(await tolConfirm(question, '删除'))) return
  // The model is only marked as deleted, so lessons that hold its id still find it. Storing the
  // mark announces 'own models', which paints the list again.
  await deleteOwnModel(own.id)
  toast('已从我的模型删除')
}

const acts: CardActs = {
  view: (model) => isUsable(model) && viewModel(model),
  insert,
  remove,
}

const searched = () => (parts.search as HTMLInputElement).value.trim().toLowerCase()

function isWanted(model: PlatformModel): boolean {
  const { name, tagline, desc, tags = [] } = model
  // Missing fields join as empty text, so they do no harm. An empty search is found in every text
  // and lets all models through.
  const text = [name, tagline, desc, ...tags].join(' ').toLowerCase()
  return (!line || model.line === line) && text.includes(searched())
}

/**
 * The order of the cases matters: without a server address nothing is ever read, so the note about
 * reading would stand there forever if it came first. The last case is left for a list that has
 * models, none of which pass the filter.
 */
function emptyNote(): HTMLElement {
  const upload = isStudentEdition() ? '' : '可以先在下面上传自己做的 HTML 模型。'
  if (!serverAddress()) {
    return gridNote(
      '还没有设置服务器地址',
      '平台的模型要连上服务器才能看到：在「账号」里填一次地址。',
    )
  }
  if (isFailed) return gridNote('模型世界暂时连不上', upload)
  if (!models) return gridNote('正在读取模型世界…', '')
  if (!models.length) return gridNote('模型世界暂时没有上架模型', upload)
  return gridNote('没有符合条件的模型', '换个关键词或筛选条件试试。')
}

function paintPlatform() {
  const wanted = (models ?? []).filter(isWanted)
  // Shown before all, for instance `3 / 12` when 3 of 12 models pass the filter.
  setText(parts.count, models ? `${wanted.length} / ${models.length}` : '')
  const cards = wanted.map((model) => platformCard(model, acts))
  parts.grid.replaceChildren(...(cards.length ? cards : [emptyNote()]))
}

async function readPlatform() {
  isFailed = false
  // Paints before asking: an earlier list stays usable meanwhile, and the first time the note
  // about reading appears.
  paintPlatform()
  if (!serverAddress()) return
  try {
    models = await askPlatformModels()
  } catch {
    isFailed = !models
  }
  paintPlatform()
}

/** On a school's website they are the teacher's. */
async function paintMine() {
  if (isStudentEdition()) return
  const cards = (await listOwnModels()).map((own) => ownCard(own, acts))
  const how = '点右上角「上传模型（HTML）」，把做好的网页模型放进来。'
  parts.mine.replaceChildren(...(cards.length ? cards : [gridNote('还没有自己的模型', how)]))
}

/** Shows all models, to be tried alone or put into the lesson. */
export function openWorld() {
  readPlatform()
  paintMine()
  dialog.open()
}

export const closeWorld = () => dialog.close()

async function upload([file]: File[]) {
  const own = await takeModelFile(file)
  if (own) toast(`已加入「我的模型」：${nameOfModel(own)}`, 3000)
}

function chooseLine({ target }: Event) {
  // The click may land on something inside a chip, or between the chips, where nothing is chosen.
  const chosen = (target as Element).closest<HTMLElement>('.mw-chip')
  if (!chosen) return
  // A chip without a line of its own lifts the filter.
  line = chosen.dataset.line ?? ''
  for (const chip of parts.chips.children) {
    chip.classList.toggle('on', chip === chosen)
    setAttr(chip, 'aria-pressed', String(chip === chosen))
  }
  paintPlatform()
}

export const worldCommand: Command = {
  act: 'models',
  label: '模型世界',
  // A getter, so the edition is asked when the title is read, not when this module loads.
  get title() {
    return isStudentEdition()
      ? '模型世界：动手试一试地理过程'
      : '模型世界：单独使用，或插入到课件的指定页'
  },
  icon: boxesSvg,
  run: openWorld,
}

export function startWorld() {
  parts = {
    grid: $('mwGrid'),
    count: $('mwCount'),
    mine: $('mwMine'),
    search: $('mwSearch'),
    chips: $('mwChips'),
  }
  onWords($('mwSearch'), 0, paintPlatform)
  parts.chips.addEventListener('click', chooseLine)
  onFilesChosen('mwFile', upload)
  // Additions and deletions both reach the list this way, so neither has to paint it.
  on('own models', paintMine)
  dialog = markedDialog('modelWorld', { closeButton: 'mwBack' })
  // The viewer gets the same `insert`, so inserting from there closes this dialog, too.
  startViewer(insert)
}

import { makeLayer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { openDeck } from '../../lesson/deck/pages'
import { resetMapView } from '../../mapview/basemap/basemap'
import { setView } from '../../mapview/hand/tools'
import { commitTextInput } from '../../mapview/tools/text-input'
import { settleSingle } from '../../mapview/undo/history'
import { updatePageTags } from '../../workbench/canvas-pages'
import { keepLooks } from '../files/keep-looks'
import { projExportFile } from '../files/save-as'
import { getCard } from '../stores/library-store'
import { settleReturn } from '../workspace/as-saved'
import { hasWork, noteDecision, type SavedState, savedState } from '../workspace/changes'
import { isIn, noteOpened } from '../workspace/copies'
import { projFile, projId, projName, setProject } from '../workspace/current'
import { putLessonFlags } from '../workspace/show-workspace'
import { allDone } from '../workspace/turns'
import { noteWorkOf } from '../workspace/work-owner'
import { type Answer, askAboutWork, type Words } from './ask-work'
import { projSave } from './save'

const emptyView = () => ({ x: 0, y: 0, k: 1 })

/** Puts an empty project in place of the workspace: one page on the street map. */
export function projWipeAll() {
  keepLooks()
  if (S.shown !== '2d') setView('2d')
  S.pages = [{ name: '页面 1' }]
  S.pageCur = [null, null, null, null]
  S.curPage = 0
  S.views = S.pageCur.map(emptyView)
  S.mapFx = S.symArea = S.routePend = undefined
  S.settings = { ...S.settings, mapAuthor: '' }
  resetMapView()
  putLessonFlags()
  openDeck([], 0, { layers: [makeLayer(undefined, '图层 1')], cur: 0 })
  updatePageTags()
  setProject({})
  noteOpened({ library: { isWhole: true } })
  noteWorkOf()
}

type UnsavedState = Exclude<SavedState, '已保存'>

const BEFORE_NEW: Words = {
  title: '新建项目',
  lead: '这一节课已经备好了？先把它存成一个项目文件（.tolvane），以后双击就能打开，再从一张干净的底图开始备下一节。',
  loss: '新建后：所有页面、文字、图片、表格、标注和导入的数据都会清空，底图恢复成干净的高德街道图。',
  plain: '只新建，不保存',
  save: '保存并新建',
  noPlace: '点「保存并新建」时选文件夹',
}

/** How it stands with the work, in the words of the title row, and what is to be done. */
const stand: Record<UnsavedState, () => string> = {
  已自动保存: () => '已自动保存，还没有存成项目文件。先存成项目文件（.tolvane）',
  文件未更新: () => `的文件未更新。先把新的改动写入「${projFile?.label}」`,
  未保存: () => '还没有保存。先把它存成一个项目文件（.tolvane）',
}

/** What the work that isn't saved loses. */
function lossBy(next: string): string {
  if (!projFile) return `现在的页面、文字、图片、标注和导入的数据会被「${next}」取代，找不回来。`
  const edits = isIn('library') ? '留在项目库里' : `会被「${next}」取代，找不回来`
  return `新的改动${edits}，「${projFile.label}」里还是旧的内容。`
}

const beforeOpening = (next: string, state: UnsavedState): Words => ({
  title: '打开项目',
  lead: `${projName ? `「${projName}」` : '现在的作品'}${stand[state]()}，再打开「${next}」。`,
  loss: `不保存就打开：${lossBy(next)}`,
  plain: '直接打开，不保存',
  save: '保存并打开',
  noPlace: '点「保存并打开」时选文件夹',
})

/** The open project is opened again, and its file lacks the last edits. */
const beforeReopening = (): Words => ({
  title: '打开项目',
  lead: `「${projName}」的新改动还没有写入文件。先保存，再打开。`,
  loss: isIn('library')
    ? '不保存就打开：看到的是文件里的旧内容，新的改动留在项目库里。'
    : '不保存就打开：新的改动会被文件里的旧内容取代，找不回来。',
  plain: '直接打开，不保存',
  save: '保存并打开',
  noPlace: '',
})

/** The open project lives in the library alone: it has nothing to lose but its last edits. */
const beforeLeavingLibrary = (next: string, state: UnsavedState, isSame: boolean): Words => ({
  title: '打开项目',
  lead: `「${projName}」的新改动${state}，项目库里还没有。先保存，再打开${isSame ? '' : `「${next}」`}。`,
  loss: isSame
    ? '不保存就打开：新的改动会被项目库里的旧内容取代，找不回来。'
    : '不保存就打开：只有新的改动找不回来，项目库里还是旧的内容。',
  plain: '直接打开，不保存',
  save: '保存并打开',
  noPlace: '项目库',
})

/** Saves the project of the library there under another name: the old one stays as it was. */
async function saveBeside(name: string): Promise<boolean> {
  const before = { name: projName, id: projId }
  setProject({ name })
  const isSaved = await projSave()
  if (!isSaved) setProject(before)
  return isSaved
}

/**
 * Does what the user answered. True when something else may take the place of the work. One that `hasHome`
 * is saved there, unless it gets another name.
 */
export async function followAnswer(answer: Answer, hasHome = !!projFile): Promise<boolean> {
  if (answer) noteDecision()
  if (answer?.mode !== 'save') return !!answer
  if (hasHome && answer.name === projName) return projSave()
  return hasHome && !projFile ? saveBeside(answer.name) : projExportFile(answer.name)
}

/** Settles when the workspace has all that was opened and typed. */
export async function workIsThere() {
  await allDone()
  commitTextInput()
  settleSingle()
}

/**
 * Asks before a project is opened in place of work that isn't where its project lives. It may be the same
 * project.
 */
export async function mayReplace(next: string, isSame = false): Promise<boolean> {
  await workIsThere()
  settleReturn()
  const state = savedState()
  if (state === '已保存') {
    await keepLooks()
    return true
  }
  const isInLibrary = !projFile && !!projId && !!(await getCard(projId).catch(() => undefined))
  const inFile = () => (isSame && projFile ? beforeReopening() : beforeOpening(next, state))
  const words = isInLibrary ? beforeLeavingLibrary(next, state, isSame) : inFile()
  return followAnswer(await askAboutWork(words), isInLibrary || !!projFile)
}

/** Begins a new project, after a question when there is anything to lose. */
export async function projNew() {
  await workIsThere()
  const answer = hasWork() ? await askAboutWork(BEFORE_NEW) : { mode: 'plain' as const }
  if (!(await followAnswer(answer))) return
  projWipeAll()
  if (answer?.mode === 'save') toast(`上一节课已存成「${answer.name}」，现在是一张干净的底图`, 3200)
  else toast('已新建项目：空白幕布 + 高德街道图', 3200)
}

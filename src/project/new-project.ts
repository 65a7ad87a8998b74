import { toast } from '../core/messages'
import { commitTextInput } from '../mapview/text-input'
import { type Answer, askAboutWork, type Words } from './ask-work'
import { isIn } from './changes'
import { hasWork } from './content'
import { projFile, projName } from './current'
import { projExportFile, projSave } from './save'
import { allDone } from './turns'
import { projWipeAll } from './wipe'

const BEFORE_NEW: Words = {
  title: '新建项目',
  lead: '这一节课已经备好了？先把它存成一个项目文件（.tolvane），以后双击就能打开，再从一张干净的底图开始备下一节。',
  loss: '新建后：所有页面、文字、图片、表格、标注和导入的数据都会清空，底图恢复成干净的高德街道图。',
  plain: '只新建，不保存',
  save: '保存并新建',
  noPlace: '点「保存并新建」时选文件夹',
}

const beforeOpening = (next: string): Words => ({
  title: '打开项目',
  lead: `${projName ? `「${projName}」` : '现在的作品'}还没有保存。先把它存成一个项目文件（.tolvane），再打开「${next}」。`,
  loss: `不保存就打开：现在的页面、文字、图片、标注和导入的数据会被「${next}」取代，找不回来。`,
  plain: '直接打开，不保存',
  save: '保存并打开',
  noPlace: '点「保存并打开」时选文件夹',
})

/** Does what the user answered. True when something else may take the place of the work. */
async function followAnswer(answer: Answer): Promise<boolean> {
  if (answer?.mode !== 'save') return !!answer
  const isBound = projFile && answer.name === projName
  return isBound ? projSave() : projExportFile(answer.name)
}

/** Settles when the workspace has all that was opened and typed. */
async function workIsThere() {
  await allDone()
  commitTextInput()
}

/** Asks before a project is opened in place of work that has no copy of its own. */
export async function mayReplace(next: string): Promise<boolean> {
  await workIsThere()
  if (isIn('project') || !hasWork()) return true
  return followAnswer(await askAboutWork(beforeOpening(next)))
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

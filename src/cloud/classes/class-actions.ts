import { AskError } from '../../core/outside/net'
import { askNamed, askServer, askServerFile, type ServerOptions } from '../../core/outside/server'
import { isBusy } from '../../core/outside/server-errors'
import { tolConfirm, tolPrompt } from '../../core/windows/dialogs'
import { reason, toast } from '../../core/windows/messages'
import { download, safeFileName } from '../../core/work/files'
import { makeOnce } from '../panels/make-once'
import { known, leaveClass, setKnown } from './known'
import type { Member, SchoolClass } from './records'
import { act, askClasses, openClass } from './refresh'

interface NewClass {
  name: string
  grade: string
  subject: string
}

interface ClassAnswer {
  class: SchoolClass
}

/** Makes a class and opens it. */
export const createClass = (about: NewClass) =>
  act(async () => {
    if (!about.name) throw new Error('给班级起个名字，例如「七年级(2)班 GIS」')
    const made = await makeOnce({
      path: '/classes',
      wish: about,
      make: async () => (await askNamed<ClassAnswer>('/classes', 'class', { body: about })).class,
      list: askClasses,
    })
    setKnown({ classes: [made, ...known.classes] })
    openClass(made.id)
    toast(`班级建好了，把班级号 ${made.code} 和 PIN 告诉学生`, 5200)
  })

/** Changes the open class; `path` goes on from its own. */
function change(path: string, options: ServerOptions, words: string, ms = 2600) {
  const id = known.open?.id
  if (!id) return undefined
  return act(async () => {
    const answer = await askNamed<ClassAnswer>(`/classes/${id}${path}`, 'class', options)
    if (known.open?.id === id) setKnown({ open: answer.class })
    toast(words, ms)
  })
}

/** Changes a pupil's place in the open class. */
function changeMember({ id }: Member, options: ServerOptions, words: string) {
  const { open } = known
  if (!open) return undefined
  return act(async () => {
    await askServer(`/classes/${open.id}/members/${id}`, options)
    toast(words, 2600)
  })
}

const patch = (body: Partial<SchoolClass>, words: string) =>
  change('', { method: 'PATCH', body }, words)

export const letSeeEachOther = (allow_peer_view: boolean) =>
  patch({ allow_peer_view }, allow_peer_view ? '同班同学可以互相看作品了' : '作品只有老师能看')

export const reviewFirst = (need_review: boolean) =>
  patch({ need_review }, need_review ? '学生交的作品将由你先审核' : '学生交的作品不再需要审核')

async function deleteClass() {
  const one = known.open
  const loss = '课节、学生名单、作品都会一起删掉，不可恢复！'
  if (!one || !(await tolConfirm(`确定要删除「${one.name}」吗？\n${loss}`, '删除班级'))) return
  await act(async () => {
    await askServer(`/classes/${one.id}`, { method: 'DELETE' })
    leaveClass()
    toast('班级已删除')
  })
}

/** What the buttons of the open class do. */
export const classActions: Record<string, () => void> = {
  pin: () => change('/pin', { method: 'POST' }, 'PIN 已换新，旧 PIN 立刻失效', 3600),
  code: () => change('/code', { method: 'POST' }, '班级号已换新，旧号立刻失效', 3600),
  archive: () => patch({ status: 'archived' }, '班级已归档，学生暂时进不来'),
  unarchive: () => patch({ status: 'active' }, '班级已恢复'),
  delete: deleteClass,
}

export async function renameMember(member: Member) {
  const { name } = member
  const question = '改这个学生的姓名（改完他下次要用新名字登录）'
  const wish = (await tolPrompt(question, name, '学生姓名'))?.trim()
  if (!wish || wish === name) return
  changeMember(member, { method: 'PATCH', body: { name: wish } }, `已改名：${wish}`)
}

export const takeOut = (member: Member) =>
  changeMember(member, { method: 'DELETE', body: null }, `已移出 ${member.name}`)

export async function removeMember(member: Member) {
  const meaning = '他的账号会同时被停用，换成别的名字也进不来；作品保留，随时可以点「恢复」。'
  if (await tolConfirm(`把「${member.name}」移出班级？\n\n${meaning}`, '移出')) takeOut(member)
}

export const restoreMember = (member: Member) =>
  changeMember(member, { method: 'PATCH', body: { status: 'active' } }, '已恢复到班级')

/** Saves the figures of a class as a table. */
export async function exportTable({ id, name }: SchoolClass) {
  const fileName = `${safeFileName(name || '班级')}-学情.csv`
  try {
    download(await askServerFile(`/classes/${id}/export.csv`), fileName)
    toast(`已导出：${fileName}（Excel 可直接打开）`, 3600)
  } catch (error) {
    const status = error instanceof AskError && !isBusy(error) && error.status
    toast(status ? `导出失败（${status}）` : reason(error), 3200, true)
  }
}

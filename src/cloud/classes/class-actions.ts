/*
 * Carries out what a teacher changes in classes: making, changing and deleting them, renewing
 * codes, moving pupils in and out, and exporting figures. Changes run inside `act` and go through
 * askChange, which gets two helpers: `look` fetches the present state and `isMade` judges from an
 * answer whether the change is there. Class and member are fixed when the action starts, because
 * another class may be open by the time the server answers.
 */
import { AskError } from '../../core/outside/net'
import { askNamed, askServerFile, type ServerOptions } from '../../core/outside/server'
import { askChange, hasValues } from '../../core/outside/server-changes'
import { isBusy } from '../../core/outside/server-errors'
import { tolConfirm, tolPrompt } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { download, safeFileName } from '../../core/work/files'
import { askAside } from '../panels/forms'
import { makeOnce } from '../panels/make-once'
import { known, leaveClass, setKnown } from './known'
import { isPresent, type Member, type SchoolClass } from './records'
import { act, askClasses, askMembers, openClass } from './refresh'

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
    // The new class goes to the front of the known list, so it is there when the class is opened.
    setKnown({ classes: [made, ...known.classes] })
    openClass(made.id)
    toast(`班级建好了，把班级号 ${made.code} 和 PIN 告诉学生`, 5200)
  })

/**
 * Used both to read a class before a change and to look whether the change was made.
 */
const askClass = (id: number) => askNamed<ClassAnswer>(`/classes/${id}`, 'class')

/** Changes the open class. */
function patch(body: Partial<SchoolClass>, words: string) {
  // Without an open class nothing is sent.
  const id = known.open?.id
  if (!id) return undefined
  return act(async () => {
    const answer = await askChange<ClassAnswer>(
      `/classes/${id}`,
      { method: 'PATCH', body },
      { isMade: (told) => hasValues(told.class, { id, ...body }), look: () => askClass(id) },
    )
    // The answer replaces the open class only if that is still the one that was changed; otherwise
    // it would put the wrong class on screen.
    if (known.open?.id === id) setKnown({ open: answer.class })
    toast(words, 2600)
  })
}

/** Gives the open class another code or PIN. */
function renew(what: 'code' | 'pin', words: string) {
  const id = known.open?.id
  if (!id) return undefined
  return act(async () => {
    // The new value is chosen by the server and can't be known beforehand, so the old one is read
    // first. If the code was "AB12", an answer with "AB12" proves nothing, while "CD34" shows that
    // it was renewed.
    const { class: before } = await askClass(id)
    const isMade = ({ class: now }: Partial<ClassAnswer>) =>
      now?.id === id && !!now[what] && now[what] !== before[what]
    const proof = { isMade, look: () => askClass(id) }
    const answer = await askChange<ClassAnswer>(`/classes/${id}/${what}`, { method: 'POST' }, proof)
    if (known.open?.id === id) setKnown({ open: answer.class })
    toast(words, 3600)
  })
}

/** Changes a pupil's place in the open class; `isMade` looks at the place. */
function changeMember(
  { id }: Member,
  options: ServerOptions,
  isMade: (now?: Member) => boolean,
  words: string,
) {
  const { open } = known
  if (!open) return undefined
  return act(async () => {
    await askChange<{ items: Member[] }>(`/classes/${open.id}/members/${id}`, options, {
      // An answer without a list is no proof. Without `!!items`, taking someone out would seem
      // done, because isOut accepts a member that isn't found.
      isMade: ({ items }) => !!items && isMade(items.find((one) => one.id === id)),
      look: () => askMembers(open.id),
      isMute: true,
    })
    toast(words, 2600)
  })
}

export const letSeeEachOther = (allow_peer_view: boolean) =>
  patch({ allow_peer_view }, allow_peer_view ? '同班同学可以互相看作品了' : '作品只有老师能看')

export const reviewFirst = (need_review: boolean) =>
  patch({ need_review }, need_review ? '学生交的作品将由你先审核' : '学生交的作品不再需要审核')

async function deleteClass() {
  // Held before the question is asked, so what is deleted is the class named in it, even if
  // `known.open` changes meanwhile.
  const one = known.open
  const loss = '课节、学生名单、作品都会一起删掉，不可恢复！'
  if (!one || !(await tolConfirm(`确定要删除「${one.name}」吗？\n${loss}`, '删除班级'))) return
  await act(async () => {
    await askChange<{ classes: SchoolClass[] }>(
      `/classes/${one.id}`,
      { method: 'DELETE' },
      {
        // Done when a list came and the class isn't in it; a missing list doesn't count.
        isMade: ({ classes }) => !!classes && !classes.some(({ id }) => id === one.id),
        look: async () => ({ classes: await askClasses() }),
        isMute: true,
      },
    )
    // Reached only if the change went through; a failure leaves the class open.
    leaveClass()
    toast('班级已删除')
  })
}

/** What the buttons of the open class do. */
export const classActions: Record<string, () => void> = {
  pin: () => renew('pin', 'PIN 已换新，旧 PIN 立刻失效'),
  code: () => renew('code', '班级号已换新，旧号立刻失效'),
  archive: () => patch({ status: 'archived' }, '班级已归档，学生暂时进不来'),
  unarchive: () => patch({ status: 'active' }, '班级已恢复'),
  delete: deleteClass,
}

export async function renameMember(member: Member) {
  const { name } = member
  const question = '改这个学生的姓名（改完他下次要用新名字登录）'
  const wish = (await tolPrompt(question, name, '学生姓名'))?.trim()
  // A blank name, an unchanged one or no answer sends nothing.
  if (!wish || wish === name) return
  // Any name but the old one counts, so it still passes if the server stores the wish in a
  // slightly different form.
  const isMade = (now?: Member) => !!now && now.name !== name
  changeMember(member, { method: 'PATCH', body: { name: wish } }, isMade, `已改名：${wish}`)
}

const isIn = (member?: Member) => !!member && isPresent(member)
/**
 * Also true for a member who is missing from the list altogether.
 */
const isOut = (member?: Member) => !isIn(member)

/**
 * Acts without asking; removeMember puts the question first.
 */
export const takeOut = (member: Member) =>
  changeMember(member, { method: 'DELETE', body: null }, isOut, `已移出 ${member.name}`)

export async function removeMember(member: Member) {
  const meaning = '他的账号会同时被停用，换成别的名字也进不来；作品保留，随时可以点「恢复」。'
  if (await tolConfirm(`把「${member.name}」移出班级？\n\n${meaning}`, '移出')) takeOut(member)
}

export const restoreMember = (member: Member) =>
  changeMember(member, { method: 'PATCH', body: { status: 'active' } }, isIn, '已恢复到班级')

/** Saves the figures of a class as a table. */
export async function exportTable({ id, name }: SchoolClass) {
  const fileName = `${safeFileName(name || '班级')}-学情.csv`
  await askAside(async () => {
    const table = await askServerFile(`/classes/${id}/export.csv`).catch((error) => {
      // Only a real status gets the short message: 403 becomes 导出失败（403）. Busy servers, errors of
      // other kinds and a status of 0 give a falsy value here, and the original error is passed on
      // with its own words.
      const status = error instanceof AskError && !isBusy(error) && error.status
      throw status ? new Error(`导出失败（${status}）`) : error
    })
    download(table, fileName)
    toast(`已开始下载：${fileName}（Excel 可直接打开）`, 3600)
  })
}

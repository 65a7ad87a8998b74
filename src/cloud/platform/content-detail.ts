/*
 * Shows one shared content in a window, from which it can be loaded, downloaded, edited,
 * published, put away or deleted. `openDetail` fills the window and keeps the content in `shown`,
 * which the buttons read at the moment of a click. Code that has waited for the server compares
 * `shown` with the object it began with, so a late answer doesn't write into a window that has
 * moved on. `isListOld` postpones reloading the list until the window closes. `startContentDetail`
 * has to run before `openDetail`, because it makes `panel`.
 */
import downloadSvg from 'lucide-static/icons/download.svg?raw'
import viewSvg from 'lucide-static/icons/eye.svg?raw'
import { $, h, setText } from '../../core/markup/element'
import { AskError } from '../../core/outside/net'
import { askNamed, askServer, type ServerOptions, user } from '../../core/outside/server'
import { tolConfirm } from '../../core/windows/dialogs'
import { reason, toast } from '../../core/windows/messages'
import { download, safeFileName } from '../../core/work/files'
import { showCover } from '../panels/covers'
import { setWorking, tellProblem, whenSilent } from '../panels/forms'
import { makePanel, type Panel } from '../panels/panel'
import { dayOf } from '../panels/times'
import { askProject, openContent } from './class-work'
import { type Content, changeContent, counted, isMissing, kilobytes, splitTags } from './contents'
import { openUpload } from './upload'

const STATES: Record<string, string> = { published: '已发布', draft: '草稿', hidden: '已下架' }

let panel: Panel
/**
 * Compared by identity, not by number: opening the same content twice gives two objects, and the
 * answer to the first opening is dropped.
 */
let shown: Content | undefined
/** The server may have other contents than the list shows. */
let isListOld = false
/** Runs when the content was changed, or opened in the workbench. */
let after: { changed(): void; loaded(): void }

/** Between ideas on one line. */
const DOT = '　·　'

function render(content: Content) {
  const { title, summary, owner_id, owner_name, stage, kind, status, visibility } = content
  const [picture, words] = ['img', 'span'].map(
    (part) => $('qcAbout').querySelector<HTMLElement>(`.cover > ${part}`)!,
  )
  setText(words, kind || '课堂内容')
  showCover(picture as HTMLImageElement, content.cover ?? '')
  setText($('qcDTitle'), title)
  const meta = [owner_name || '匿名老师', stage, kind, dayOf(content.created_at)]
  $('qcDMeta').replaceChildren(
    `${meta.filter(Boolean).join(' · ')} · `,
    counted(downloadSvg, '下载次数', content.downloads),
    ' · ',
    counted(viewSvg, '浏览次数', content.views),
  )
  setText($('qcDText'), summary || '作者没有写简介。')
  const tags = splitTags(content.tags).map((tag) => h('span', { class: 'badge' }, tag))
  $('qcDTags').replaceChildren(...tags)
  // A missing size counts as 0 and reads as （无）; 1536 bytes are 1.5 and give 2 KB.
  const size = kilobytes(content)
  const seen = visibility === 'unlisted' ? '不出现在列表里' : '公开'
  const state = STATES[status] ?? status
  setText($('qcDFile'), [`项目文件 ${size ? `${size} KB` : '（无）'}`, seen, state].join(DOT))
  $('qcDownload').hidden = !content.hasFile
  // A hidden content gets the same words as a draft, which matches the two ways `togglePublished`
  // can go.
  const isPublished = status === 'published'
  setText($('qcPublish').querySelector('span')!, isPublished ? '下架' : '重新发布')
  // Without a number for the user nothing counts as their own, so the part for owners stays
  // hidden.
  const isOwn = !!user()?.id && owner_id === user()?.id
  panel.box.querySelector<HTMLElement>('.own')!.hidden = !isOwn
}

/** Shows a content by its number. */
export async function openDetail(id: number, then: typeof after) {
  after = then
  // Stands for this opening until the answer is there. If the window is closed or opened again
  // meanwhile, `shown` is another value and the answer is ignored.
  const own = { id } as Content
  shown = own
  tellProblem($('qcAbout'), '')
  $('qcAbout').hidden = true
  $('qcDetailState').hidden = false
  setText($('qcDetailState'), '正在打开…')
  panel.open()
  try {
    const content = await askNamed<Content>(`/contents/${id}`, 'id')
    if (shown !== own) return
    shown = content
    render(content)
    $('qcAbout').hidden = false
    $('qcDetailState').hidden = true
    // Not waited for, and a failure is swallowed: counting a view must not disturb the reading.
    askServer(`/contents/${id}/hit`, { body: { kind: 'view' } }).catch(() => {})
  } catch (error) {
    // The list still has a card for what is gone, so the next closing of the window loads it
    // again.
    if (isMissing(error)) isListOld = true
    if (shown === own) setText($('qcDetailState'), `打不开这份内容：${reason(error)}`)
  }
}

const WORDS = { damaged: '内容文件已损坏，无法载入', incomplete: '载入失败：项目数据不完整' }

async function load({ id, title }: Content) {
  // The window stays open when nothing was loaded, for instance after the user chose to keep
  // unsaved work.
  if (!(await openContent(id, title, WORDS))) return
  panel.close()
  after.loaded()
  toast(`已载入「${title}」到工作台`, 3000)
}

async function save({ id, title }: Content) {
  const payload = await askProject(id)
  // The host gets this name without an ending; the browser's download gets `.tolvane` after it.
  // The cut to 60 comes before that.
  const name = safeFileName(title || 'tolvane-project').slice(0, 60)
  const host = window.Tolvane
  if (!host?.saveProjectFile) {
    download(new Blob([payload], { type: 'application/json' }), `${name}.tolvane`)
    return toast(`已开始下载「${title}」`, 2600)
  }
  const answer = await host.saveProjectFile(payload, name)
  // An answer without `ok` means that the user cancelled, which is no error. A false one is
  // thrown, so that `onPress` shows it.
  if (answer.ok === undefined) toast('已取消下载', 2000)
  else if (answer.ok) toast(`已保存到：${answer.filePath}`, 3200)
  else throw new Error(answer.error || '保存失败')
}

/** Changes a content. The list follows when its window is closed, also where the answer was lost. */
async function change(
  content: Content,
  options: ServerOptions,
  isMade: (now?: Content) => boolean,
  done: string,
) {
  const isShown = () => shown === content
  // The words appear only while this content is on show. `end` stands in `finally` so that the
  // waiting is over after a failure too.
  const end = whenSilent((words) => isShown() && tellProblem($('qcAbout'), words))
  try {
    await changeContent(content.id, options, isMade)
    toast(done)
    if (isShown()) panel.close()
  } finally {
    end()
    // With the window still open on this content the reload is left to `closed`; otherwise the
    // list is renewed right here.
    if (isShown()) isListOld = true
    else after.changed()
  }
}

function togglePublished(content: Content) {
  // Anything but `published` becomes `published`, so a hidden content does too.
  const status = content.status === 'published' ? 'draft' : 'published'
  const words = status === 'draft' ? '已下架（只有你自己能看到）' : '已重新发布'
  const options = { method: 'PATCH', body: { status } }
  return change(content, options, (now) => now?.status === status, words)
}

async function remove(content: Content) {
  const question = `删除「${content.title}」？\n删除后无法恢复，其他老师也就下载不到了。`
  if (!(await tolConfirm(question, '删除'))) return
  // `findContent` gives nothing once the server has no such content, so absence proves the
  // deletion.
  await change(content, { method: 'DELETE' }, (now) => !now, '已删除')
}

/** Has a button do something with the content that is shown; `failed` stands before a refusal. */
function onPress(id: string, act: (content: Content) => Promise<void>, failed = '') {
  const button = $<HTMLButtonElement>(id)
  button.addEventListener('click', async () => {
    // Kept for the whole action, since `shown` may change while `act` waits.
    const content = shown
    if (!content) return
    tellProblem($('qcAbout'), '')
    setWorking(button, true)
    try {
      await act(content)
    } catch (error) {
      // The prefix goes before errors of asking the server; others, such as 保存失败, already say in
      // full what went wrong.
      const text = error instanceof AskError ? failed + reason(error) : reason(error)
      if (shown === content) tellProblem($('qcAbout'), text)
      else toast(text, 3200, true)
    }
    // Reached after a failure as well, because the `catch` above doesn't throw again.
    setWorking(button, false)
  })
}

export function startContentDetail() {
  const closed = () => {
    shown = undefined
    if (isListOld) after.changed()
    isListOld = false
  }
  panel = makePanel('qcDetail', { isPersonal: true, besideCancels: true, closed })
  $('qcDetailClose').addEventListener('click', panel.close)
  onPress('qcLoad', load, '载入失败：')
  onPress('qcDownload', save, '下载失败：')
  onPress('qcPublish', togglePublished)
  onPress('qcDelete', remove)
  $('qcEdit').addEventListener('click', () => {
    // Once the form was sent, the details on show are outdated: the window closes and the list is
    // loaded again.
    openUpload(shown, () => {
      panel.close()
      after.changed()
    })
  })
}

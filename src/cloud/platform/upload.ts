import { on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { askNamed, user } from '../../core/outside/server'
import { isUnclear } from '../../core/outside/server-answers'
import { curLayer } from '../../core/state/layers'
import { reason, toast } from '../../core/windows/messages'
import { leftHere } from '../../project/files/left-here'
import { editCount } from '../../project/workspace/copies'
import { projName } from '../../project/workspace/current'
import { projThumb } from '../../project/workspace/snapshot'
import { showCover } from '../panels/covers'
import { leaveForm, onSend } from '../panels/forms'
import { KINDS, STAGES } from '../panels/kinds'
import { makeOnce } from '../panels/make-once'
import { whenUserLeaves } from '../panels/owner'
import { makePanel, type Panel } from '../panels/panel'
import { askProject } from './class-work'
import {
  askContents,
  type Content,
  changeContent,
  type Filter,
  fillChoices,
  kilobytes,
  splitTags,
} from './contents'
import { MOST, megabytes, type PackWords, packWorkspace } from './payload'

/** Letters of the longest cover that is sent. */
const LONGEST_COVER = 200_000

const NEWEST_OWN: Filter = { q: '', kind: '', stage: '', sort: 'new', mine: true }

const WORDS: PackWords = {
  empty: '工作台里还是空的：先载入地形或做一张图，再上传',
  failed: '打包当前项目失败',
  tooLarge: (size) =>
    `项目太大（${size}）：先删掉不用的页面、图层和视频；大图选中后点「图片工具 → 调整 → 图片压缩」`,
}

let panel: Panel
/** What is edited; nothing for a new one. */
let edited: Content | undefined
/** The form holds what its user has typed and not sent yet. */
let isTyped = false
let thumb: string | null = null
let whenSaved = () => {}
/** The server may have what was sent although its answer was lost. */
let isListOld = false

const field = (id: string) => $<HTMLInputElement>(id)

async function readFile(file: File): Promise<string> {
  if (file.size > MOST) throw new Error(`文件太大（${megabytes(file.size)}），上限 4 MB`)
  const text = await file.text().catch(() => {
    throw new Error('读不出这个文件')
  })
  try {
    JSON.parse(text)
  } catch {
    throw new Error('这不是有效的 .tolvane 项目文件')
  }
  return text
}

/** The project that goes along; an edited content keeps the one it has. */
async function readPayload(title: string) {
  const file = field('qcUpFile').files?.[0]
  if (file) return { text: await readFile(file), isReduced: false }
  return edited ? { text: undefined, isReduced: false } : packWorkspace(title, WORDS, thumb)
}

function doneWords(own: Content | undefined, status: string, isReduced: boolean): string {
  const shared = own ? '已保存并发布' : '已发布到开放平台'
  const done = status === 'draft' ? '已存为草稿（只有你自己能看到）' : shared
  return isReduced ? `${done}。地形数据太大，上传的是精度较低的一份` : done
}

const publish = (body: object, wish: object) =>
  makeOnce({
    path: '/contents',
    wish,
    make: () => askNamed<Content>('/contents', 'id', { body }),
    list: async () => (await askContents(0, NEWEST_OWN)).items,
  })

/** Which state of a project this text holds. */
const stateIn = (payload: string) => JSON.parse(payload)?.ts

/** Changes an own content, and its project when there is another one. */
async function saveEdited(own: Content, about: Partial<Content>, payload?: string) {
  const names = Object.keys(about) as (keyof Content)[]
  const changed = names.filter((name) => about[name] !== (own[name] ?? ''))
  await changeContent(own.id, { method: 'PATCH', body: { ...about, payload } }, async (now) => {
    // The server may shorten what it keeps: it is enough that nothing is as before.
    if (!now || changed.some((name) => now[name] === own[name])) return false
    return !payload || stateIn(await askProject(own.id)) === stateIn(payload)
  })
}

async function send({ value: status }: HTMLButtonElement) {
  const own = edited
  const text = (id: string) => field(id).value.trim()
  const title = text('qcUpTitle')
  if (!title) throw new Error('给这份内容起个标题')
  const tags = splitTags(text('qcUpTags')).slice(0, 5).join(',')
  const [summary, kind, stage] = ['qcUpText', 'qcUpKind', 'qcUpStage'].map(text)
  const visibility = text('qcUpWho') as Content['visibility']
  const about = { title, summary, kind, stage, tags, visibility, status }
  const cover = !own && thumb && thumb.length < LONGEST_COVER ? thumb : undefined
  // The workspace is packed with the time: whether it is the same, its edits tell.
  const project = field('qcUpFile').files?.[0]?.name ?? editCount()
  const { text: payload, isReduced } = await readPayload(title)
  const body = { ...about, payload, cover }
  try {
    if (own) await saveEdited(own, about, payload)
    else await publish(body, { about, project })
  } catch (error) {
    isListOld = isUnclear(reason(error))
    if (!panel.isOpen()) renewList()
    throw error
  }
  const words = doneWords(own, status, isReduced)
  // Meanwhile the form may have been opened for another content.
  isListOld = false
  if (edited === own) {
    isTyped = false
    panel.close()
  }
  whenSaved()
  toast(words, isReduced ? 5000 : 3000)
}

function renewList() {
  if (isListOld) whenSaved()
  isListOld = false
}

function firstTitle(): string {
  return projName || field('mapTitle')?.value.trim() || curLayer()?.name || ''
}

async function showPicture(content?: Content) {
  const picture = $('qcUpForm').querySelector<HTMLImageElement>('.cover > img')!
  picture.removeAttribute('src')
  thumb = null
  if (content?.cover) return showCover(picture, content.cover)
  const made = await projThumb()
  if (edited !== content || !panel.isOpen()) return
  thumb = made
  if (made) picture.src = made
}

function renderFile() {
  setText($('qcUpChosen'), field('qcUpFile').files?.[0]?.name ?? '另选 .tolvane 项目文件')
}

function fill(content?: Content) {
  const { title = firstTitle(), summary = '', tags = '' } = content ?? {}
  const { kind = '', stage = '', visibility = 'public' } = content ?? {}
  const known = (list: readonly string[], value: string) => (list.includes(value) ? value : list[0])
  const values = {
    qcUpTitle: title,
    qcUpText: summary,
    qcUpTags: tags,
    qcUpWho: visibility,
    qcUpFile: '',
    qcUpKind: known(KINDS, kind),
    qcUpStage: known(STAGES, stage),
  }
  for (const [id, value] of Object.entries(values)) field(id).value = value
  // Nobody would find it: only a content that is so already may stay so.
  const unlisted = field('qcUpWho').querySelector<HTMLOptionElement>('[value=unlisted]')!
  unlisted.hidden = unlisted.disabled = visibility !== 'unlisted'
  isTyped = false
  renderFile()
  setText($('qcUpHead'), content ? '修改内容信息' : '上传作品')
  setText($('qcUpGo'), content ? '保存并发布' : '立即发布')
  $('qcUpPacks').hidden = !!content
  const left = leftHere()
  setText($('qcUpLeft'), left && `${left}只在这台电脑上，不会上传。`)
  const size = content ? kilobytes(content) : 0
  setText($('qcUpKeeps'), content ? `这份内容已有项目文件（${size} KB）。留空表示不替换。` : '')
}

/**
 * Opens the form for a new content, or for one of the user's own. `saved` runs when it was sent. What was
 * typed for the same content and not sent is still there, also after a sign-in that expired.
 */
export function openUpload(content: Content | undefined, saved: () => void) {
  if (!user()) return
  const isSame = edited?.id === content?.id
  edited = content
  whenSaved = saved
  if (!isSame || !isTyped) fill(content)
  panel.open($('qcUpTitle'))
  showPicture(content)
}

function forget() {
  fill()
  edited = undefined
  thumb = null
}

export function startUpload() {
  const closed = () => {
    leaveForm($('qcUpForm'))
    renewList()
  }
  panel = makePanel('qcUpload', { isPersonal: true, closed })
  fillChoices($('qcUpKind'), KINDS)
  fillChoices($('qcUpStage'), STAGES)
  onSend($('qcUpForm'), send)
  $('qcUpForm').addEventListener('input', () => {
    isTyped = true
  })
  $('qcUpFile').addEventListener('change', renderFile)
  // What was typed for one lesson, or chosen instead of it, isn't meant for the next one.
  on('opened', () => {
    if (!edited) isTyped = false
  })
  whenUserLeaves(forget)
}

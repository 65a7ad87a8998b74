import { redraw } from '../../core/joints/redraw'
import { askNamed, user } from '../../core/outside/server'
import { pagePicture } from '../../lesson/pictures/page-picture'
import { commitTextInput } from '../../mapview/tools/text-input'
import { mayReplace } from '../../project/dialogs/new-project'
import { restoreShared } from '../../project/dialogs/shared'
import { editCount } from '../../project/workspace/copies'
import { suggestName } from '../../project/workspace/current'
import { projRestore } from '../../project/workspace/restore'
import { homeExpanded, showHome } from '../../workbench/home'
import { KINDS } from '../panels/kinds'
import { type PackWords, packWorkspace } from './payload'

const WIDTH = 1280
/** Letters of the longest picture that the server takes. */
const LONGEST = 370 * 1024
const QUALITIES = [0.84, 0.74, 0.64, 0.54, 0.44, 0.34]

/**
 * The page on the stage as its maker sees it, sharp enough for the big screen: a data address.
 * Nothing when there is none that the server would take; a work is handed in without it then.
 */
async function workThumb(): Promise<string | undefined> {
  try {
    const picture = await pagePicture(WIDTH, (error) => console.warn('The picture lacks 3D', error))
    for (const quality of QUALITIES) {
      const address = picture.toDataURL('image/jpeg', quality)
      if (address.length <= LONGEST) return address
    }
  } catch (error) {
    console.error('The work has no picture', error)
  }
  return undefined
}

export interface WorkToSend {
  class_id: number
  /** The lesson that it answers. */
  lesson_id?: number
  title: string
  summary?: string
  kind?: string
}

const WORDS: PackWords = {
  empty: '工作台里还是空的：先做好一张图，再交给老师',
  failed: '打包当前作品失败',
  tooLarge: (size) => `作品太大（${size}）：先删掉不用的图层和要素，再交`,
}

/** The workspace as it is handed in. */
export interface PackedWork {
  body: object
  /** How many edits are in it. */
  edits: number
  /** Its terrain was too large and goes in fewer samples, which the user should hear. */
  isReduced: boolean
}

/** Makes a work of the workspace. Fails with what to tell. */
export async function packWork({ class_id, lesson_id, ...about }: WorkToSend): Promise<PackedWork> {
  const title = about.title.trim()
  if (!user()) throw new Error('还没登录，先登录再交作品')
  if (!class_id) throw new Error('还不知道要交给哪个班')
  if (!title) throw new Error('给这份作品起个名字')
  // What is being typed belongs into the picture, too, which has what is drawn.
  commitTextInput()
  redraw()
  const edits = editCount()
  const { text: payload, isReduced } = packWorkspace(title, WORDS)
  const kind = KINDS.find((known) => known === about.kind) ?? '地图制图'
  const summary = (about.summary ?? '').slice(0, 300)
  const place = { scope: 'class', class_id, ...(lesson_id && { lesson_id }) }
  const cover = await workThumb()
  return { body: { title, summary, kind, ...place, payload, cover }, edits, isReduced }
}

/** The project of a work or a shared lesson, as it was sent. */
export async function askProject(id: number): Promise<string> {
  return (await askNamed<{ payload: string }>(`/contents/${id}/data`, 'payload')).payload
}

/** What is said of a project of the server that can't be opened. */
interface LoadWords {
  damaged: string
  incomplete: string
}

/**
 * Opens a project of the server in the workbench, after asking about unsaved work. False when the
 * user keeps that. Fails with what to tell. A `nameless` one only gets a name from whoever saves it.
 */
export async function openContent(
  id: number,
  title: string,
  words: LoadWords,
  nameless?: boolean,
): Promise<boolean> {
  const payload = await askProject(id)
  let record: object
  try {
    record = JSON.parse(payload)
  } catch {
    throw new Error(words.damaged)
  }
  if (!(await mayReplace(title))) return false
  const isOpen = await (nameless
    ? projRestore({ ...record, name: '' }, true)
    : restoreShared(record))
  if (!isOpen) throw new Error(words.incomplete)
  if (homeExpanded()) showHome(false)
  return true
}

const OF_WORK: LoadWords = {
  damaged: '这份作品的文件已损坏',
  incomplete: '载入失败：作品数据不完整',
}

/**
 * Opens what a pupil handed in. Nothing here may name the pupil once the teacher has left: the project has no
 * name until somebody saves it.
 */
export async function loadWork(id: number, title: string, pupil = ''): Promise<boolean> {
  if (!(await openContent(id, title, OF_WORK, true))) return false
  suggestName(title.includes(pupil) ? title : `${title} - ${pupil}`)
  return true
}

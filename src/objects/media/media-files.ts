import { $, h } from '../../core/markup/element'
import { readDataUrl } from '../../core/markup/pictures'
import { tolConfirm } from '../../core/windows/dialogs'
import { reason, tip, toast } from '../../core/windows/messages'
import { onFilesChosen, runAddress } from '../../core/work/files'
import { askingPage, landOn } from '../../core/work/landing'
import { insertObjects } from '../../lesson/page/edit-objects'
import { newObjectId } from '../../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../../lesson/records/page-scale'
import { kindNames, type MediaKind, type MediaObject } from './record'

const MB = 1024 * 1024
/** Files of more than this many MB stay outside the project and play from the disk. */
const MOST_INSIDE = 8
const MOST_MB = 40

/** Width and height of a film; a sound has none. */
type Size = [width: number, height: number]

/** Reads a film or sound as far as its first picture. Fails when it can't be played. */
async function readSize(file: File, kind: MediaKind): Promise<Size> {
  const address = URL.createObjectURL(file)
  const player = h(kind, { preload: 'auto' })
  try {
    return await new Promise((resolve, reject) => {
      player.onloadeddata = () => {
        const isFilm = player instanceof HTMLVideoElement
        resolve(isFilm ? [player.videoWidth, player.videoHeight] : [0, 0])
      }
      player.onerror = () => reject(player.error)
      player.src = address
    })
  } finally {
    player.removeAttribute('src')
    player.load()
    URL.revokeObjectURL(address)
  }
}

const ADVICE = '请转成 MP4（H.264）再插入'

/** The size of what is to be inserted. Fails with a message for the user when it can't be played. */
async function playableSize(file: File, kind: MediaKind): Promise<Size> {
  const size = await readSize(file, kind).catch((cause) => {
    throw new Error(`放不出来：文件坏了，或者格式不支持。${ADVICE}`, { cause })
  })
  const lacksPicture = kind === 'video' && !size[0] && !file.type.startsWith('audio/')
  if (lacksPicture) throw new Error(`只有声音、没有画面能放。${ADVICE}`)
  return size
}

/** Page pixels that a new card takes, and the share of the page's height that it takes at most. */
const FILM_W = 420
const SOUND: Size = [380, 64]
const HIGHEST = 0.9

/** A box in the middle of the page, in the proportions of the film. */
function boxFor(kind: MediaKind, [width, height]: Size) {
  const ratio = width && height ? height / width : 9 / 16
  const filmW = Math.min(FILM_W, (HIGHEST * PAGE_H) / ratio)
  const [w, h] = kind === 'audio' ? SOUND : [filmW, filmW * ratio]
  return { x: 0.5 - w / 2 / PAGE_W, y: 0.5 - h / 2 / PAGE_H, w: w / PAGE_W, h: h / PAGE_H }
}

/** Asks whether a large file may stay outside the project. */
function mayStayOutside({ name, size }: File): Promise<boolean> {
  const about = `「${name}」（${(size / MB).toFixed(1)} MB）直接嵌进课堂项目会让保存和打开明显变慢。`
  const choice = '请压缩后重试，或选「从本机文件播放」—— 这次课照常能放，但不会存进项目文件。'
  return tolConfirm(`这个文件有点大\n\n${about}\n${choice}`, '从本机文件播放')
}

async function sourceOf(file: File): Promise<Pick<MediaObject, 'src' | 'volatile'> | undefined> {
  if (file.size <= MOST_INSIDE * MB) {
    const src = await readDataUrl(file).catch((cause) => {
      throw new Error('这个文件读不出来', { cause })
    })
    return { src }
  }
  return (await mayStayOutside(file)) ? { src: runAddress(file), volatile: true } : undefined
}

/**
 * Makes an object of a film or sound once it is sure that it can be played. Nothing when a large one is
 * not to stay outside the project; fails with a message for the user.
 */
export async function makeMedia(file: File, kind: MediaKind): Promise<MediaObject | undefined> {
  if (file.size > MOST_MB * MB) {
    throw new Error(`文件超过 ${MOST_MB} MB，课堂项目装不下：请压缩或剪一小段再插入`)
  }
  const box = boxFor(kind, await playableSize(file, kind))
  const source = await sourceOf(file)
  return source && { id: newObjectId(), type: 'media', kind, ...source, name: file.name, ...box }
}

async function insertMedia(file: File, kind: MediaKind) {
  const page = askingPage()
  try {
    const object = await makeMedia(file, kind)
    if (!object) return
    landOn(page, `「${file.name}」`, () => {
      insertObjects(object)
      const plays = kind === 'audio' ? '弹出播放器' : '全屏播放'
      tip(`${kindNames[kind]}已插入：授课时点它会${plays}`, 2800)
    })
  } catch (error) {
    toast(`「${file.name}」${reason(error)}`, 4200, true)
  }
}

export const chooseMedia = (kind: MediaKind) => $(`${kind}Input`).click()

export function startMediaFiles() {
  for (const kind of ['video', 'audio'] as const) {
    onFilesChosen(`${kind}Input`, ([file]) => insertMedia(file, kind))
  }
}

import {
  type Advice,
  type Brought,
  besides,
  broughtBy,
  type LeftOut,
  tellLeftOut,
} from '../core/input/brought'
import type { DropHandler, PasteHandler } from '../core/input/incoming'
import { $ } from '../core/markup/element'
import { reason, toast } from '../core/windows/messages'
import { askingPage, landOn } from '../core/work/landing'
import { addObjects, insertObjects } from '../lesson/page/edit-objects'
import type { PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W, screenToPage } from '../lesson/records/page-scale'
import { LESSON } from '../lesson/records/state'
import { makeMedia } from './media/media-files'
import { fillFrame, readImage, SHOWN } from './picture/picture-files'
import { layTogether } from './together'

/** Makes an object of a file. Nothing when the user thought better of it; fails with a message. */
type Maker = (file: File) => Promise<PageObject | undefined>

function makerFor({ type }: File): Maker | undefined {
  if (SHOWN.test(type)) return readImage
  const [kind] = type.split('/')
  return kind === 'video' || kind === 'audio' ? (file) => makeMedia(file, kind) : undefined
}

export const adviseOnPageFile: Advice = (file) => makerFor(file) && '请拖到备课的页面上'

/** Puts new objects on the page, and says how. */
type Put = (objects: PageObject[]) => string

const tellAll = ({ length }: PageObject[]) => `已放入 ${length} 个对象：拖动移动、四角缩放`

/** A single picture goes into the frame that waits for one. */
const fillsFrame = ([first, ...others]: PageObject[]) =>
  !others.length && first.type === 'img' && fillFrame(first)

/** Puts all that the page can show on it, as one edit, and names what was left out. */
async function bring(brought: Brought, put: Put) {
  const page = askingPage()
  const files = brought.files.filter(makerFor)
  const objects: PageObject[] = []
  const left: LeftOut[] = []
  for (const file of files) {
    try {
      const object = await makerFor(file)!(file)
      if (object) objects.push(object)
    } catch (error) {
      left.push({ name: file.name, why: reason(error) })
    }
  }
  left.push(...besides(brought, files))
  const tell = (done: string) => {
    const message = [done, tellLeftOut(left)].filter(Boolean).join('。')
    if (message) toast(message, left.length ? 8000 : 2600, !done)
  }
  if (objects.length) landOn(page, `${objects.length} 个文件`, () => tell(put(objects)))
  else tell('')
}

/**
 * Pictures, films and sounds dropped on the page stand where they were dropped, as one edit. A picture
 * dropped on the data source is terrain.
 */
export const objectDrop: DropHandler = ({ dataTransfer, target, clientX, clientY }) => {
  if (LESSON.mode !== 'prep' || !$('stage').contains(target as Node)) return false
  const brought = broughtBy(dataTransfer)
  if (!brought.files.some(makerFor)) return false
  const [x, y] = screenToPage(clientX, clientY)
  bring(brought, (objects) => {
    if (!fillsFrame(objects)) {
      layTogether(objects, x / PAGE_W, y / PAGE_H)
      addObjects(objects)
    }
    return tellAll(objects)
  })
  return true
}

/** Files with a picture among them are pasted as they are dropped, in the middle of the page. */
export const picturePaste: PasteHandler = (data) => {
  const brought = broughtBy(data)
  if (LESSON.mode !== 'prep' || !brought.files.some(({ type }) => SHOWN.test(type))) return false
  bring(brought, (objects) => {
    if (!fillsFrame(objects)) {
      layTogether(objects, 0.5, 0.5)
      insertObjects(...objects)
    }
    return objects.length > 1 ? tellAll(objects) : '已粘贴为图片：拖动移动、四角缩放'
  })
  return true
}

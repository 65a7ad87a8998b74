import { clamp } from '../core/basics/numbers'
import type { DropLayer } from '../core/input/incoming'
import { $ } from '../core/markup/element'
import { reason, toast } from '../core/windows/messages'
import { askingPage, landOn } from '../core/work/landing'
import { addObjects } from '../lesson/page/deco-edit'
import type { PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W, screenToPage } from '../lesson/records/page-scale'
import { LESSON } from '../lesson/records/state'
import { makeMedia } from './media/media-files'
import { fillFrame, readImage, SHOWN } from './picture/picture-files'

/** Makes an object of a file. Nothing when the user thought better of it; fails with a message. */
type Maker = (file: File) => Promise<PageObject | undefined>

function makerFor({ type }: File): Maker | undefined {
  if (SHOWN.test(type)) return readImage
  const [kind] = type.split('/')
  return kind === 'video' || kind === 'audio' ? (file) => makeMedia(file, kind) : undefined
}

/** Room between objects that come together, and what all of them take of the page at most. */
const GAP = 0.01
const MOST_TOGETHER = 0.6

/** Lays objects side by side about a point of the page, in its fractions, as far as it has room there. */
function putBeside(objects: readonly PageObject[], x: number, y: number) {
  const full = objects.reduce((sum, { w }) => sum + w + GAP, -GAP)
  const scale = objects.length > 1 ? Math.min(1, MOST_TOGETHER / full) : 1
  const width = full * scale
  let left = clamp(x - width / 2, 0, Math.max(0, 1 - width))
  for (const object of objects) {
    object.w *= scale
    object.h *= scale
    object.x = left
    object.y = clamp(y - object.h / 2, 0, Math.max(0, 1 - object.h))
    left += object.w + GAP * scale
  }
}

function put(objects: readonly PageObject[], x: number, y: number) {
  const [first] = objects
  if (objects.length === 1 && first.type === 'img' && fillFrame(first)) return
  putBeside(objects, x, y)
  addObjects(objects)
  toast(`已放入 ${objects.length} 个对象：拖动移动、四角缩放`, 2600)
}

async function bring(files: readonly File[], x: number, y: number) {
  const page = askingPage()
  const objects: PageObject[] = []
  const failed: string[] = []
  for (const file of files) {
    try {
      const object = await makerFor(file)!(file)
      if (object) objects.push(object)
    } catch (error) {
      failed.push(reason(error))
    }
  }
  if (objects.length) landOn(page, `${objects.length} 个文件`, () => put(objects, x, y))
  if (failed.length) toast(failed.join('；'), 4200, true)
}

/**
 * Pictures, films and sounds dropped on the page stand where they were dropped, as one edit. A picture
 * dropped on the data source is terrain.
 */
export const objectDrop: DropLayer = ({ dataTransfer, target, clientX, clientY }) => {
  if (LESSON.mode !== 'prep' || !$('stage').contains(target as Node)) return false
  const files = [...(dataTransfer?.files ?? [])].filter(makerFor)
  const [px, py] = screenToPage(clientX, clientY)
  if (files.length) bring(files, px / PAGE_W, py / PAGE_H)
  return files.length > 0
}

/*
 * Inserts a model as an object on a lesson page, from given fields, a platform entry or a file.
 * The last two prepare the fields and hand them to `insertModelWindow`, which checks the mode,
 * turns to the page and stores the record. Null means that nothing was inserted.
 */
import { withoutToken } from '../../core/outside/server'
import { toast } from '../../core/windows/messages'
import { askingPage, landOn } from '../../core/work/landing'
import { lessonApply } from '../../lesson/deck/pages'
import { insertObjects } from '../../lesson/page/edit-objects'
import { newObjectId } from '../../lesson/records/objects'
import { LESSON } from '../../lesson/records/state'
import { takeModelFile } from './model-file'
import type { ModelObject } from './model-window'
import { fromPlatform, type PlatformModel } from './platform-list'

const PLACE = { x: 0.34, y: 0.18, w: 0.32, h: 0.6 }

/** Puts a window with a model on this page of the deck, or on the one being edited. */
export function insertModelWindow(
  fields: Partial<ModelObject>,
  page = LESSON.cur,
): ModelObject | null {
  if (LESSON.mode !== 'prep') {
    toast('当前界面不能插入模型', 2600, true)
    return null
  }
  // `insertObjects` is told no page, so the wanted one must be current first. An index without a
  // slide is ignored, and the window lands on the current page.
  if (page !== LESSON.cur && LESSON.slides[page]) lessonApply(page)
  const own = { type: 'model' as const, name: '模型', url: '', slug: '', cover: '' }
  // Later spreads win: `fields` can replace the place, the defaults and even the id.
  const object: ModelObject = { id: newObjectId(), ...own, ...PLACE, ...fields }
  object.url = withoutToken(object.url ?? '')
  insertObjects(object)
  return object
}

/** The same for a model of the platform. */
export function insertFromPlatform(model: PlatformModel, page?: number): ModelObject | null {
  const { cover = '', landing } = model
  const fields = fromPlatform(model)
  if (!fields.url) {
    toast('这台电脑还没设置服务器地址，先在账号里填一次', 3600)
    return null
  }
  const object = insertModelWindow({ ...fields, cover, ...(landing && { landing }) }, page)
  if (object) toast(`已插入「${fields.name}」：拖动可移动，双击进入交互`, 3600)
  return object
}

/** The same for a file, which becomes one of the user's own models. */
export async function insertFromFile(file: File): Promise<ModelObject | null> {
  // Asked before the wait, during which the user may turn to another page.
  const page = askingPage()
  const own = await takeModelFile(file)
  let object: ModelObject | null = null
  if (!own) return object
  landOn(page, `「${own.name}」`, () => {
    object = insertModelWindow({ name: own.name, modelId: own.id })
    if (object) toast(`已导入本地模型「${own.name}」：不随项目文件保存`, 3800)
  })
  // Still null if `landOn` hasn't run its callback by now.
  return object
}

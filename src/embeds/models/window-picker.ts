/*
 * Offers the platform's models, or a file of the user's, for a window on a page. Opening it asks
 * for the list again each time, and the grid holds either cards or one note that says why there
 * are none. Both ways of inserting close the dialog only when they succeed. `startWindowPicker`
 * has to run before the others, as it sets the grid and the dialog.
 */
import boxSvg from 'lucide-static/icons/box.svg?raw'
import { $, h } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { serverAddress } from '../../core/outside/server-address'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { reason, toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { LESSON } from '../../lesson/records/state'
import { insertFromFile, insertFromPlatform } from './insert-window'
import { askPlatformModels, type PlatformModel } from './platform-list'
import { coverPicture } from './world-cards'

let dialog: MarkedDialog
let grid: HTMLElement

function choice(model: PlatformModel): HTMLElement {
  const { name, slug, tagline, desc, cover } = model
  // When the insertion reports no success, the dialog stays open for another choice.
  const insert = () => insertFromPlatform(model) && dialog.close()
  return h(
    'button',
    { type: 'button', class: 'mw-card', onclick: insert },
    h('span', { class: 'mw-cover' }, icon(boxSvg), coverPicture(cover)),
    h('b', {}, name || slug || '模型'),
    h('p', {}, tagline || desc),
  )
}

const say = (text: string) => grid.replaceChildren(h('p', { class: 'mw-note' }, text))

async function showModels() {
  if (!serverAddress()) return say('还没有设置服务器地址，请用下面的「本地模型」导入 HTML。')
  say('正在读取模型世界…')
  try {
    const models = await askPlatformModels()
    if (models.length) grid.replaceChildren(...models.map(choice))
    else say('模型世界暂时没有上架模型，可以先导入本地 HTML。')
  } catch (error) {
    say(`读取模型世界失败：${reason(error)}。可稍后重试，或直接用下面的「本地模型」。`)
  }
}

/** Offers the models that can stand in a window on the page. */
export function openWindowPicker() {
  if (LESSON.mode !== 'prep') {
    toast('先进入「教师备课」再插入模型', 2600)
    return
  }
  // Not awaited, so the dialog opens at once with the note about reading in it. A failure ends as
  // a note in the grid, so no rejection is left over from the request.
  showModels()
  dialog.open()
}

export const closeWindowPicker = () => dialog.close()

export function startWindowPicker() {
  grid = $('mdGrid')
  onFilesChosen('mdFile', async ([file]) => {
    if (await insertFromFile(file)) dialog.close()
  })
  dialog = markedDialog('mdPick', { closeButton: 'mdClose', besideCancels: true })
}

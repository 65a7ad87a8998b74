/*
 * Adds a link entry on top of an object's own menu entries. Choosing it asks for an address, makes
 * that whole and writes it to the edited objects, then redraws the page and tells the user the
 * outcome.
 */
import linkSvg from 'lucide-static/icons/link.svg?raw'
import { tolPrompt } from '../../core/windows/dialogs'
import type { MenuEntry } from '../../core/windows/menu'
import { toast } from '../../core/windows/messages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { editedObjects } from '../../lesson/page/selection'
import type { PageObject } from '../../lesson/records/objects'
import { pushUndo } from '../../mapview/undo/history'
import { isFollowed, wholeLink } from './address'

const QUESTION =
  '填网址，或用 #3 表示跳到第 3 页。授课时点这个对象就会打开。留空并确定 = 取消链接。'
const LONGEST = 800

function applyLink(objects: readonly PageObject[], typed: string) {
  const link = wholeLink(typed)
  // A missing link counts as empty, so clearing an unlinked object changes nothing and leaves no
  // undo step.
  const changed = objects.filter((object) => (object.link ?? '') !== link)
  if (!changed.length) return
  pushUndo()
  for (const object of changed) {
    if (link) object.link = link
    else delete object.link
  }
  renderObjects()
  if (link && !isFollowed(link)) toast(`这种链接授课时不会打开：${link}`, 4000, true)
  else toast(link ? `链接已设置：${link}` : '已清除链接', 2400)
}

async function askForLink(object: PageObject) {
  // Taken before the dialog waits, so the answer goes to the objects edited when it was asked.
  const objects = editedObjects()
  const typed = await tolPrompt(QUESTION, object.link, '设置链接', LONGEST)
  // Null leaves the links alone; an empty answer removes them.
  if (typed !== null) applyLink(objects, typed)
}

/** The wrapper by which every object can have a link. */
export const withLink = (below: (object: PageObject) => MenuEntry[]) => (object: PageObject) => {
  const note = object.link && `当前：${object.link}`
  const entry = { label: '设置链接…', note, icon: linkSvg, run: () => void askForLink(object) }
  return [entry, 'line' as const, ...below(object)]
}

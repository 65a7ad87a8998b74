/*
 * Offers page actions to the ribbon and to one key, and leaves the change of the deck to
 * `addSlide` and `deleteSlide`. The ribbon's entries get their `enabled` test in one place, the
 * mapping at the end, so they work only in the mode 'prep'; the key is no command and checks the
 * mode itself.
 */
import duplicateSvg from 'lucide-static/icons/copy-plus.svg?raw'
import deletePageSvg from 'lucide-static/icons/file-minus.svg?raw'
import newPageSvg from 'lucide-static/icons/file-plus.svg?raw'
import { holdsCtrl, type KeyHandler } from '../../core/input/input'
import type { Command } from '../../core/joints/commands'
import { tolConfirm } from '../../core/windows/dialogs'
import { LESSON } from '../records/state'
import { addSlide } from './pages'
import { deleteSlide } from './slide-actions'

/** Takes the current page out of the deck, after a question. */
async function deleteCurrentPage() {
  // A deck of one page skips the question and goes straight to `deleteSlide`.
  const isOnly = LESSON.slides.length < 2
  if (isOnly || (await tolConfirm('删除当前这一页？页面上的文字图片会一起删掉。'))) {
    deleteSlide(LESSON.cur)
  }
}

/** What the ribbon offers for the pages of the deck. */
export const pageCommands: Command[] = [
  {
    act: 'prepNewSlide',
    label: '新建',
    title: '新建一页（Ctrl+M）',
    icon: newPageSvg,
    hint: 'Ctrl+M',
    run: () => addSlide(),
  },
  {
    act: 'prepDupSlide',
    label: '复制',
    title: '复制当前页',
    icon: duplicateSvg,
    run: () => addSlide(true),
  },
  {
    act: 'prepDelSlide',
    label: '删除',
    title: '删除当前页',
    icon: deletePageSvg,
    run: deleteCurrentPage,
  },
].map((command) => ({ ...command, enabled: () => LESSON.mode === 'prep' }))

/** Ctrl+M adds a page while preparing. */
export const newPageKey: KeyHandler = {
  key(event) {
    const isPlain = !event.shiftKey && !event.altKey
    const isAsked = isPlain && holdsCtrl(event) && event.key.toLowerCase() === 'm'
    // False means that the press was not Ctrl+M. Outside preparation Ctrl+M still answers true,
    // though no page is added.
    if (!isAsked) return false
    if (LESSON.mode === 'prep') addSlide()
    return true
  },
}

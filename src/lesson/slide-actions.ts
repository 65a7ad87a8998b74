/*
 * Carries out what a teacher does with a page as a whole and says so in a toast where the change
 * needs one. Functions of `pages.ts` change the deck, but a rename writes the title here, with an
 * undo step of its own. Pages are named by their index in `LESSON.slides`, which holds only until
 * the deck changes. The menu ties these actions to the page that is current when it opens.
 */
import downSvg from 'lucide-static/icons/arrow-down.svg?raw'
import upSvg from 'lucide-static/icons/arrow-up.svg?raw'
import copySvg from 'lucide-static/icons/copy-plus.svg?raw'
import addSvg from 'lucide-static/icons/file-plus.svg?raw'
import mapSvg from 'lucide-static/icons/map.svg?raw'
import renameSvg from 'lucide-static/icons/pencil.svg?raw'
import playSvg from 'lucide-static/icons/play.svg?raw'
import blankSvg from 'lucide-static/icons/square.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { type MenuEntry, openMenu } from '../core/menu'
import { toast } from '../core/messages'
import { pushUndo } from '../mapview/history'
import { slideBgOf } from './backgrounds'
import { lessonStartTeach } from './modes'
import {
  addSlide,
  lessonApply,
  moveSlide,
  removeSlide,
  renderSlideList,
  toggleSlideBg,
} from './pages'
import { LESSON } from './state'

/**
 * Called without an argument, `lessonStartTeach` begins at the current page, so the wanted page
 * has to become current first.
 */
export function playFrom(index: number) {
  lessonApply(index)
  lessonStartTeach()
}

/** A new page takes the map of the one before it, which is therefore shown first. */
export function addAfter(index: number) {
  if (index !== LESSON.cur) lessonApply(index)
  // The second argument is the place of the new page: after the page with index 2 it gets index 3.
  addSlide(false, index + 1)
  toast('已在这一页后面新建一页', 2000)
}

/**
 * The toast appears whatever `moveSlide` does, so `to` should lie within the deck. The menu sees
 * to that by disabling its entries at both ends.
 */
export function moveTo(from: number, to: number) {
  moveSlide(from, to)
  toast('页面顺序已调整', 2200)
}

export function deleteSlide(index: number) {
  // Read before the removal, after which the index names the following page or none.
  const title = LESSON.slides[index]?.title
  if (removeSlide(index)) toast(`已删除「${title}」，Ctrl+Z 可以撤销`, 3200)
  else toast('至少留一页', 2000)
}

export function renameSlide(index: number, text: string) {
  const page = LESSON.slides[index]
  const title = text.trim()
  // An index of -1, a blank title and an unchanged one end here, before an undo step is made that
  // would undo nothing.
  if (!page || !title || title === page.title) return
  pushUndo()
  page.title = title
  renderSlideList()
  toast('已改名', 1600)
}

/** Opens the menu of the current page at a place of the window. */
export function openSlideMenu(at: { x: number; y: number }, rename: () => void) {
  const { cur, slides } = LESSON
  const page = slides[cur]
  // With a single page `cur` and `last` are both 0, which disables moving up, moving down and
  // deleting.
  const last = slides.length - 1
  const background: MenuEntry =
    slideBgOf(page) === 'map'
      ? { label: '这一页用空白背景', icon: blankSvg, run: () => toggleSlideBg(page) }
      : { label: '这一页用地图背景', icon: mapSvg, run: () => toggleSlideBg(page) }
  openMenu(
    [
      { label: '从这一页开始放映', icon: playSvg, hint: 'Shift+F5', run: () => playFrom(cur) },
      'line',
      { label: '在后面新建一页', icon: addSvg, run: () => addAfter(cur) },
      { label: '就地复制一份（含内容）', icon: copySvg, run: () => addSlide(true, cur + 1) },
      { label: '重命名', icon: renameSvg, hint: 'F2', run: rename },
      background,
      'line',
      { label: '上移一页', icon: upSvg, disabled: cur === 0, run: () => moveTo(cur, cur - 1) },
      { label: '下移一页', icon: downSvg, disabled: cur === last, run: () => moveTo(cur, cur + 1) },
      'line',
      {
        label: '删除这一页',
        icon: deleteSvg,
        hint: 'Delete',
        danger: true,
        disabled: last === 0,
        run: () => deleteSlide(cur),
      },
    ],
    at,
  )
}

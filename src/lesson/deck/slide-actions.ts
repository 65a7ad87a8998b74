import downSvg from 'lucide-static/icons/arrow-down.svg?raw'
import upSvg from 'lucide-static/icons/arrow-up.svg?raw'
import pasteSvg from 'lucide-static/icons/clipboard-paste.svg?raw'
import copySvg from 'lucide-static/icons/copy.svg?raw'
import duplicateSvg from 'lucide-static/icons/copy-plus.svg?raw'
import addSvg from 'lucide-static/icons/file-plus.svg?raw'
import pictureSvg from 'lucide-static/icons/image.svg?raw'
import mapSvg from 'lucide-static/icons/map.svg?raw'
import renameSvg from 'lucide-static/icons/pencil.svg?raw'
import playSvg from 'lucide-static/icons/play.svg?raw'
import cutSvg from 'lucide-static/icons/scissors.svg?raw'
import blankSvg from 'lucide-static/icons/square.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { type MenuEntry, openMenu } from '../../core/windows/menu'
import { toast } from '../../core/windows/messages'
import { hitAt } from '../../mapview/hand/hit-tests'
import { evPos } from '../../mapview/hand/pointer'
import { pushUndo } from '../../mapview/undo/history'
import { removeHeavy } from '../../mapview/undo/history-memory'
import { commandEntry } from '../../workbench/context-menu'
import { slideBgOf } from '../records/backgrounds'
import { LESSON, type Page } from '../records/state'
import { layersOf } from './deck-history'
import { lessonStartTeach } from './modes'
import { copyPage, cutPage, pageClip, pastePage } from './page-clipboard'
import {
  addSlide,
  lessonApply,
  moveSlide,
  removeSlide,
  renderSlideList,
  toggleSlideBg,
} from './pages'

/** A new page takes the map of the one before it, which is therefore shown first. */
export function addAfter(index: number) {
  if (index !== LESSON.cur) lessonApply(index)
  addSlide(false, index + 1)
  toast('已在这一页后面新建一页', 2000)
}

export function moveTo(from: number, to: number) {
  moveSlide(from, to)
  toast('页面顺序已调整', 2200)
}

export function deleteSlide(index: number) {
  const page = LESSON.slides[index]
  if (!page || LESSON.slides.length < 2) return toast('至少留一页', 2000)
  removeHeavy(layersOf([page]), () => {
    removeSlide(LESSON.slides.indexOf(page))
    toast(`已删除「${page.title}」，Ctrl+Z 可以撤销`, 3200)
  })
}

export function renameSlide(index: number, text: string) {
  const page = LESSON.slides[index]
  const title = text.trim()
  if (!page || !title || title === page.title) return
  pushUndo()
  page.title = title
  renderSlideList()
  toast('已改名', 1600)
}

/** The page's own map, or none. A model is in its place. */
function backgroundEntry(page: Page): MenuEntry {
  const run = () => toggleSlideBg(page)
  const disabled = page.type === 'model'
  if (slideBgOf(page) === 'map') return { label: '这一页用空白背景', icon: blankSvg, run }
  return { label: '这一页用地图背景', icon: mapSvg, disabled, run }
}

/** What can be done with the current page, from its card and from an empty place on it. */
function pageEntries(): MenuEntry[] {
  const { cur, slides } = LESSON
  const isOnly = slides.length < 2
  return [
    { label: '剪切这一页', icon: cutSvg, disabled: isOnly, run: cutPage },
    { label: '复制到剪贴板', icon: copySvg, run: copyPage },
    {
      label: '粘贴页面（插到本页后）',
      icon: pasteSvg,
      disabled: !pageClip.page,
      run: pastePage,
    },
    'line',
    { label: '在后面新建一页', icon: addSvg, run: () => addAfter(cur) },
    { label: '就地复制一份（含内容）', icon: duplicateSvg, run: () => addSlide(true, cur + 1) },
    {
      label: '粘贴到页面上（Ctrl+V 图片/表格）',
      icon: pictureSvg,
      run: () => toast('按 Ctrl+V 粘贴（图片 / 表格都可以）', 3000),
    },
    'line',
    backgroundEntry(slides[cur]),
    ...commandEntry('bmStreet', '底图：高德路网'),
    ...commandEntry('bmSat', '底图：高德影像'),
    ...commandEntry('bmNone', '底图：不叠加'),
    'line',
    {
      label: '删除这一页',
      icon: deleteSvg,
      danger: true,
      disabled: isOnly,
      run: () => deleteSlide(cur),
    },
  ]
}

/** Opens the menu of the current page's card at a place of the window. */
export function openSlideMenu(at: { x: number; y: number }, rename: () => void) {
  const { cur, slides } = LESSON
  const last = slides.length - 1
  openMenu(
    [
      {
        label: '从这一页开始放映',
        icon: playSvg,
        hint: 'Shift+F5',
        run: () => lessonStartTeach(cur),
      },
      { label: '重命名', icon: renameSvg, hint: 'F2', run: rename },
      { label: '上移一页', icon: upSvg, disabled: cur === 0, run: () => moveTo(cur, cur - 1) },
      { label: '下移一页', icon: downSvg, disabled: cur === last, run: () => moveTo(cur, cur + 1) },
      'line',
      ...pageEntries(),
    ],
    at,
  )
}

/**
 * The wrapper by which the menu of an empty place on the page also has what the page's card has. On a
 * page inside it, "this page" would be the wrong one.
 */
export const withPage = (below: (event: MouseEvent) => MenuEntry[]) => (event: MouseEvent) => {
  const isEmptyPlace = LESSON.mode === 'prep' && !LESSON.sub && !hitAt(...evPos(event))
  const entries = below(event)
  return isEmptyPlace ? [...entries, 'line' as const, ...pageEntries()] : entries
}

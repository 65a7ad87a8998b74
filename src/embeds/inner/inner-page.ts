/*
 * Makes pages inside a page, opens them for editing and renames them, and offers this to the
 * object menu, a command and scripts. A new one starts as a fresh slide, is turned into an object
 * and goes in through the page's object editing. Inserting and opening are refused outside the
 * 'prep' mode, and LESSON.sub tells whether one is open already.
 */
import enterSvg from 'lucide-static/icons/log-in.svg?raw'
import renameSvg from 'lucide-static/icons/pencil.svg?raw'
import innerSvg from 'lucide-static/icons/picture-in-picture.svg?raw'
import type { Command } from '../../core/joints/commands'
import { S } from '../../core/state/state'
import { tolPrompt } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { lessonEnterSub, renderSlideList } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { insertObjects, refusesPages } from '../../lesson/page/edit-objects'
import { boxOf } from '../../lesson/page/object-box'
import { newSlideObj } from '../../lesson/page/page-state'
import { newObjectId, type ObjectKind } from '../../lesson/records/objects'
import { pageScale } from '../../lesson/records/page-scale'
import { LESSON, type SubPage, slideObjects } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'
import { mapModeOn } from '../../mapview/view/view'
import { pressInside } from '../windows/inside'
import { contentOf } from '../windows/windows'
import { exitInnerPage, syncBar, toggleBackground } from './exit-bar'
import { drawFrame, labelOf } from './frame'
import { redrawAll } from './map-content'

/** The share of the page that a new one takes, in width and in height: it has the shape of a page. */
const SIZE = 0.42
const LONGEST_NAME = 60

/** A page inside the page, not yet on it. It shows what the page shows. */
export function makeInnerPage(number: number): SubPage {
  // These three fields belong to a slide and are dropped here, so that spreading the rest doesn't
  // carry them into the object.
  const { showNum, numOff, finished, ...page } = newSlideObj(`图 ${number}`)
  // Centred: (1 - 0.42) / 2 = 0.29, so it spans 0.29 to 0.71 of the page both ways.
  const place = { x: (1 - SIZE) / 2, y: (1 - SIZE) / 2, w: SIZE, h: SIZE }
  // A new page of the deck without terrain shows all of China.
  const view = mapModeOn() ? { ...S.view } : page.view
  // What follows the spread wins over the slide's own values: the background is the map whatever a
  // new slide has.
  return { ...page, id: newObjectId(), type: 'page', bg: 'map', view, ...place }
}

const pagesInside = () => slideObjects().filter(({ type }) => type === 'page')

function insertInnerPage(): SubPage | null {
  // Asked with the bare type before a page is made, so a refusal leaves the lesson untouched.
  if (refusesPages([{ type: 'page' }])) return null
  if (LESSON.mode !== 'prep') {
    toast('页中页只能在备课界面里插入', 2600, true)
    return null
  }
  // Two pages inside make the next one 图 3. After a deletion a number can come again; the id tells
  // pages apart, not the title.
  const page = makeInnerPage(pagesInside().length + 1)
  insertObjects(page)
  toast('页中页已插入：单击选中、拖四角改大小，双击进去编辑', 4000)
  return page
}

/** Opens a page inside the page for editing, as a teacher asks for it. */
export function enterInnerPage(page: SubPage): boolean {
  // Scripts reach this through tolSubPage, so the type is checked at run time, and a missing page
  // gives false.
  if (page?.type !== 'page') return false
  if (LESSON.sub) {
    toast('已经在页中页里了', 2000, true)
    return false
  }
  if (LESSON.mode !== 'prep') {
    toast('授课时不进入页中页编辑；需要改内容请先退出授课', 3000)
    return false
  }
  lessonEnterSub(page)
  toast(`已进入「${page.title || '页中页'}」：和普通页面一样编辑，左上角退出`, 3400)
  return true
}

/**
 * Waits for the dialog. A cancelled, blank or unchanged name ends it before the undo step, so
 * history gets no step that changes nothing.
 */
export async function renameInnerPage(page: SubPage) {
  if (page?.type !== 'page') return
  const preset = page.title || '页中页'
  const name = await tolPrompt('这个小窗口叫什么？', preset, '页中页名字', LONGEST_NAME)
  const title = name?.trim().slice(0, LONGEST_NAME)
  if (!title || title === page.title) return
  // Has to come before the new title is set, so that undo has the old one to go back to.
  pushUndo()
  page.title = title
  renderObjects()
  syncBar()
  renderSlideList()
}

export const innerKind: ObjectKind<SubPage> = {
  name: ({ title }) => labelOf(title) || '页中页',
  icon: innerSvg,
  draw: drawFrame,
  press: pressInside,
  open: enterInnerPage,
  menu: (page) => [
    { label: '进入页中页', icon: enterSvg, run: () => enterInnerPage(page) },
    { label: '改名字…', icon: renameSvg, run: () => renameInnerPage(page) },
  ],
}

/** What stands on `window` of pages inside pages. */
export const tolSubPage = {
  add: insertInnerPage,
  enter: enterInnerPage,
  exit: exitInnerPage,
  toggle: toggleBackground,
  current: () => LESSON.sub ?? null,
  make: makeInnerPage,
}

/**
 * Pages whose window has no content yet are left out.
 */
const innerWindows = () =>
  slideObjects().filter(
    (object): object is SubPage => object.type === 'page' && !!contentOf(object),
  )

/** Their windows, for scripts that look at them. */
export const tolSubLive = {
  sync: renderObjects,
  repaintAll: redrawAll,
  // The view and camera are the page's own objects, not copies: a script that changes them changes
  // the page.
  frames: () =>
    innerWindows().map((page) => ({
      id: page.id,
      view: page.view,
      view3d: !!page.view3d,
      cam3d: page.cam3d,
      w: boxOf(page).w * pageScale(),
      h: boxOf(page).h * pageScale(),
    })),
}

export const innerCommand: Command = {
  act: 'prepAddSub',
  label: '页中页',
  title: '插入页中页：一小页嵌在当前页里，双击进去编辑（文字、图片、表格、地图都能放）',
  icon: innerSvg,
  run: insertInnerPage,
  // Insertion checks the mode again, because tolSubPage.add gets there without this command.
  enabled: () => LESSON.mode === 'prep',
}

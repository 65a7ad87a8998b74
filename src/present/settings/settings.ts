import { announce, on } from '../../core/joints/announce'
import { $, setAttr, setText } from '../../core/markup/element'
import { isFullScreen, toggleFullScreen } from '../../core/markup/full-screen'
import { renderObjects } from '../../lesson/page/draw-objects'
import type { PageObject } from '../../lesson/records/objects'
import { LESSON } from '../../lesson/records/state'

/** What a class sees and the teacher finds, unless chosen otherwise. */
const PRESETS = {
  /** Page number, page buttons, "工具" and "退出授课" on the teach bar. */
  page: true,
  nav: true,
  tools: true,
  exit: true,
  /** Texts, pictures and all other objects begin hidden. */
  hideDeco: false,
  /** A class begins in full screen. */
  fullscreen: false,
}

export type TeachTools = typeof PRESETS

declare module '../../lesson/records/state' {
  interface Lesson {
    /** They last until the program ends, whatever lesson is opened. */
    teachTools?: Partial<TeachTools>
    /** The class sees the map alone. */
    hideDeco?: boolean
  }
}

/** The settings in place; what isn't set has its preset. */
export function teachTools(): TeachTools {
  const tools = (LESSON.teachTools ??= {})
  for (const name of Object.keys(PRESETS) as (keyof TeachTools)[]) {
    if (typeof tools[name] !== 'boolean') tools[name] = PRESETS[name]
  }
  return tools as TeachTools
}

/** The parts of the teach bar that can be left out. */
const PARTS = {
  page: 'teachPage',
  nav: 'teachNav',
  tools: 'teachTools',
  exit: 'teachExit',
} as const

/** The wrapper by which a class can look at the map alone. */
export const unlessPutAway = (below: (object: PageObject) => boolean) => (object: PageObject) =>
  !(LESSON.hideDeco && LESSON.mode === 'teach') && below(object)

/** Writes on a button what it does next. */
function relabel(id: string, label: string, title: string) {
  setText($(id).querySelector('span')!, label)
  setAttr($(id), 'title', title)
}

function nameButtons() {
  relabel('tcFull', isFullScreen() ? '退出全屏' : '全屏', '切换全屏（Esc 退出全屏）')
  if (LESSON.hideDeco) relabel('tcDeco', '显示标注', '把这一页的文字和图片显示出来')
  else relabel('tcDeco', '标注', '暂时藏起这一页的文字和图片，只留底图讲解')
}

/** Shows the teach bar and the page as the settings say. */
export function applyTeachTools() {
  const tools = teachTools()
  for (const [name, id] of Object.entries(PARTS)) $(id).hidden = !tools[name as keyof typeof PARTS]
  LESSON.hideDeco = tools.hideDeco
  nameButtons()
  renderObjects()
  announce('class tool')
}

/** Puts the objects away, or shows them again, on this page and those to come. */
export function toggleObjects() {
  teachTools().hideDeco = !LESSON.hideDeco
  applyTeachTools()
}

export function startTeachSettings() {
  on('mode', () => {
    applyTeachTools()
    if (LESSON.mode === 'teach' && teachTools().fullscreen && !isFullScreen()) toggleFullScreen()
  })
  document.addEventListener('fullscreenchange', nameButtons)
}

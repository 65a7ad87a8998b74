import playSvg from 'lucide-static/icons/play.svg?raw'
import type { KeyHandler } from '../../core/input/input'
import { isBeingTyped, lendsTyped, lendValue } from '../../core/input/typing'
import { announce, on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { topLayer } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { lessonGo } from '../../lesson/deck/pages'
import { aboveObjects } from '../../lesson/records/objects'
import { activePage, LESSON, slideOf } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'
import { onNextFrame } from '../../mapview/view/frame'
import { stepLength } from '../animations/waiting'
import { isScreenOff } from '../tools/screen'
import { beginStep, stepTime } from './time'

declare module '../../lesson/records/state' {
  interface Lesson {
    /** A class goes on by itself, as the seconds of its pages say. */
    autoPlay?: boolean
  }
}

/** Shorter than this nobody can follow. Seconds. */
export const SHORTEST = 2

/** Whether the class sees something else than the page: a film, a question, a black screen. */
const isPageCovered = () => isScreenOff() || topLayer() !== document.body

/** Goes on when the time has come. The seconds of a page count while it is seen. */
export function playOn() {
  const seconds = Number(slideOf()?.autoSec)
  if (!LESSON.autoPlay || !(seconds >= SHORTEST)) return
  if (isPageCovered()) beginStep()
  if (stepTime() >= stepLength(seconds * 1000)) lessonGo(1)
}

function switchAutoPlay(isOn: boolean) {
  LESSON.autoPlay = isOn
  announce('class tool')
}

function toggleAutoPlay() {
  switchAutoPlay(!LESSON.autoPlay)
  const begun =
    LESSON.mode === 'teach'
      ? '自动放映已开始，按右下角按钮或 Esc 退出'
      : '自动放映已打开，开始授课后自动翻页'
  toast(LESSON.autoPlay ? begun : '已停止自动放映', 2000)
}

export const autoPlayCommands: Command[] = [
  {
    act: 'autoPlay',
    label: '自动放映',
    title: '开始 / 停止自动放映',
    icon: playSvg,
    run: toggleAutoPlay,
    on: () => !!LESSON.autoPlay,
  },
]

/** These names stand on `window`, for whoever looks at the program from outside. */
export const autoPlayHooks = {
  _ui: showSeconds,
  _page: activePage,
  _overlay: () => aboveObjects.length,
  _toggleAuto: toggleAutoPlay,
}

/** The Escape that ends a class ends auto play with it. */
export const autoPlayKeys: KeyHandler = {
  key(event) {
    if (event.key === 'Escape' && LESSON.mode === 'teach' && LESSON.autoPlay) switchAutoPlay(false)
    return false
  },
}

/** The seconds that a text means; 0 stays on the page. */
function readSeconds(text: string): number {
  const typed = Number(text)
  return typed > 0 ? Math.max(SHORTEST, Math.round(typed)) : 0
}

/** Takes the seconds that were typed for the page. */
function takeSeconds() {
  const page = slideOf()
  if (!page) return
  const seconds = readSeconds($<HTMLInputElement>('pptAutoSec').value)
  if (seconds !== (page.autoSec ?? 0)) {
    pushUndo()
    page.autoSec = seconds
  }
  showSeconds()
  toast(seconds ? `本页 ${seconds} 秒后自动翻页` : '本页取消自动翻页', 2000)
}

function showSeconds() {
  $<HTMLInputElement>('pptAutoSec').value = String(slideOf()?.autoSec || '')
}

export function startAutoPlay() {
  const box = $('pptAutoSec')
  const follow = onNextFrame(() => !isBeingTyped(box) && showSeconds())
  box.addEventListener('change', takeSeconds)
  lendsTyped(box, (text) => {
    const page = slideOf()
    return page ? lendValue(page, 'autoSec', readSeconds(text)) : () => {}
  })
  for (const fact of ['page', 'mode', 'edit'] as const) on(fact, follow)
}

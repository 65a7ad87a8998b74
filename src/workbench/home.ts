import type { KeyHandler } from '../core/input/input'
import { operation } from '../core/joints/operation'
import { $ } from '../core/markup/element'
import { carriesLesson } from '../core/outside/courseware'
import { tip } from '../core/windows/messages'
import { startHomeTerrain } from './home-terrain'

/** As long as the style sheet lets the page fade. */
const FADE_MS = 380

let fading: ReturnType<typeof setTimeout> | undefined

/** Whether the home page covers the workbench. While it fades that is in use already. */
export const homeExpanded = () => $('home').matches('.show:not(.fade)')

function hide() {
  fading = undefined
  $('home').classList.remove('show', 'fade')
}

/** Shows the home page, or fades it out. */
export const showHome = operation((shown: boolean) => {
  clearTimeout(fading)
  fading = undefined
  const { classList } = $('home')
  classList.toggle('fade', !shown)
  if (shown) classList.add('show')
  else fading = setTimeout(hide, FADE_MS)
  $('app').inert = shown
})

/** What "教师备课" does. */
export const startPreparing = operation(() => {
  showHome(false)
  tip('在「文件」里导入 DEM 或载入示例地形，图层都在右侧；滚轮缩放，按 F 画剖面线', 4200)
})

/** Keys that are the browser's own. */
const NATIVE_KEYS = ['Tab', 'F5', 'F11', 'F12']
const BUTTON_KEYS = ['Enter', ' ']

/** While the home page shows, Enter and Escape begin, and the workbench hears no key. */
export const homeKeys: KeyHandler = {
  key({ key }) {
    if (!homeExpanded() || NATIVE_KEYS.includes(key)) return false
    if (document.activeElement instanceof HTMLButtonElement && BUTTON_KEYS.includes(key))
      return false
    if (key === 'Enter' || key === 'Escape') startPreparing()
    return true
  },
}

function followPointer({ clientX, clientY }: PointerEvent) {
  if (homeExpanded()) $('glow').style.transform = `translate(${clientX}px, ${clientY}px)`
}

export function startHome() {
  startHomeTerrain()
  document.addEventListener('pointermove', followPointer, { passive: true })
  $('btnStart').addEventListener('click', () => startPreparing())
  if (!carriesLesson()) showHome(true)
}

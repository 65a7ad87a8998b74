import exitSvg from 'lucide-static/icons/log-out.svg?raw'
import maximizeSvg from 'lucide-static/icons/maximize.svg?raw'
import type { PointerHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { $ } from '../../core/markup/element'
import { isFullScreen, toggleFullScreen } from '../../core/markup/full-screen'
import { keepBarFree } from '../../core/windows/bars'
import { type MenuEntry, openMenu } from '../../core/windows/menu'
import { onDrag, placeOnScreen, unplace } from '../../core/windows/movable'
import { commandEntry } from '../../workbench/context-menu'
import { lessonEndTeach } from '../deck/modes'
import { LESSON } from '../records/state'
import { startBarPlace } from './bar-place'
import { startPageKeys } from './page-keys'

const isTeaching = () => LESSON.mode === 'teach'

/** What the menu over a page in class offers, also on boards without a right button. */
export const teachEntries = operation((): MenuEntry[] => [
  { label: isFullScreen() ? '退出全屏' : '进入全屏', icon: maximizeSvg, run: toggleFullScreen },
  ...commandEntry('teachPrev'),
  ...commandEntry('teachNext'),
  ...commandEntry('tUndoAll', '撤回上一步操作'),
  'line',
  { label: '退出授课', icon: exitSvg, danger: true, run: lessonEndTeach },
])

/** A finger or pen that rests so long, in ms, opens the menu. */
const LONG_PRESS = 650
/** Pixels that it may stray meanwhile. */
const SLACK = 10

let resting: { x: number; y: number; timer: ReturnType<typeof setTimeout> } | undefined

function stopResting() {
  clearTimeout(resting?.timer)
  resting = undefined
}

function rest({ clientX: x, clientY: y, pointerId }: PointerEvent) {
  const open = () => {
    stopResting()
    navigator.vibrate?.(15)
    // For whoever heard the press it is over: lifting the finger must not act on the page.
    window.dispatchEvent(new PointerEvent('pointercancel', { pointerId }))
    openMenu(teachEntries(), { x, y })
  }
  stopResting()
  resting = { x, y, timer: setTimeout(open, LONG_PRESS) }
}

function strayed({ clientX, clientY }: PointerEvent) {
  if (!resting) return
  const { x, y } = resting
  if (Math.abs(clientX - x) > SLACK || Math.abs(clientY - y) > SLACK) stopResting()
}

function awaitRest(event: PointerEvent) {
  if (isTeaching() && event.pointerType !== 'mouse') rest(event)
}

function askForMenu({ clientX: x, clientY: y }: MouseEvent): boolean {
  if (isTeaching()) openMenu(teachEntries(), { x, y })
  return isTeaching()
}

export const teachMenu: PointerHandler = {
  press(event) {
    awaitRest(event)
    return false
  },
  menu: askForMenu,
}

/** The bar lies over the page. Pulled aside, it frees what can be pressed there, as in a model. */
function pullBar({ clientX, clientY }: PointerEvent) {
  const bar = $('teachBar')
  const { left, top } = bar.getBoundingClientRect()
  return (at: PointerEvent) =>
    placeOnScreen(bar, left + at.clientX - clientX, top + at.clientY - clientY, 4)
}

export function startTeaching() {
  window.addEventListener('pointermove', strayed)
  window.addEventListener('pointerup', stopResting)
  window.addEventListener('pointercancel', stopResting)
  const bar = $('teachBar')
  keepBarFree(bar)
  onDrag(bar, pullBar)
  // With a tool in hand, a finger that rests on the page writes or points.
  bar.addEventListener('pointerdown', awaitRest)
  // A model has the presses on its page for itself, also those of the right button.
  bar.addEventListener('contextmenu', askForMenu)
  // Otherwise it could be out of reach in the next class, or in a smaller window.
  const settle = () => unplace(bar)
  on('mode', settle)
  // A class begins with nothing over its page.
  on('mode', () => document.body.classList.remove('teach-tools'))
  window.addEventListener('resize', settle)
  startBarPlace()
  startPageKeys()
}

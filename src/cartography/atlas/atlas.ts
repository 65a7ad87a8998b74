import atlasSvg from 'lucide-static/icons/earth.svg?raw'
import { closesOnEscape } from '../../core/input/escape'
import { holdsCtrl, type KeyHandler, type PointerHandler } from '../../core/input/input'
import type { Command } from '../../core/joints/commands'
import { operation } from '../../core/joints/operation'
import { $ } from '../../core/markup/element'
import { S, type ViewName } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { setView } from '../../mapview/hand/tools'
import { hasCompanionPage, showCompanionPage, startCompanionPage } from './companion-page'
import { drill, resetView } from './drill'
import { pressTopic, renderLayers } from './layer-box'
import { paint } from './paint'
import { startMap } from './pointer'
import { ST, V } from './state'

const isShown = () => S.shown === 'atlas'

/** Leaves the atlas for the map. The lesson shows its page as that was seen before. */
export const leaveAtlas = operation(() => setView('2d'))

let forgetEscape = () => {}

/** Covers all between ribbon and status bar, so that nothing below can be reached, or uncovers it. */
function cover(shown: boolean) {
  const view = $('atlasView')
  view.hidden = !shown
  for (const part of $('main').children as HTMLCollectionOf<HTMLElement>) {
    if (part !== view) part.inert = shown
  }
}

/** Shows the built-in atlas as it was left. */
function showBuiltIn() {
  if (!isShown()) return
  $('atlasPage').hidden = true
  cover(true)
  forgetEscape()
  forgetEscape = closesOnEscape($('atlasView'), leaveAtlas)
  if (V.cur) paint()
  else resetView()
}

let wasGreeted = false

function greet() {
  if (!wasGreeted) toast('专题地图仍在完善中，数据与交互会继续调整 —— 敬请期待', 4200)
  wasGreeted = true
}

function enter() {
  document.body.classList.add('atlas-on')
  if (!hasCompanionPage()) {
    greet()
    return showBuiltIn()
  }
  forgetEscape()
  forgetEscape = closesOnEscape($('atlasPage'), leaveAtlas)
  showCompanionPage(showBuiltIn)
}

function leave() {
  forgetEscape()
  document.body.classList.remove('atlas-on')
  $('atlasPage').hidden = true
  cover(false)
}

/** The atlas as others know it. What it shows lasts as long as the program runs. */
export const tolAtlas = {
  enter,
  leave,
  paint,
  reset: resetView,
  drill,
  state: () => ({ st: ST, view: V.cur, drilled: V.drilled }),
}

/** The wrapper by which the atlas comes and goes with its view. */
export const showAtlas = (below: (view: ViewName) => void) => (view: ViewName) => {
  const wasShown = isShown()
  below(view)
  if (view === 'atlas') enter()
  else if (wasShown) leave()
}

export const atlasCommand: Command = {
  act: 'viewAtlas',
  label: '专题地图',
  title: '中国专题地图：人口、气候与地形',
  icon: atlasSvg,
  run: () => setView('atlas'),
  on: isShown,
  keepsAtlas: true,
}

/** Keys that work over the atlas too: the browser's own, full screen, teaching and the views. */
const OPEN_KEYS = ['Tab', 'F5', 'F11', 'F12', '1', '2', '3']

/** Whether the key presses what has the focus. */
const isPressing = ({ key, target }: KeyboardEvent) =>
  target instanceof Element &&
  ((key === 'Enter' && target.matches('button')) ||
    (key === ' ' && target.matches('button, input')))

/** While the atlas is shown, the map below it hears no key but that for saving. */
export const atlasKeys: KeyHandler = {
  key(event) {
    if (!isShown() || isPressing(event)) return false
    if (holdsCtrl(event)) return event.key.toLowerCase() !== 's'
    return !OPEN_KEYS.includes(event.key)
  },
}

/** Nor does it get what is pressed, dropped or pasted. */
export const atlasPointer: PointerHandler = { press: isShown, double: isShown, menu: isShown }
export const atlasTakes = isShown

export function startAtlas() {
  renderLayers()
  startMap()
  startCompanionPage()
  $('asTopics').addEventListener('click', pressTopic)
  $('asExit').addEventListener('click', () => leaveAtlas())
  $('asBack').addEventListener('click', resetView)
  $('asReset').addEventListener('click', resetView)
}

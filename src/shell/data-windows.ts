import closeSvg from 'lucide-static/icons/x.svg?raw'
import { on } from '../core/joints/announce'
import { commands } from '../core/joints/commands'
import { hasDataWindow, windowSection } from '../core/joints/data-window'
import { $, h } from '../core/markup/element'
import { icon, iconButton } from '../core/markup/markup'
import { isInClass } from '../core/state/mode'
import { S } from '../core/state/state'
import { showRailTab } from './columns'

interface OpenWindow {
  key: string
  tab: HTMLElement
  section: HTMLElement
}

/** In the order of their tabs. */
let windows: OpenWindow[] = []
let active: string | undefined

export function isDataWindowOpen(key: string): boolean {
  return windows.some((other) => other.key === key)
}

function render() {
  for (const { key, tab, section } of windows) {
    tab.classList.toggle('on', key === active)
    section.classList.toggle('on', key === active)
  }
  checkOverflow()
  // Its tab can be one of those that didn't fit.
  windows.find(({ key }) => key === active)?.tab.scrollIntoView({ block: 'nearest' })
}

function checkOverflow() {
  const bar = $('dfBar')
  $('dfWarn').hidden = bar.scrollHeight <= bar.clientHeight + 2
}

function makeTab(key: string, title: string): HTMLElement {
  const show = () => {
    active = key
    render()
  }
  const close = iconButton('关闭这个数据窗口', closeSvg, {
    class: 'icon-btn df-x roomy',
    'aria-label': `关闭「${title}」`,
    onclick: () => closeDataWindow(key),
  })
  const command = commands.find(({ opens }) => opens === key)
  const name = h('button', { type: 'button', onclick: show }, command && icon(command.icon), title)
  return h('div', { class: 'df-tab', 'data-dft': key }, name, close)
}

/** Adds a window to the bar without turning the rail to it. */
function addWindow(key: string): boolean {
  if (isDataWindowOpen(key)) return true
  if (!hasDataWindow(key)) return false
  const section = windowSection(key)!
  const tab = makeTab(key, section.dataset.title ?? '')
  windows.push({ key, tab, section })
  $('dfBar').append(tab)
  return true
}

export function showDataWindow(key: string) {
  if (!addWindow(key)) return
  active = key
  showRailTab('data')
  render()
}

export function closeDataWindow(key: string) {
  const closed = windows.find((other) => other.key === key)
  if (!closed) return
  windows = windows.filter((other) => other !== closed)
  closed.tab.remove()
  closed.section.classList.remove('on')
  if (active === key) active = windows.at(-1)?.key
  render()
}

/** A class opens no windows of its own: those for the map that it sees are there. */
const isMapOfClass = () => isInClass() && S.shown !== 'atlas'

/** Windows that belong to the map that is shown, and when each does. The last one that comes is in front. */
const COMPANIONS: Record<string, () => boolean> = {
  tools: isMapOfClass,
  ct: () => isMapOfClass() && S.layers.some(({ contours }) => contours),
  d3: () => S.view3d,
  map: () => S.mapMode,
}

/** Those that belong to what is shown, and whether they came by themselves: these go in the same way. */
const companions = new Map<string, boolean>()

/** Windows come and go with what is shown, without turning the rail to them. */
function followStage() {
  for (const [key, belongs] of Object.entries(COMPANIONS)) {
    if ((!S.mapHidden && belongs()) === companions.has(key)) continue
    if (companions.has(key)) {
      if (companions.get(key)) closeDataWindow(key)
      companions.delete(key)
      continue
    }
    const comes = !isDataWindowOpen(key) && addWindow(key)
    companions.set(key, comes)
    if (comes) active = key
    render()
  }
}

/** A class has no other way to a window that was closed: the next page brings it again. */
function followPage() {
  if (isInClass()) {
    for (const key of companions.keys()) if (!isDataWindowOpen(key)) companions.delete(key)
  }
  followStage()
}

function headSection(section: HTMLElement) {
  section.prepend(h('h2', { class: 'data-head' }, section.dataset.title))
}

export function startDataWindows() {
  for (const section of $('dfBody').querySelectorAll<HTMLElement>('.data-section')) {
    headSection(section)
  }
  new ResizeObserver(checkOverflow).observe($('dfBar'))
  for (const fact of ['view', 'mode', 'layers', 'terrain'] as const) on(fact, followStage)
  on('page', followPage)
  addWindow('src')
  active = 'src'
  render()
}

import closeSvg from 'lucide-static/icons/x.svg?raw'
import { on } from '../core/joints/announce'
import { commands } from '../core/joints/commands'
import { hasDataWindow, windowSection } from '../core/joints/data-window'
import { $, h } from '../core/markup/element'
import { icon, iconButton } from '../core/markup/markup'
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
    class: 'icon-btn df-x',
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

/** The settings of a view come with it and go with it, without turning the rail to them. */
function followView() {
  const shown = { d3: S.view3d, map: S.mapMode }
  for (const key of ['d3', 'map'] as const) {
    if (!shown[key]) closeDataWindow(key)
    else if (addWindow(key)) active = key
  }
  render()
}

function headSection(section: HTMLElement) {
  section.prepend(h('h2', { class: 'data-head' }, section.dataset.title))
}

export function startDataWindows() {
  for (const section of $('dfBody').querySelectorAll<HTMLElement>('.data-section')) {
    headSection(section)
  }
  new ResizeObserver(checkOverflow).observe($('dfBar'))
  on('view', followView)
  addWindow('src')
  active = 'src'
  render()
}

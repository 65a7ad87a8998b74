import { keep, kept } from '../core/basics/keep'
import { on } from '../core/joints/announce'
import { $, setAttr } from '../core/markup/element'
import { S } from '../core/state/state'
import { openMenuBelow } from '../core/windows/menu'
import { setTool } from '../mapview/hand/tools'
import { closeTool } from '../mapview/tool-windows'

const TAB_KEY = 'tolvane.ppt.tab'

/** The tabs that can be shown now. */
const TABS = '.pt-tab:not([hidden], .unselected)'

function pane(): HTMLElement | null {
  return document.querySelector('.rb-pane.on')
}

/** The name of the tab shown. */
export function ribbonTab(): string {
  return document.querySelector<HTMLElement>('.pt-tab.on')?.dataset.tab ?? ''
}

/** Shows a tab of the ribbon by its `data-tab`. Names without a tab change nothing. */
export function showRibbonTab(name: string) {
  if (!document.querySelector(`${TABS}[data-tab="${name}"]`)) return
  for (const tab of document.querySelectorAll<HTMLElement>('.pt-tab')) {
    const isOn = tab.dataset.tab === name
    tab.classList.toggle('on', isOn)
    setAttr(tab, 'aria-pressed', String(isOn))
  }
  for (const other of document.querySelectorAll<HTMLElement>('.rb-pane')) {
    other.classList.toggle('on', other.dataset.pane === name)
  }
  keep(TAB_KEY, name, true)
  markScroll()
}

export function isRibbonFolded(): boolean {
  return document.body.classList.contains('rb-folded')
}

function foldRibbon(folded: boolean) {
  document.body.classList.toggle('rb-folded', folded)
  setAttr($('rbFold'), 'aria-expanded', String(!folded))
}

/** A pane wider than the window can be scrolled by a button and by the wheel. */
function markScroll() {
  const shown = pane()
  const left = shown ? shown.scrollWidth - shown.clientWidth : 0
  const button = $('rbScrollBtn')
  button.classList.toggle('show', left > 2)
  button.classList.toggle('end', !!shown && left > 2 && shown.scrollLeft >= left - 2)
}

function scrollOn() {
  const shown = pane()
  if (!shown) return
  const isAtEnd = $('rbScrollBtn').classList.contains('end')
  const left = isAtEnd ? 0 : shown.scrollLeft + Math.max(180, shown.clientWidth * 0.6)
  shown.scrollTo({ left, behavior: 'smooth' })
}

function scrollByWheel(event: WheelEvent) {
  const shown = pane()
  if (!shown || shown.scrollWidth <= shown.clientWidth + 2) return
  if (Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return
  event.preventDefault()
  shown.scrollLeft += event.deltaY
}

function bindScroll() {
  const ribbon = $('pptRibbon')
  ribbon.addEventListener('wheel', scrollByWheel, { passive: false })
  ribbon.addEventListener('scroll', markScroll, true)
  $('rbScrollBtn').addEventListener('click', scrollOn)
  new ResizeObserver(markScroll).observe(ribbon)
}

/** What a tab is called in this edition of the program. */
export function tabName(tab: HTMLElement): string {
  const own = [...tab.children].find((name) => name.checkVisibility())
  return (own ?? tab).textContent
}

/** Lists every tab, for windows too narrow to show them. */
function listTabs() {
  const tabs = [...document.querySelectorAll<HTMLElement>(TABS)]
  const entries = tabs.map((tab) => ({
    label: tabName(tab),
    on: tab.classList.contains('on'),
    run: () => tab.click(),
  }))
  openMenuBelow($('ptMore'), entries)
}

function markOverflow() {
  const row = document.querySelector('.pt-tabs')!
  const { classList } = $('ptMore')
  // The button itself takes room that the tabs may need.
  classList.remove('show')
  classList.toggle('show', row.scrollHeight > row.clientHeight + 2)
}

/** Gives up a tool whose crosshair would follow the user into other work. */
function resetTool() {
  if (S.tool === 'select' || S.tool === 'pan') return
  setTool('select')
  closeTool()
}

function onTab(event: Event) {
  const tab = (event.target as Element).closest<HTMLElement>('.pt-tab[data-tab]')
  if (!tab) return
  resetTool()
  foldRibbon(event.type === 'dblclick')
  showRibbonTab(tab.dataset.tab!)
}

export function startRibbon() {
  $('pptTabs').addEventListener('click', onTab)
  $('pptTabs').addEventListener('dblclick', onTab)
  $('ptMore').addEventListener('click', listTabs)
  on('page', resetTool)
  $('rbFold').addEventListener('click', () => foldRibbon(true))
  bindScroll()
  // Tabs that come and go change the row, too, which may stay as large as it is.
  const sizes = new ResizeObserver(markOverflow)
  for (const part of document.querySelectorAll('.pt-tabs, .pt-tab')) sizes.observe(part)
  const first = document.querySelector<HTMLElement>(TABS)
  showRibbonTab(first?.dataset.tab ?? '')
  showRibbonTab(kept(TAB_KEY, true) ?? '')
}

import { commands } from '../../core/joints/commands'
import { windowSection } from '../../core/joints/data-window'
import { foldSide } from '../../core/windows/sides'
import { closeDataWindow } from '../../shell/data-windows'
import { ribbonTab, showRibbonTab } from '../../shell/ribbon'
import { type Module, WF_MODS } from './modules'

/** What a workflow has hidden. */
const OFF = 'wf-off'

function hide(element: HTMLElement) {
  if (element.hidden) return
  element.hidden = true
  element.classList.add(OFF)
}

function show(element: HTMLElement) {
  element.hidden = false
  element.classList.remove(OFF)
}

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)]

function elementsOf({ acts = [], windows = [], parts }: Module): HTMLElement[] {
  const openers = commands.filter(({ opens }) => opens && windows.includes(opens))
  const names = [...acts, ...openers.map(({ act }) => act)]
  const sections = windows.flatMap((key) => (windowSection(key) as HTMLElement) ?? [])
  const buttons = all('[data-act]').filter(({ dataset }) => names.includes(dataset.act!))
  return [...buttons, ...sections, ...(parts ? all(parts) : [])]
}

/** Whether something in it can still be used. */
const isInUse = (part: HTMLElement) =>
  [...part.querySelectorAll('button, input, select')].some(
    (control) => !control.closest('[hidden]'),
  )

const tabOf = ({ dataset }: HTMLElement) => all(`.pt-tab[data-tab="${dataset.pane}"]`)

function hideEmptyGroups() {
  all('.rb-grp')
    .filter((group) => !isInUse(group))
    .forEach(hide)
  for (const pane of all('.rb-pane')) {
    if (!pane.querySelector('.rb-grp:not([hidden])')) tabOf(pane).forEach(hide)
  }
  const shown = ribbonTab()
  if (!all(`.pt-tab[data-tab="${shown}"]:not([hidden])`).length) {
    showRibbonTab(all('.pt-tab:not([hidden], .unselected)')[0]?.dataset.tab ?? '')
  }
}

/** Leaves on the screen what belongs to these modules or to none. */
export function trimTo(modules: string[]) {
  all(`.${OFF}`).forEach(show)
  const others = WF_MODS.filter(({ id }) => !modules.includes(id))
  for (const module of others) {
    module.windows?.forEach(closeDataWindow)
    elementsOf(module).forEach(hide)
  }
  if (!others.length) return
  hideEmptyGroups()
  // The properties come and go with what is selected: they alone keep no column open.
  if (!all('#rtLayers .side-section:not([hidden]), #rightDock > .show').length)
    foldSide('right', true)
}

/** The wrapper by which a guide brings back what it shows, until the next workflow. */
export const untrim = (below: (element: Element) => void) => (element: Element) => {
  const hidden = all(`.${OFF}`).filter((part) => part.contains(element))
  hidden.forEach(show)
  const pane = element.closest<HTMLElement>('.rb-pane')
  if (pane)
    tabOf(pane)
      .filter((tab) => tab.classList.contains(OFF))
      .forEach(show)
  below(element)
}

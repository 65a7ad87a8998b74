import { openDataWindow } from '../core/joints/data-window'
import { operation } from '../core/joints/operation'
import { foldSide } from '../core/windows/sides'
import { openTool, type ToolWindow } from './tool-windows'

/** Presses the tab of a part of the screen that isn't shown, as the user would. */
const byTab = (tabOf: (part: HTMLElement) => string) => (part: HTMLElement) => {
  if (!part.offsetWidth) document.querySelector<HTMLElement>(tabOf(part))?.click()
}

/** What hides an element, outermost kind first: who opens it gets the element around it. */
const COVERS: [selector: string, open: (cover: HTMLElement) => void][] = [
  ['#leftRail', () => foldSide('left', false)],
  ['#right', () => foldSide('right', false)],
  ['.rb-pane', byTab(({ dataset }) => `.pt-tab[data-tab="${dataset.pane}"]`)],
  ['#lrSlides', byTab(() => '#leftRail [data-lr="slides"]')],
  ['.data-section', ({ dataset }) => openDataWindow(dataset.window!)],
  ['#right .col-pane', byTab(({ dataset }) => `#right .col-tabs [data-rrt="${dataset.rrt}"]`)],
  ['.twb-page:not(.on)', (page) => openTool(page.dataset.tw as ToolWindow, true)],
  ['details', (section) => section.setAttribute('open', '')],
]

/** Opens the column, tab, data window or tool window that hides an element. */
export const reveal = operation((element: Element) => {
  for (const [selector, open] of COVERS) {
    const cover = element.closest<HTMLElement>(selector)
    if (cover) open(cover)
  }
})

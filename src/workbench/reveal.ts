import { type DataWindow, openDataWindow, WINDOW_SECTIONS } from '../core/data-window'
import { foldSide } from '../core/sides'
import { openTool, type ToolWindow } from '../mapview/tool-windows'

/** Presses the tab that shows a part of the screen, as the user would. */
function pressTab(selector: string) {
  document.querySelector<HTMLElement>(`${selector}:not(.on)`)?.click()
}

function openWindow(id: string) {
  const found = Object.entries(WINDOW_SECTIONS).find(([, section]) => section === id)
  if (found) openDataWindow(found[0] as DataWindow)
}

/** What hides an element, outermost kind first: who opens it gets the element around it. */
const COVERS: [selector: string, open: (cover: HTMLElement) => void][] = [
  ['#leftRail', () => foldSide('left', false)],
  ['#right', () => foldSide('right', false)],
  ['.rb-pane', (pane) => pressTab(`.pt-tab[data-tab="${pane.dataset.pane}"]`)],
  ['.data-section', (section) => openWindow(section.id)],
  ['#right .col-pane', (pane) => pressTab(`#right .col-tabs [data-rrt="${pane.dataset.rrt}"]`)],
  ['.twb-page:not(.on)', (page) => openTool(page.dataset.tw as ToolWindow, true)],
  ['details', (section) => section.setAttribute('open', '')],
]

/** Opens the column, tab, data window or tool window that hides an element. */
export function reveal(element: Element) {
  for (const [selector, open] of COVERS) {
    const cover = element.closest<HTMLElement>(selector)
    if (cover) open(cover)
  }
}

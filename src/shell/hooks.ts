/*
 * Gathers functions of the shell into plain objects, so that callers elsewhere can reach them by
 * fixed names. Most entries pass a function on as it is; a few adapt its arguments or its result.
 */
import { runCommand } from '../core/joints/commands'
import { footerCfg } from '../present/page/footer'
import { applyLayout } from '../present/page/layout-picker'
import { showRailTab } from './columns'
import { closeDataWindow, isDataWindowOpen, showDataWindow } from './data-windows'
import { pageZoom } from './page-frame'
import { setPageZoom } from './page-zoom'
import { isRibbonFolded, ribbonTab, showRibbonTab } from './ribbon'
import { findable } from './search/commands'
import { focusSearch } from './search/search'
import { applyTheme, THEMES } from './themes'

/** The shell's part of the names that stand on `window`. */
export const shellHooks = {
  tolPPT: {
    tab: ribbonTab,
    show: showRibbonTab,
    folded: isRibbonFolded,
    // Without a scale, or with 0, it returns the zoom; with one it sets the zoom and returns
    // nothing.
    zoom: (scale?: number) => (scale ? setPageZoom(scale) : pageZoom()),
  },
  __pptShowTab: showRibbonTab,
  __pptShowRail: showRailTab,
  __dataFrame: {
    open: showDataWindow,
    close: closeDataWindow,
    isOpen: isDataWindowOpen,
    rail: showRailTab,
  },
  __tolTheme: { apply: applyTheme, themes: THEMES },
}

export const searchHooks = {
  // Worked out at each call, because what can be run changes with the state.
  __gsIndex: () => findable().map(({ name }) => name),
  __gsFocus: focusSearch,
}

/** What pages are laid out with. */
export const pageHooks = {
  layout: applyLayout,
  // `false` doesn't close the column but shows the slides in it.
  outline: (isShown: boolean) => showRailTab(isShown ? 'outline' : 'slides'),
  rehearse: () => runCommand('rehearse'),
  footer: footerCfg,
}

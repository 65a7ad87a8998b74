/*
 * Collects what neighbouring modules export into two tables: start functions under readable
 * labels, and one flat list of commands. It calls none of the start functions itself, so whoever
 * takes the table decides when they run.
 */
import type { Command } from '../../core/joints/commands'
import { aidCommands } from './aids'
import { brushCommand, startBrush } from './brush'
import { startPageFocus } from './focus'
import { startFooter } from './footer'
import { layoutCommand } from './layout-picker'
import { shortcutsCommand, startShortcuts } from './shortcuts'
import { startTransitions } from './transitions'

/** How a page is laid out, and what all pages have. */
export const pageModules = {
  'page transitions': startTransitions,
  'format brush': startBrush,
  'page focus': startPageFocus,
  footer: startFooter,
  'list of keys': startShortcuts,
}

export const pageCommands: Command[] = [
  ...[layoutCommand, brushCommand, shortcutsCommand],
  ...aidCommands,
]

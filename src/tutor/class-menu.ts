import type { MenuEntry } from '../core/menu'
import { commandEntry } from '../workbench/context-menu'

/** What a class needs at hand: the ribbon is hidden there. */
const AIDS = ['tAi', 'remote', 'tTimer', 'tPicker']

/** The layer by which the menu in class offers the classroom aids. */
export const withAids = (below: () => MenuEntry[]) => (): MenuEntry[] => {
  return [...AIDS.flatMap((act) => commandEntry(act)), 'line', ...below()]
}

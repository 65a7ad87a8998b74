import { S } from '../core/state/state'
import type { MenuEntry } from '../core/windows/menu'
import { commandEntry } from '../workbench/context-menu'

/** What a class needs at hand: the ribbon is hidden there. */
const AIDS = ['tAi', 'remote', 'tTimer', 'tPicker']
const MAP_AIDS = ['tQuiz', 'tProfile', 'tSlope', 'tStats']

/** The wrapper by which the menu in class offers the classroom aids. */
export const withAids = (below: () => MenuEntry[]) => (): MenuEntry[] => {
  const aids = S.work?.data && !S.mapHidden ? [...AIDS, ...MAP_AIDS] : AIDS
  return [...aids.flatMap((act) => commandEntry(act)), 'line', ...below()]
}

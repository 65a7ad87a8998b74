import { isField, type PointerHandler } from '../core/input/input'
import { findCommand, runCommand } from '../core/joints/commands'
import { operation } from '../core/joints/operation'
import { $ } from '../core/markup/element'
import { type MenuEntry, openMenu } from '../core/windows/menu'
import { hitAt } from '../mapview/hand/hit-tests'
import { evPos } from '../mapview/hand/pointer'
import { selectOnMap } from '../mapview/hand/tools'

/** A command as an entry of a menu, in words that fit there: its own, unless others are given. */
export function commandEntry(act: string, label?: string): MenuEntry[] {
  const command = findCommand(act)
  if (!command) return []
  const { icon, hint, note, enabled, on } = command
  const state = { on: on?.(), disabled: enabled?.() === false }
  return [{ label: label ?? command.label, icon, hint, note, ...state, run: () => runCommand(act) }]
}

/** Selects what lies under a right press, and offers what can be done with it. */
function entriesFor(event: MouseEvent): MenuEntry[] {
  const found = hitAt(...evPos(event))
  if (!found) return []
  const [test, hit] = found
  selectOnMap(hit)
  const own = test.menu?.(hit, event) ?? []
  return own.length ? [...own, 'line'] : own
}

/** What the menu of the map offers. Things on the map put their entries on top. */
export const stageEntries = operation((event: MouseEvent): MenuEntry[] => [
  ...entriesFor(event),
  ...commandEntry('tUndoAll', '撤回上一步操作'),
  ...commandEntry('tRedoAll', '恢复上一步'),
  ...commandEntry('fitCur', '适应画幅'),
  'line',
  ...commandEntry('refresh', '刷新显示'),
])

export const stageMenu: PointerHandler = {
  menu(event) {
    const { target } = event
    if (!$('desk').contains(target as Node) || isField(target)) return false
    openMenu(stageEntries(event), { x: event.clientX, y: event.clientY })
    return true
  },
}

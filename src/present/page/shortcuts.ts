/*
 * Lists the keys of `KEYTOOL`, one table row each, in a dialog that opens by a command or by the
 * "?" key. The key runs the command by its name, so both ways end in `showKeys`. `startShortcuts`
 * has to run before either, since it makes the dialog they open.
 */
import keysSvg from 'lucide-static/icons/keyboard.svg?raw'
import type { KeyHandler } from '../../core/input/input'
import { type Command, runCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { KEYTOOL } from '../../mapview/keys'

let panel: MarkedDialog

/** Lists the keys of the workbench. */
export const showKeys = () => panel.open()

export const shortcutsCommand: Command = {
  act: 'showKeys',
  label: '快捷键',
  title: '查看快捷键（?）',
  icon: keysSvg,
  hint: '?',
  run: showKeys,
}

export const shortcutsKey: KeyHandler = {
  key(event) {
    if (event.key !== '?') return false
    runCommand('showKeys')
    return true
  },
}

const row = (key: string, what: string) =>
  h('tr', {}, h('th', { scope: 'row' }, key), h('td', {}, what))

export function startShortcuts() {
  const tools = Object.entries(KEYTOOL).map(([key, [, name]]) => row(key.toUpperCase(), name))
  $('keysOfTools').append(h('tbody', {}, ...tools))
  panel = markedDialog('keysPanel', { confirm: () => panel.close(), besideCancels: true })
  // Clicks on the heading or the table leave the panel open; elsewhere in its box they close it.
  panel.box.addEventListener('click', ({ target }) => {
    if (!(target as Element).closest('h2, table')) panel.close()
  })
}

import './shortcuts.css'
import keysSvg from 'lucide-static/icons/keyboard.svg?raw'
import { type Command, runCommand } from '../../core/commands'
import { openDialog } from '../../core/dialogs'
import { $ } from '../../core/element'
import type { KeyLayer } from '../../core/input'

let panel: HTMLElement
let close = () => {}

/** Lists the keys of the workbench. */
export function showKeys() {
  close()
  const shut = () => close()
  close = openDialog(panel, { confirm: shut, cancel: shut, besideCancels: true })
}

export const shortcutsCommand: Command = {
  act: 'showKeys',
  label: '快捷键',
  title: '查看快捷键（?）',
  icon: keysSvg,
  hint: '?',
  run: showKeys,
}

export const shortcutsKey: KeyLayer = {
  key(event) {
    if (event.key !== '?') return false
    runCommand('showKeys')
    return true
  },
}

export function startShortcuts() {
  panel = $('keysPanel')
  // It lies in the page only while it is open.
  panel.remove()
  panel.addEventListener('click', ({ target }) => {
    if (!(target as Element).closest('h2, table')) close()
  })
}

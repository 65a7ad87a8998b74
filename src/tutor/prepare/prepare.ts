/*
 * Runs the window for preparing class: clicks inside it switch panes, start a workbench command or
 * lead to the home page. startPrepareWindow has to run first, because it creates the dialog that
 * the other functions share.
 */
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { showHome, startPreparing } from '../../workbench/home'

let dialog: MarkedDialog

/** Opens the window for what a teacher sets up before class, or closes it. */
export function openPrep(isOpen = !dialog.isOpen()) {
  if (isOpen) dialog.open()
  else dialog.close()
}

function showPane(name?: string) {
  // Tab buttons carry data-ptab too, so one pass marks the chosen tab along with its pane.
  for (const part of dialog.box.querySelectorAll<HTMLElement>('[data-ptab]')) {
    part.classList.toggle('on', part.dataset.ptab === name)
  }
}

/** What leads from here into the workbench. */
function leave(act?: string) {
  dialog.close()
  startPreparing()
  if (act) runCommand(act)
}

export function startPrepareWindow() {
  dialog = markedDialog('prepWin', { name: 'prepare', staysInPage: true })
  dialog.box.addEventListener('click', ({ target }) => {
    // The click may land on an element inside a button.
    const button = (target as Element).closest('button')
    if (!button) return
    if (button.matches('.pw-tab')) showPane(button.dataset.ptab)
    else if (button.dataset.pq) leave(button.dataset.pq)
  })
  $('prepGo').addEventListener('click', () => leave())
  $('prepHome').addEventListener('click', () => {
    dialog.close()
    showHome(true)
  })
}

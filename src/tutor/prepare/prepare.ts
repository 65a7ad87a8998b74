import './prepare.css'
import { runCommand } from '../../core/commands'
import { openDialog } from '../../core/dialogs'
import { $ } from '../../core/element'
import { floatingWindow } from '../../core/windows'
import { showHome, startPreparing } from '../../workbench/home'

let box: HTMLElement
let home: HTMLElement
let end: (() => void) | undefined

function close() {
  if (!end) return
  end()
  end = undefined
  home.append(box)
}

/** Opens the window for what a teacher sets up before class, or closes it. */
export function openPrep(isOpen = !end) {
  if (!isOpen) return close()
  if (!end) end = openDialog(box, { cancel: close })
}

function showPane(name?: string) {
  for (const part of box.querySelectorAll<HTMLElement>('[data-ptab]')) {
    part.classList.toggle('on', part.dataset.ptab === name)
  }
}

/** What leads from here into the workbench. */
function leave(act?: string) {
  close()
  startPreparing()
  if (act) runCommand(act)
}

export function startPrepareWindow() {
  box = $('prepWin')
  home = box.parentElement!
  floatingWindow(box, { name: 'prepare', closed: close })
  box.addEventListener('click', ({ target }) => {
    const button = target as HTMLElement
    if (button.matches('.pw-tab')) showPane(button.dataset.ptab)
    else if (button.dataset.pq) leave(button.dataset.pq)
  })
  $('prepGo').addEventListener('click', () => leave())
  $('prepHome').addEventListener('click', () => {
    close()
    showHome(true)
  })
}

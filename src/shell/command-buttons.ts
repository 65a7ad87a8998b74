import { on } from '../core/joints/announce'
import { type Command, findCommand, runCommand } from '../core/joints/commands'
import { h, setAttr } from '../core/markup/element'
import { icon } from '../core/markup/markup'

/** What changes whether commands can be run or are on. */
const FACTS = [
  'view',
  'tool',
  'history',
  'corners',
  'layers',
  'terrain',
  'basemap',
  'page',
  'mode',
  'steps',
  'class tool',
  'selection',
  'windows',
] as const

/** They stand anywhere in the markup: `<button data-act="fitCur"></button>`. */
const commandButtons = () => document.querySelectorAll<HTMLButtonElement>('[data-act]')

/** Writes a command's icon, label and tooltip into its empty button. */
function drawCommand(button: HTMLButtonElement, command: Command) {
  const { label, title, icon: drawing } = command
  button.type = 'button'
  button.toggleAttribute('data-repeats', !!command.repeats)
  button.toggleAttribute('data-writes-on', !!command.writesOn)
  if (!button.title) button.title = title ?? label
  if (button.childNodes.length) return
  button.append(icon(drawing))
  if (button.classList.contains('icon-btn')) button.setAttribute('aria-label', label)
  else button.append(h('span', {}, label))
}

/** What isn't hidden itself, nor lies in a drop-down that is closed. */
const USABLE = ':is(button, input, select):not([hidden], [hidden] *)'

/** `data-needs` names a command without which a part of the screen has no use. */
function hideUnneeded() {
  for (const part of document.querySelectorAll<HTMLElement>('[data-needs]')) {
    part.hidden = !findCommand(part.dataset.needs)
  }
  for (const group of document.querySelectorAll<HTMLElement>('.rb-grp:not([hidden])')) {
    group.hidden = !group.querySelector(USABLE)
  }
  for (const pane of document.querySelectorAll<HTMLElement>('.rb-pane')) {
    const tab = document.querySelector<HTMLElement>(`.pt-tab[data-tab="${pane.dataset.pane}"]`)
    if (tab) tab.hidden = !pane.querySelector('.rb-grp:not([hidden])')
  }
}

/** Buttons of commands that the program doesn't have are left out, and with them empty groups. */
function drawCommands() {
  for (const button of commandButtons()) {
    const command = findCommand(button.dataset.act)
    button.hidden = !command
    if (command) drawCommand(button, command)
  }
  hideUnneeded()
}

/** Brings what can be run, and what is switched on, in step with the workbench. */
function markCommands() {
  for (const button of commandButtons()) {
    const command = findCommand(button.dataset.act)
    if (!command) continue
    button.disabled = command.enabled?.() === false
    const { title = command.label, whyNot } = command
    if (whyNot) setAttr(button, 'title', button.disabled ? whyNot : title)
    if (!command.on) continue
    const isOn = command.on()
    button.classList.toggle('on', isOn)
    setAttr(button, 'aria-pressed', String(isOn))
  }
}

function runPressed(event: Event) {
  const button = (event.target as Element).closest<HTMLElement>('[data-act]')
  if (!button) return
  runCommand(button.dataset.act!)
  markCommands()
}

export function startCommandButtons() {
  drawCommands()
  document.addEventListener('click', runPressed)
  for (const fact of FACTS) on(fact, markCommands)
  document.addEventListener('fullscreenchange', markCommands)
  markCommands()
}

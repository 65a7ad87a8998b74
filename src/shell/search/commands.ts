import { commands, findCommand } from '../../core/joints/commands'
import { tabName } from '../ribbon'

/** Something that the search finds, and what is pressed for it. */
export interface Found {
  name: string
  /** Where the user finds it without searching: "视图 · 显示". */
  from: string
  /** A command by its name, or a tab of the ribbon. */
  act?: string
  tab?: HTMLElement
}

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)]

const tabs = () => all('.pt-tab:not([hidden])')

function placeOf(button: HTMLElement): string {
  const name = button.closest<HTMLElement>('.rb-pane')!.dataset.pane
  const tab = tabs().find(({ dataset }) => dataset.tab === name)
  const group = button.closest('.rb-grp')?.querySelector<HTMLElement>(':scope > i')
  return [tab && tabName(tab), group?.textContent].filter(Boolean).join(' · ')
}

/**
 * All that can be run now: the ribbon from its first tab on, the menus there, its tabs, then what stands
 * elsewhere.
 */
export function findable(): Found[] {
  const found: Found[] = []
  const has = (act: string) => found.some((other) => other.act === act)
  const add = (act: string, from: () => string) => {
    const command = findCommand(act)
    if (!command || has(act) || command.enabled?.() === false) return
    found.push({ name: command.label, from: from(), act })
  }
  for (const button of all('.rb-pane [data-act]')) add(button.dataset.act!, () => placeOf(button))
  for (const { act, name, from } of [...found]) {
    const [tab] = from.split(' · ')
    for (const other of findCommand(act)?.menu?.flat() ?? []) add(other, () => `${tab} · ${name}`)
  }
  const names = new Set(found.map(({ name }) => name))
  const shown = tabs().filter((tab) => !tab.matches('.unselected'))
  found.push(...shown.map((tab) => ({ name: tabName(tab), from: '栏目', tab })))
  const ofClass = all('#teachBar [data-act]').map(({ dataset }) => dataset.act)
  const others = commands.filter(({ act, label }) => !names.has(label) && !ofClass.includes(act))
  for (const { act } of others) add(act, () => '其他')
  return found
}

const MOST = 8

/** The first ones whose name has this text, in capitals or not. */
export function findByName(text: string): Found[] {
  const wanted = text.toLowerCase()
  return findable()
    .filter(({ name }) => name.toLowerCase().includes(wanted))
    .slice(0, MOST)
}

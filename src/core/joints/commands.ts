import { operation } from './operation'

/*
 * A button only names a command, `<button data-act="fitCur"></button>`: icon, label, tooltip and state come
 * from the table. In the same way `data-selected="text shape"` shows a part of the screen while such a
 * thing is selected, `data-drops` opens what hangs below a button, and `data-field="radius"` shows and
 * edits a field of all selected objects (`editing/fields/field-table.ts`): a panel is markup.
 */

/** What must be seen for something to be of use: the map of the page, or terrain on it. */
export type Need = 'map' | 'terrain'

/** Does what needs that. Higher folders show it first, or say why not. */
export const whereSeen = operation((_need: Need | undefined, act: () => void) => act())

/**
 * Something the user can have done by name. Ribbon, menus and search are drawn from the table
 * below; `start.ts` adds the commands of each folder, and what isn't in the table isn't shown.
 */
export interface Command {
  /** The name by which markup refers to it: `<button data-act="fitCur"></button>`. */
  act: string
  label: string
  /** Tooltip; the label when absent. */
  title?: string
  /** Raw text of an icon of the icon package. */
  icon: string
  /** Shortcut or a few words, beside the label in menus. */
  hint?: string
  /** What it is for, in a line below the label in menus. */
  note?: string
  /** The commands, in groups, of the menu that it opens. */
  menu?: string[][]
  /** The data window that it opens, whose tab bears the same icon. */
  opens?: string
  run(): void
  /** Pressed twice quickly it runs twice, as undo does; others take that for one press. */
  repeats?: true
  /** What is being written on the page stays open: it gets another look, or an edit is taken back. */
  writesOn?: true
  /** It needs no page, and leaves the atlas open; all others bring the page back from there first. */
  keepsAtlas?: true
  /** What it works on, unless it switches off what is on. */
  needs?: Need
  /** Whether this edition of the program has it; always when absent. */
  exists?(): boolean
  /** Whether it can be run now; always when absent. */
  enabled?(): boolean
  /** Tooltip while it can't. */
  whyNot?: string
  /** Whether what it switches is on now; only for switches. */
  on?(): boolean
}

/** Every command of the program. */
export const commands: Command[] = []

export function findCommand(act: string | undefined): Command | undefined {
  return commands.find((command) => command.act === act && command.exists?.() !== false)
}

/** Runs a command unless it can't be run now. */
export const runCommand = operation((act: string) => {
  const command = findCommand(act)
  if (!command || command.enabled?.() === false) return
  whereSeen(command.on?.() ? undefined : command.needs, command.run)
})

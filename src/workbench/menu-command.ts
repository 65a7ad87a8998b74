/*
 * Makes a command that finds its own ribbon button, brings it into view and opens a menu of other
 * commands below it.
 */
import type { Command } from '../core/joints/commands'
import { type MenuEntry, openMenuBelow } from '../core/windows/menu'
import { reveal } from '../mapview/reveal'
import { commandEntry } from './context-menu'

/** A command whose button in the ribbon opens a menu of other commands. */
export const menuCommand = (about: Omit<Command, 'run'> & { menu: string[][] }): Command => ({
  ...about,
  run() {
    const button = document.querySelector(`.rb-pane [data-act="${about.act}"]`)
    if (!button) return
    reveal(button)
    const groups = about.menu.map((acts) => acts.flatMap((act) => commandEntry(act)))
    // Each group but the first gets a line before it: [a, b] and [c] become a, b, line, c.
    const lined = groups.map((entries, n): MenuEntry[] => (n ? ['line', ...entries] : entries))
    openMenuBelow(button, lined.flat())
  },
})

import type { Command } from '../core/commands'

/** Pages and models inside a page. */
export const embedModules: Record<string, () => void> = {}

export const embedCommands: Command[] = []

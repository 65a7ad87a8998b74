import type { Command } from '../core/commands'

/** What a teacher does in front of the class. */
export const presentModules: Record<string, () => void> = {}

export const presentCommands: Command[] = []

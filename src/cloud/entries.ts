import type { Command } from '../core/commands'

/** Accounts, classes and shared lessons. */
export const cloudModules: Record<string, () => void> = {}

export const cloudCommands: Command[] = []

import type { Command } from '../core/commands'

/** The tutor, lesson workflows and classroom aids. */
export const tutorModules: Record<string, () => void> = {}

export const tutorCommands: Command[] = []

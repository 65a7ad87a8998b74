import type { Command } from '../core/commands'

/** Finished maps: what stands on and around them, and the atlas. */
export const cartographyModules: Record<string, () => void> = {}

export const cartographyCommands: Command[] = []

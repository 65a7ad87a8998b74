import type { Command } from '../core/commands'

/** Rivers, roads, borders and land use on the map. */
export const geodataModules: Record<string, () => void> = {}

export const geodataCommands: Command[] = []

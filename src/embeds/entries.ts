import type { Command } from '../core/commands'
import { startModelKeys } from './models/keys'
import { startModelBoxes } from './models/model-box'
import { startModelPages } from './models/model-pages'
import { startPagePicker } from './models/page-picker'
import { startWorld, worldCommand } from './models/world'

/** Pages and models inside a page. */
export const embedModules: Record<string, () => void> = {
  models: startModelBoxes,
  'model pages': startModelPages,
  'keys of models': startModelKeys,
  'page picker': startPagePicker,
  'world of models': startWorld,
}

export const embedCommands: Command[] = [worldCommand]

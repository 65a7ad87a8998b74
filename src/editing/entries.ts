import { decoCommands } from './commands'
import { startDecoDrag } from './drag'
import { startFields } from './fields'
import { handoutCommands } from './handout/commands'
import { startDecoPointer } from './pointer'
import { startDecoRibbon } from './text-look'

/** How the objects of a page are edited. */
export const editingModules = {
  'object drags': startDecoDrag,
  'object pointer': startDecoPointer,
  'fields of objects': startFields,
  'look of texts': startDecoRibbon,
}

export const editingCommands = [...decoCommands, ...handoutCommands]

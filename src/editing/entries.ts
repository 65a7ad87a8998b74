import { decoCommands } from './commands'
import { startDecoDrag } from './drag'
import { startFields } from './fields'
import { handoutCommands } from './handout/commands'
import { startObjectList } from './object-list'
import { startDecoPointer } from './pointer'
import { startDecoRibbon } from './text-look'

/** How the objects of a page are edited. */
export const editingModules = {
  'object drags': startDecoDrag,
  'object pointer': startDecoPointer,
  'list of objects': startObjectList,
  'fields of objects': startFields,
  'look of texts': startDecoRibbon,
}

export const editingCommands = [...decoCommands, ...handoutCommands]

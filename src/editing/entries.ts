/*
 * Gathers how the editing of page objects is started and which commands it offers. The start
 * functions are listed uncalled, each under a readable name, and work begins when the one who
 * takes the table runs them.
 */
import { startBars } from './bars'
import { editCommands } from './commands'
import { startObjectDrag } from './drag'
import { startFields } from './fields/fields'
import { handoutCommands } from './handout/commands'
import { startInserting } from './insert'
import { startObjectList } from './object-list'
import { startObjectPointer } from './pointer'
import { startGallery } from './shape/gallery'
import { startFind } from './text/find'

/** How the objects of a page are edited. */
export const editingModules = {
  'object drags': startObjectDrag,
  'object pointer': startObjectPointer,
  'shape gallery': startGallery,
  'find and replace': startFind,
  'list of objects': startObjectList,
  'fields of objects': startFields,
  'new objects': startInserting,
  'bars of the selection': startBars,
}

/**
 * The commands for handouts come after those for objects.
 */
export const editingCommands = [...editCommands, ...handoutCommands]

import { startLibrary } from './dialogs/library'
import { openProjectFromShell } from './dialogs/open'
import { startLeftHere } from './files/left-here'
import { startLastWorkspace } from './last-workspace'
import { startAutosave } from './stores/autosave'
import { startAsSaved } from './workspace/as-saved'
import { startChanges } from './workspace/changes'
import { startWorkOwner } from './workspace/work-owner'

/** Projects, their library, and the autosave. */
export const projectModules = {
  changes: startChanges,
  'saved content': startAsSaved,
  'owner of the work': startWorkOwner,
  'project library': startLibrary,
  'last workspace': startLastWorkspace,
  'what files lack': startLeftHere,
  autosave: startAutosave,
  'handed projects': openProjectFromShell,
}

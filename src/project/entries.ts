import { startAutosave } from './autosave'
import { startChanges } from './changes'
import { startLastWorkspace } from './last-workspace'
import { startLibrary } from './library'
import { openProjectFromShell } from './open'
import { startWorkOwner } from './work-owner'

/** Projects, their library, and the autosave. */
export const projectModules = {
  changes: startChanges,
  'owner of the work': startWorkOwner,
  'project library': startLibrary,
  'last workspace': startLastWorkspace,
  autosave: startAutosave,
  'handed projects': openProjectFromShell,
}

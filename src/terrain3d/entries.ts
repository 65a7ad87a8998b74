import { annotations3d } from './annotations-3d'
import { legend } from './legend'
import { startPointer3d } from './pointer-3d'
import { toolMarks3d } from './profile-and-sight-3d'
import { startSettings3d } from './settings-panel'

export const terrain3dModules = {
  '3D settings': startSettings3d,
  '3D pointer': startPointer3d,
}

/** What lies over the terrain and its numbers, lowest first. */
export const terrainMarks = [annotations3d, legend, ...toolMarks3d]

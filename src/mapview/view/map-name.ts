import { S } from '../../core/state/state'
import { terrainReader } from '../../terrain/read/terrain-formats'
import { viewLayer } from './view'

/** What the terrain is called on maps: without the ending of its file, which cut pieces have inside. */
export const terrainName = (name: string) =>
  name.replace(/\.(\w+)(?=（|$)/, (whole, ending) => {
    return terrainReader(ending.toLowerCase()) ? '' : whole
  })

/** The title of the map or of the 3D view, unless the user gives it one. */
export function autoMapTitle(): string {
  const name = terrainName(viewLayer()?.dem?.name ?? 'DEM')
  return `${name} ${S.view3d ? '三维地形图' : '等高线地形图'}`
}

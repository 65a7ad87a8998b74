import type { DEM } from '../core/dem'
import { snapshotLayerUI } from '../core/layer-ui'
import { curLayer } from '../core/layers'
import { S } from '../core/state'
import { localVersion } from '../core/version'
import { liveEnv } from '../lesson/environments'
import { pagePicture } from '../lesson/page-picture'
import { lessonCaptureState } from '../lesson/page-state'
import { slideOf } from '../lesson/state'
import { controlValues } from './controls'
import { projName } from './current'
import { GridPool, writeGrids } from './grid-pool'
import { snapLesson, snapPageEnv } from './lesson-record'
import { plainCopy } from './plain-copy'
import type { Snapshot } from './records'

/** The workspace at one moment. The samples of its grids never change and may be written later. */
export interface Taken {
  snapshot: Snapshot
  /** The grids by the names that the layers know them by. */
  grids: Map<string, DEM>
}

/** Takes the whole workspace as it is now. Cheap: it copies neither grids nor pictures. */
export function takeWorkspace(name?: string): Taken {
  lessonCaptureState()
  snapshotLayerUI(curLayer())
  const pool = new GridPool()
  const shown = snapPageEnv(slideOf()?.env ?? liveEnv(), pool)
  const { curPage, layout, views, mapFx, cam3d, pages, pageCur } = S
  const snapshot: Snapshot = {
    v: 1,
    appVer: localVersion(),
    name: name || projName || '未命名项目',
    ts: Date.now(),
    cur: shown?.cur ?? 0,
    ...plainCopy({ curPage, layout, views, mapFx: mapFx ?? null, cam3d }),
    ui: controlValues(),
    ...plainCopy({ pages, pageCur }),
    layers: shown?.layers ?? [],
    lesson: snapLesson(pool),
    demPool: {},
  }
  return { snapshot, grids: pool.grids }
}

/** The whole workspace as files, the library and the cloud hold it. */
export async function projSnapshot(name?: string): Promise<Snapshot> {
  const { snapshot, grids } = takeWorkspace(name)
  return { ...snapshot, demPool: await writeGrids(grids) }
}

/** Picture of the project for the library, as a data address: the page or map that is shown. */
export async function projThumb(): Promise<string | null> {
  const { thumb } = slideOf() ?? {}
  if (thumb) return thumb
  try {
    return (await pagePicture(320)).toDataURL('image/jpeg', 0.72)
  } catch (error) {
    console.error('The project has no picture', error)
    return null
  }
}

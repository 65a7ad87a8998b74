import { snapshotLayerUI } from '../core/layer-ui'
import { curLayer } from '../core/layers'
import { S } from '../core/state'
import { yieldFrame } from '../core/timing'
import { localVersion } from '../core/version'
import { liveEnv } from '../lesson/environments'
import { pagePicture } from '../lesson/page-picture'
import { lessonCaptureState } from '../lesson/page-state'
import { asPrepared } from '../lesson/prepared'
import { slideOf } from '../lesson/state'
import { withDraft } from '../mapview/text-input'
import { controlValues } from './controls'
import { projName } from './current'
import { viewToFile } from './file-cells'
import { GridPool } from './grid-pool'
import { snapLesson, snapPageEnv } from './lesson-record'
import { ownSymbols } from './own-symbols'
import { forgetOtherTexts, inPlace, Parts, putTogether } from './parts'
import { plainCopy } from './plain-copy'
import type { Snapshot } from './records'
import { f32B64 } from './samples-text'
import { timeOfState } from './state-time'

/** A project with its heavy parts beside it. They never change and may be written later. */
export interface Taken {
  snapshot: Snapshot
  parts: Parts
}

function take(name?: string): Taken {
  const pool = new GridPool()
  const env = slideOf()?.env ?? liveEnv()
  const shown = snapPageEnv(env, pool)
  const { curPage, layout, mapFx, cam3d, pages, pageCur } = S
  const views = S.views.map((view) => (view === S.view ? viewToFile(env, view) : view))
  const snapshot: Snapshot = {
    v: 1,
    appVer: localVersion(),
    name: name || projName || '未命名项目',
    ts: timeOfState(),
    cur: shown?.cur ?? 0,
    ...plainCopy({ curPage, layout, views, mapFx: mapFx ?? null, cam3d }),
    ui: controlValues(),
    ...plainCopy({ pages, pageCur }),
    layers: shown?.layers ?? [],
    lesson: snapLesson(pool),
    demPool: pool.records(),
  }
  snapshot.symbols = ownSymbols(snapshot)
  forgetOtherTexts(pool.parts)
  return { snapshot, parts: pool.parts }
}

/**
 * Takes the whole workspace as it is now, with what is being typed; in class it is looked at as it was
 * prepared. Cheap: it copies neither grids nor pictures.
 */
export const takeWorkspace = (name?: string): Taken =>
  withDraft(() => {
    lessonCaptureState()
    snapshotLayerUI(curLayer())
    return asPrepared(() => take(name))
  })

/** The same for a project that was read. Its picture stays with it: the library shows it. */
export function takeApart({ thumb, ...project }: Snapshot): Taken {
  const parts = new Parts()
  return { snapshot: { ...plainCopy(project, parts), thumb }, parts }
}

/** The whole workspace as one record, as the cloud and courseware hold it. */
export async function projSnapshot(name?: string): Promise<Snapshot> {
  const { snapshot, parts } = takeWorkspace(name)
  const values = new Map<string, unknown>()
  for (const [part, value] of parts) {
    const isGrid = value instanceof Float32Array
    if (isGrid) await yieldFrame()
    values.set(part, isGrid ? f32B64(value) : inPlace(value))
  }
  return putTogether(snapshot, (part) => values.get(part))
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

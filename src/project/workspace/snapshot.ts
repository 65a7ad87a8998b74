import { mapFx, savedAuthor, typedAuthor } from '../../cartography/around/settings'
import { yieldFrame } from '../../core/basics/timing'
import { localVersion } from '../../core/outside/version'
import { S } from '../../core/state/state'
import { pictureOfNow } from '../../lesson/list/card-pictures'
import { lessonCaptureState } from '../../lesson/page/page-state'
import { asPrepared } from '../../lesson/page/prepared'
import { pagePicture } from '../../lesson/pictures/page-picture'
import { copyOf } from '../../lesson/records/copies'
import { liveEnv } from '../../lesson/records/environments'
import { slideOf } from '../../lesson/records/state'
import { withDraft } from '../../mapview/tools/text-input'
import { viewToFile } from '../records/file-cells'
import { GridPool } from '../records/grid-pool'
import { snapLesson, snapPageEnv } from '../records/lesson-record'
import { ownSymbols } from '../records/own-symbols'
import { panelTexts } from '../records/panel-texts'
import { forgetOtherTexts, inPlace, Parts, putTogether } from '../records/parts'
import { plainCopy } from '../records/plain-copy'
import type { Snapshot } from '../records/records'
import { f32B64 } from '../records/samples-text'
import { timeOfState } from '../records/state-time'
import { madeFrom } from './copies'
import { projName } from './current'

/*
 * The workspace is taken at one moment: a small record, and beside it its heavy parts, grids and photos,
 * which library and autosave keep once (`stores/part-store.ts`). Files hold both as one JSON text. A new
 * field of a page is saved by itself; `read-project.ts` says what it may hold.
 */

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
    madeFrom: madeFrom(),
    cur: shown?.cur ?? 0,
    ...plainCopy({ curPage, layout, views, mapFx: mapFx ?? null, cam3d }),
    ui: { ...panelTexts(env), mapAuthor: savedAuthor() },
    ...plainCopy({ pages, pageCur }),
    layers: shown?.layers ?? [],
    lesson: snapLesson(pool),
    demPool: pool.records(),
  }
  snapshot.symbols = ownSymbols(snapshot)
  forgetOtherTexts(pool.parts)
  return { snapshot, parts: pool.parts }
}

/** Runs `act` with what is being typed; in class the lesson is looked at as it was prepared. */
const asSaved = <R>(act: () => R): R =>
  withDraft(() => {
    lessonCaptureState()
    return asPrepared(act)
  })

/** Takes the whole workspace as it is now. Cheap: it copies neither grids nor pictures. */
export const takeWorkspace = (name?: string): Taken => asSaved(() => take(name))

function takeContent(): object {
  const pool = new GridPool()
  const { slides = [], footer } = snapLesson(pool) ?? {}
  const pages = slides.map(({ thumb, thumbV, __thumbAt, env, decoEnv = [], ...page }) => {
    return { ...page, maps: [env, ...decoEnv.map((inner) => inner.env)] }
  })
  return { pages, footer, grids: pool.records(), sheet: plainCopy(mapFx()), author: typedAuthor() }
}

/** What a project has of the lesson, whatever page is shown: `before` itself when that is still the same. */
export function contentSince(before?: object): object {
  const content = asSaved(takeContent)
  return before ? (copyOf(content, before) as object) : content
}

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
  const thumb = pictureOfNow()
  if (thumb) return thumb
  try {
    return (await pagePicture(320)).toDataURL('image/jpeg', 0.72)
  } catch (error) {
    console.error('The project has no picture', error)
    return null
  }
}

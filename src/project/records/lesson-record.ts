import type { ControlValues } from '../../core/markup/controls'
import type { DEM } from '../../core/state/dem'
import type { LayerSettings } from '../../core/state/settings'
import type { Layer } from '../../core/state/state'
import { newId, type PageObject } from '../../lesson/records/objects'
import { pageParams, setAsPage } from '../../lesson/records/page-settings'
import {
  type Env,
  LESSON,
  type Page,
  type PageState,
  type SubPage,
} from '../../lesson/records/state'
import { toFileCells } from './file-cells'
import type { GridPool } from './grid-pool'
import { layerFromSnap, placeRecord, snapLayer } from './layer-record'
import { plainCopy } from './plain-copy'
import type { EnvRecord, LayerRecord, LessonRecord, PageRecord } from './records'

/** The layers of a page as projects keep them; nothing for a page without any. */
export function snapPageEnv(env: Env | undefined, pool: GridPool): EnvRecord | null {
  if (!env?.layers.length) return null
  const layers = env.layers.map((layer) => snapLayer(layer, pool))
  toFileCells(env, layers)
  return { cur: env.cur, layers, ground: env.ground && placeRecord(env.ground) }
}

const isInner = (object: PageObject): object is SubPage => object.type === 'page'

/** The pages that lie inside a page, at any depth. */
export function innerPages(deco: PageObject[]): SubPage[] {
  return deco.filter(isInner).flatMap((page) => [page, ...innerPages(page.deco ?? [])])
}

const paramsOf = (env: Env | undefined) => env && { params: pageParams(env) }

/** A copy of an object. The layers of a page inside the page stand beside the objects. */
function snapObject(object: PageObject, pool: GridPool): PageObject {
  if (!isInner(object)) return plainCopy(object, pool.parts)
  const { env, deco, ...rest } = object
  const inside = (deco ?? []).map((inner) => snapObject(inner, pool))
  return { ...plainCopy(rest, pool.parts), ...paramsOf(env), deco: inside }
}

function snapPage({ env, deco, ...page }: Page, pool: GridPool): PageRecord {
  const inner = innerPages(deco).filter((object) => object.env)
  const decoEnv = inner.map((object) => ({ id: object.id, env: snapPageEnv(object.env, pool) }))
  const own = snapPageEnv(env, pool)
  return {
    ...plainCopy(page, pool.parts),
    ...paramsOf(env),
    deco: deco.map((object) => snapObject(object, pool)),
    ...(decoEnv.length && { decoEnv }),
    ...(own && { env: own }),
  }
}

/** The deck as projects keep it; nothing without pages. */
export function snapLesson(pool: GridPool): LessonRecord | null {
  const { slides, cur, footerCfg, showRuler, showGuides, showGrid } = LESSON
  if (!slides.length) return null
  return {
    cur,
    slides: slides.map((page) => snapPage(page, pool)),
    footer: plainCopy(footerCfg) ?? null,
    viewFlags: { ruler: !!showRuler, guides: !!showGuides, grid: !!showGrid },
  }
}

/** A feature layer knows the terrain that it lies on by its name in the project. */
function renamePins(layers: Layer[], saved: LayerRecord[]) {
  for (const layer of layers) {
    const terrain = saved.findIndex(({ id }) => id !== undefined && id === layer.pinToId)
    layer.pinToId = layers[terrain]?.id
  }
}

/** What the layers of a project are made from, beside their records. */
export interface Sources {
  grids: Map<string, DEM>
  /** The settings of layers that don't say theirs. */
  preset: LayerSettings
}

/** The layers of a page from a project, set as the record of the page says. Nothing when it had none. */
export function buildEnv(
  saved: EnvRecord | null | undefined,
  { grids, preset }: Sources,
  params?: ControlValues,
): Env | undefined {
  if (!saved?.layers?.length) return undefined
  const layers = saved.layers.map((layer) => layerFromSnap(layer, grids, preset))
  renamePins(layers, saved.layers)
  const cur = saved.cur ?? 0
  if (layers[cur]) setAsPage(layers[cur], params)
  return { layers, cur, ground: plainCopy(saved.ground) }
}

/** Gives a page its layers. One without any keeps its settings until it gets some. */
function putLayers(page: PageState, saved: EnvRecord | null | undefined, sources: Sources) {
  page.env = buildEnv(saved, sources, page.params)
  if (page.env) delete page.params
}

/** A page of the deck from a project, with the maps of the pages inside it. */
export function pageFromSnap(saved: PageRecord, sources: Sources): Page {
  const { env, decoEnv = [], deco = [], ...rest } = saved
  const page: Page = { ...plainCopy(rest), id: rest.id ?? newId('s'), deco: plainCopy(deco) }
  for (const inner of innerPages(page.deco)) {
    putLayers(inner, decoEnv.find(({ id }) => id === inner.id)?.env, sources)
  }
  putLayers(page, env, sources)
  return page
}

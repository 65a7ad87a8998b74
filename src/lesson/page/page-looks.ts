import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import { terrainId } from '../../core/state/layers'
import type { Layer } from '../../core/state/state'
import { allObjects, type Env, LESSON, type Page, type PageState } from '../records/state'

const PAGE_FIELDS = ['view', 'view3d', 'finished', 'cam3d'] as const
const LAYER_FIELDS = fieldsWith('returns')

/** A page, or an object that can be looked into, such as a page inside it. */
type Viewed = Partial<Pick<PageState, (typeof PAGE_FIELDS)[number] | 'env'>>

/** How a page is looked at. Its values are replaced whole, so they are kept themselves. */
interface PageLook {
  fields: Omit<Viewed, 'env'>
  /** The cells that the view is in. */
  ground?: Env['ground']
  /** The layer that is current. */
  current?: Layer
}

/** How a layer is looked at, and which terrain it has. */
export interface LayerLook {
  fields: Pick<Layer, (typeof LAYER_FIELDS)[number]>
  terrain?: number
}

/** How a lesson is looked at: each page and what is on it by the ids of objects, and their layers. */
export interface Looks {
  pages: Map<Page, Map<string, PageLook>>
  layers: Map<Layer, LayerLook>
}

/** The id under which a page itself stands among its objects. */
export const ITSELF = ''

export function lookOf(one: Viewed): PageLook {
  const { env } = one
  return {
    fields: pickFields(one, PAGE_FIELDS),
    ground: env?.ground,
    current: env?.layers[env.cur],
  }
}

export const layerLookOf = (layer: Layer): LayerLook => ({
  fields: pickFields(layer, LAYER_FIELDS),
  terrain: terrainId(layer),
})

const viewedOn = (page: Page): [id: string, one: Viewed][] => [
  [ITSELF, page],
  ...allObjects(page.deco).map((object): [string, Viewed] => [object.id, object as Viewed]),
]

export function takeLooks(): Looks {
  const looks: Looks = { pages: new Map(), layers: new Map() }
  for (const page of LESSON.slides) {
    const viewed = viewedOn(page)
    looks.pages.set(page, new Map(viewed.map(([id, one]) => [id, lookOf(one)])))
    for (const layer of viewed.flatMap(([, { env }]) => env?.layers ?? [])) {
      looks.layers.set(layer, layerLookOf(layer))
    }
  }
  return looks
}

function putLook(one: Viewed, { fields, ground, current }: PageLook) {
  for (const field of PAGE_FIELDS) {
    if (fields[field] === undefined) delete one[field]
    else Object.assign(one, { [field]: fields[field] })
  }
  const { env } = one
  if (!env) return
  env.ground = ground
  if (current && env.layers.includes(current)) env.cur = env.layers.indexOf(current)
}

/**
 * Writes looks into the records of the lesson; the stage stays as it is. What has come since keeps its own,
 * and so does a layer with other terrain.
 */
export function putLooks({ pages, layers }: Looks) {
  for (const [page, looks] of pages) {
    for (const [id, one] of viewedOn(page)) {
      const look = looks.get(id)
      if (look) putLook(one, look)
    }
  }
  for (const [layer, { fields, terrain }] of layers) {
    if (terrainId(layer) === terrain) Object.assign(layer, fields)
  }
}

import { syncLayerDom } from '../core/layers'
import { type Layer, makeLayer, S } from '../core/state'
import type { ObjectTypes, PageObject } from './objects'
import type { Env, PageState } from './state'

/** Replaced whole when they change, never changed in place: copies of a layer share them. */
const SHARED = ['dem', '_original', 'work', 'contours', 'baseCanvas']

/** What a copy begins without: its own name in the page, undo, analyses and drawings in progress. */
const OWN = [
  ...['id', 'undo', 'redo', '_labSig', 'boxSel', 'queryPt', 'observer', 'viewshed', 'viewshedOn'],
  ...['losLine', 'losPending', 'los', 'profile', 'profilePend', 'profileResult', 'pfHover'],
  'pending',
]

/** A record with lists of its own that hold the same items. */
function withOwnLists(record: object): object {
  const copies = Object.entries(record).map(([key, value]) => [
    key,
    Array.isArray(value) ? [...value] : value,
  ])
  return Object.fromEntries(copies)
}

function copyField(key: string, value: unknown): unknown {
  if (SHARED.includes(key) || typeof value !== 'object' || !value) return value
  if (key === 'feat') return withOwnLists(value)
  return structuredClone(value)
}

/** A copy of a layer for another page. Only what the user can change on it is copied. */
function envCloneLayer(layer: Layer): Layer {
  const copy = makeLayer(layer.dem, layer.name) as unknown as Record<string, unknown>
  for (const [key, value] of Object.entries(layer)) {
    if (!OWN.includes(key)) copy[key] = copyField(key, value)
  }
  return copy as unknown as Layer
}

/** Copies layers for another page, those that are shown when none are given. */
export function envClone({ layers, cur, ground }: Env = { layers: S.layers, cur: S.cur }): Env {
  const copies = layers.map(envCloneLayer)
  for (const copy of copies) {
    const pinnedTo = layers.findIndex(({ id }) => id === copy.pinToId)
    if (pinnedTo >= 0) copy.pinToId = copies[pinnedTo].id
  }
  return { layers: copies, cur, ground }
}

/** A copy of an object, with its old id. A page inside the page gets layers of its own. */
export function decoCloneSafe<O extends PageObject>(object: O): O {
  if (object.type !== 'page') return structuredClone(object)
  const { env, ...rest } = object as ObjectTypes['page']
  const copy = structuredClone({ ...rest, deco: [] }) as ObjectTypes['page']
  copy.deco = rest.deco.map(decoCloneSafe)
  if (env) copy.env = envClone(env)
  return copy as O
}

/** Puts a page's layers in place of those shown. Nothing is copied. */
export function applyPageEnv(page: PageState) {
  page.env ??= envClone()
  const { env } = page
  if (!env.layers.length) env.layers.push(makeLayer(undefined, '图层 1'))
  if (env.layers === S.layers) return
  S.pending = undefined
  S.selObj = null
  S.symDrag = undefined
  S.layers = env.layers
  S.cur = Math.min(Math.max(0, env.cur), env.layers.length - 1)
  S.pageCur[S.curPage] = S.layers[S.cur].id
  S.dataVer++
  syncLayerDom()
}

import { clamp } from '../../core/basics/numbers'
import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import { syncLayerDom } from '../../core/state/layers'
import { isMadeOf, otherSettings } from '../../core/state/settings'
import { type Layer, makeLayer, S } from '../../core/state/state'
import { selectOnMap } from '../../mapview/hand/tools'
import { snapView } from '../../mapview/view/ground'
import { buildBase } from '../../terrain/ground/base-raster'
import { computeWhenShown, noteCopy } from '../../terrain/layer/pipeline'
import { copyOf } from './copies'
import type { PageObject } from './objects'
import { setAsPage } from './page-settings'
import type { Env, PageState, SubPage } from './state'

const COPIED = fieldsWith('copied')
const SHARED = fieldsWith('shared')

function copyLayer(layer: Layer): Layer {
  const made = makeLayer()
  Object.assign(made, copyOf(pickFields(layer, COPIED)), pickFields(layer, SHARED))
  // The shared raster is tinted by the viewshed, which the copy begins without.
  if (layer.viewshedOn && layer.viewshed) buildBase(made)
  noteCopy(layer, made)
  return made
}

/** The layers that the workbench shows, by reference. */
export function liveEnv(): Env {
  return { layers: S.layers, cur: S.cur, ground: snapView(S.view).cells ?? null }
}

/** Copies layers for another page. Terrain, contours and rasters are shared, never copied. */
export function envClone({ layers, cur, ground }: Env = liveEnv()): Env {
  const copies = layers.map(copyLayer)
  for (const copy of copies) {
    const pinnedTo = layers.findIndex(({ id }) => id === copy.pinToId)
    if (pinnedTo >= 0) copy.pinToId = copies[pinnedTo].id
  }
  return { layers: copies, cur, ground }
}

/**
 * A copy of an object, with its old id. Texts are shared, so that a film costs nothing. A page inside the
 * page gets layers of its own.
 */
export function copyObject<O extends PageObject>(object: O): O {
  if (object.type !== 'page') return copyOf(object) as O
  const { env, deco, ...rest } = object as SubPage
  const copy = { ...(copyOf(rest) as typeof rest), deco: deco.map(copyObject) }
  return (env ? { ...copy, env: envClone(env) } : copy) as PageObject as O
}

/** The layers of a page. One of an old project that lacks them gets copies of those shown, set as it says. */
export function layersFor({ env, params }: Pick<PageState, 'env' | 'params'>): Env {
  if (env) return env
  const copies = envClone()
  const current = copies.layers[copies.cur]
  if (!current) return copies
  const { settings } = current
  setAsPage(current, params)
  const isOther = isMadeOf(otherSettings(settings, current.settings), 'lines', 'ground')
  if (current.dem && isOther) computeWhenShown(current)
  return copies
}

/** Puts layers in place of those shown: the list itself, so nothing is copied. */
export function putEnv({ layers, cur }: Env) {
  if (!layers.length) layers.push(makeLayer(undefined, '图层 1'))
  if (layers === S.layers && cur === S.cur) return
  if (S.selObj) selectOnMap()
  S.pending = undefined
  S.layers = layers
  S.cur = clamp(cur, 0, layers.length - 1)
  const current = layers[S.cur]
  S.curPage = current.page
  S.pageCur[S.curPage] = current.id
  S.dataVer++
  syncLayerDom()
}

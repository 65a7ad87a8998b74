import { announce } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { $ } from '../../core/markup/element'
import type { DEM } from '../../core/state/dem'
import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import {
  curLayer,
  hasDrawings,
  newLayer,
  setPageCurLayer,
  syncLayerDom,
} from '../../core/state/layers'
import { clearFields, type Layer, makeLayer, S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { recompute } from './pipeline'

const ANALYSES = fieldsWith('cut')
const OF_TERRAIN = [...ANALYSES, ...fieldsWith('other')]

/** Drops a layer's analyses. */
export const clearAnalyses = (layer: Layer) => clearFields(layer, ANALYSES)

/** Comes before the current layer shows other terrain, or less of its own: the history records a step. */
export const beforeOtherTerrain = operation(() => {})

/** Goes on with a part of the current layer's terrain. What was drawn stays, analyses go. */
export function cutTerrain(layer: Layer, part: DEM) {
  beforeOtherTerrain()
  layer.dem = part
  clearAnalyses(layer)
  recompute(true)
}

const DEFAULT_NAME = /^图层\s*\d+$/

/** What a layer of this name is called once it has the terrain. */
export const nameWith = ({ name: own }: DEM, name: string) =>
  !name || DEFAULT_NAME.test(name) ? own || name : name

/** Whether a layer can take new terrain without losing what the user has on it. */
const isFree = (layer: Layer) => !layer.dem && !layer.isFeat && !hasDrawings(layer)

/** What a layer keeps when others take the place of its data. */
const KEPT = [...fieldsWith('look'), 'settings', 'expanded', 'symOff'] as const

/** Lets an empty layer stand where the current one did, which undo brings back whole. */
function replaceDrawn(layer: Layer): Layer {
  beforeOtherTerrain()
  const empty: Layer = { ...makeLayer(), ...pickFields(layer, KEPT) }
  S.layers[S.cur] = empty
  setPageCurLayer(layer.page, empty)
  syncLayerDom()
  tip(`图层「${layer.name}」原来的标注随旧数据去掉了，按 Ctrl+Z 可以一起找回`, 6000)
  return empty
}

/** The current layer of the page shown, unless something there has to stay. */
function receivingLayer(dem: DEM): Layer {
  const layer = curLayer()
  const keepsOld = $<HTMLInputElement>('lyrNewOnLoad').checked
  const isRefused = !layer || layer.isFeat || layer.page !== S.curPage
  const wantsNew = isRefused || S.nextLoadNewLayer || (keepsOld && !isFree(layer))
  S.nextLoadNewLayer = false
  if (!wantsNew) return hasDrawings(layer) ? replaceDrawn(layer) : layer
  return newLayer(dem, dem.name)
}

/**
 * Loads a DEM into the current layer, or into a new one, and shows it. What belonged to the layer's
 * former terrain goes.
 */
export const setDEM = operation((dem: DEM) => {
  if (!dem.valid) return toast('DEM 中没有有效高程数据', 3200, true)
  const layer = receivingLayer(dem)
  clearFields(layer, OF_TERRAIN)
  layer.dem = layer._original = dem
  for (const other of S.layers) if (other.pinToId === layer.id) other.pinToId = undefined
  layer.name = nameWith(dem, layer.name)
  announce('layers')
  recompute(true)
})

import { putSettings } from '../../core/input/panels'
import { announce } from '../../core/joints/announce'
import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import { curLayer, setPageCurLayer, syncLayerDom, terrainId } from '../../core/state/layers'
import type { ViewPlace } from '../../core/state/records'
import {
  isMadeOf,
  type LayerSettings,
  otherSettings,
  type SettingId,
  type Settings,
  type SharedSettings,
  settingsWith,
} from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { buildBase } from '../../terrain/ground/base-raster'
import { updateViewshed } from '../../terrain/layer/pipeline'
import { buildVectorAnno } from '../marks/annotations'
import { snapView, viewOf } from '../view/ground'

/** State beside the layers that an undo step keeps, such as land use. */
export interface HistoryPart {
  /** A copy that later changes don't reach. */
  take(): unknown
  put(value: unknown): void
  /** Whether it was edited since it was taken. */
  isEdited(value: unknown): boolean
  /** The layers beside those of the map shown that a value holds; without one those of now. */
  layers?(value?: unknown): Layer[]
  /** Shows the place where the step was made. True when the edit was one of these, not of the map. */
  visit?(value: unknown): boolean
}

/** `start.ts` fills it. */
export const historyParts: HistoryPart[] = []

/** How a layer stands in the list. */
const LOOK = fieldsWith('look')

/** What an undo step keeps of the whole map. */
export interface MapSnapshot {
  /** The live list of that time: steps of one lesson page leave the layers of another alone. */
  list: Layer[]
  layers: Layer[]
  current?: Layer
  /** Names the terrain of the current layer. */
  terrain?: number
  looks: Map<Layer, Partial<Layer>>
  view: ViewPlace
  /** That view is the section of a finished map. */
  isFinished: boolean
  /** The settings of all maps, and those of the layer that was current. */
  settings: SharedSettings
  own?: LayerSettings
  parts: Map<HistoryPart, unknown>
}

/** Whether other terrain has come since to the layer that was current, with values chosen for it. */
const hasOtherTerrain = ({ current, terrain }: MapSnapshot) => terrainId(current) !== terrain

const CHOSEN: SettingId[] = settingsWith('chosen')

/** The settings of the layer that was current which have another value now, but for those of other terrain. */
function changedSince(map: MapSnapshot): SettingId[] {
  const changed = otherSettings(map.own ?? {}, map.current?.settings ?? {})
  return hasOtherTerrain(map) ? changed.filter((id) => !CHOSEN.includes(id)) : changed
}

const hasOtherLayers = ({ list, layers }: MapSnapshot) =>
  list.length !== layers.length || layers.some((layer, i) => layer !== list[i])

/** Whether layers, their looks, settings or the state beside them were edited since. */
export function isMapEdited(map: MapSnapshot): boolean {
  const isOther = ([layer, look]: [Layer, Partial<Layer>]) =>
    LOOK.some(
      (field) =>
        layer[field] !== look[field] &&
        JSON.stringify(layer[field]) !== JSON.stringify(look[field]),
    )
  return (
    hasOtherLayers(map) ||
    [...map.looks].some(isOther) ||
    changedSince(map).length > 0 ||
    otherSettings(map.settings, S.settings).length > 0 ||
    [...map.parts].some(([part, value]) => part.isEdited(value))
  )
}

export function snapMap(): MapSnapshot {
  return {
    list: S.layers,
    layers: [...S.layers],
    current: curLayer(),
    terrain: terrainId(curLayer()),
    looks: new Map(S.layers.map((layer) => [layer, pickFields(layer, LOOK)])),
    view: snapView(S.view),
    isFinished: S.mapMode,
    settings: S.settings,
    own: curLayer()?.settings,
    parts: new Map(historyParts.map((part) => [part, part.take()])),
  }
}

/** Makes the layer of a step current, over the same ground. */
function turnTo(layer: Layer) {
  const shown = snapView(S.view)
  S.cur = S.layers.indexOf(layer)
  setPageCurLayer(S.curPage, layer)
  S.view = viewOf(shown)
}

/** Whether a step showed or hid a layer, and by that made another one current. */
const isOtherwiseSeen = ({ looks }: MapSnapshot, layer: Layer | undefined) =>
  !!layer && looks.get(layer)?.visible !== layer.visible

/**
 * Shows the place where a step was made, before the present state is kept for the way back. True
 * when the edit was none of the map: what the user looks at there stays. A layer that goes by the
 * step stays current until then, and is so again when it returns.
 */
export function visitStep(map: MapSnapshot): boolean {
  const { parts, list, layers, current } = map
  const isElsewhere = [...parts].filter(([part, value]) => part.visit?.(value)).length > 0
  const isAway = current !== curLayer() && list === S.layers && S.layers.includes(current!)
  const isOfStep = [current, curLayer()].some((layer) => isOtherwiseSeen(map, layer))
  if (!isElsewhere && isAway && !isOfStep && layers.includes(curLayer()!)) turnTo(current!)
  return isElsewhere
}

/** Puts the list back, with the layer that was current then. */
function putLayers({ layers, current, looks }: MapSnapshot) {
  const returned = layers.filter((layer) => !S.layers.includes(layer))
  S.layers.splice(0, S.layers.length, ...layers)
  S.cur = current ? layers.indexOf(current) : -1
  for (const [layer, look] of looks) Object.assign(layer, look)
  setPageCurLayer(S.curPage, current)
  syncLayerDom()
  for (const layer of returned) {
    layer._labSig = ''
    buildVectorAnno(layer)
  }
}

/** Paints anew what was painted with these settings, but for what each frame reads itself. */
export function repaint(changed: SettingId[]) {
  const layer = curLayer()
  const isSeenAnew = isMadeOf(changed, 'sight')
  if (!layer || (!isSeenAnew && !isMadeOf(changed, 'ground'))) return
  if (isSeenAnew) updateViewshed(layer)
  buildBase(layer)
}

/** Puts the map back without drawing it. Answers the settings that have another value now. */
export function putMap(map: MapSnapshot, isElsewhere: boolean): SettingId[] {
  for (const [part, value] of map.parts) part.put(value)
  const shared = otherSettings(S.settings, map.settings)
  putSettings(map.settings)
  return [...shared, ...putOwnMap(map, isElsewhere)]
}

/** Puts back what belongs to the page of the step. */
function putOwnMap(map: MapSnapshot, isElsewhere: boolean): SettingId[] {
  if (map.list !== S.layers) return []
  const current = curLayer()
  if (isElsewhere && current && map.layers.includes(current)) {
    putLayers({ ...map, current })
    return []
  }
  const shown = snapView(S.view)
  putLayers(map)
  // Terrain that has arrived since is shown at its own place, and a finished map has a section of its own.
  const isOther = hasOtherTerrain(map) || map.isFinished !== S.mapMode
  S.view = viewOf(isOther ? shown : map.view)
  const changed = changedSince(map)
  putSettings(pickFields(map.own as Settings, changed), map.current)
  if (isMadeOf(changed, 'basemap')) announce('basemap')
  return changed
}

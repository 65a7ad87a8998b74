import { putSettings } from '../../core/input/panels'
import { announce } from '../../core/joints/announce'
import {
  type ControlValue,
  type ControlValues,
  readControls,
  writeControls,
} from '../../core/markup/controls'
import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import { curLayer, setPageCurLayer, syncLayerDom, terrainId } from '../../core/state/layers'
import type { ViewPlace } from '../../core/state/records'
import {
  isMadeOf,
  OF_LAYER,
  otherSettings,
  type SettingId,
  type SharedSettings,
  settingsWith,
} from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { restoreLayerUI, snapshotLayerUI, syncParamLabels } from '../../terrain/contours/layer-ui'
import { updateViewshed } from '../../terrain/layer/pipeline'
import { buildBase } from '../../terrain/relief/base-raster'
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
  /** What held for all maps. */
  settings: SharedSettings
  params: Record<string, ControlValue>
  parts: Map<HistoryPart, unknown>
}

/** Whether other terrain has come since to the layer that was current, with values chosen for it. */
const hasOtherTerrain = ({ current, terrain }: MapSnapshot) => terrainId(current) !== terrain

/** The controls of the layer that was current whose values are still those of the step. */
function controlsOf(map: MapSnapshot) {
  const kept: string[] = hasOtherTerrain(map) ? settingsWith('chosen') : []
  return OF_LAYER.filter((id) => !kept.includes(id))
}

/** Whether settings have other values: those of all maps, and those of the layer that was current. */
function hasOtherValues(map: MapSnapshot): boolean {
  const { current, params } = map
  const now: ControlValues = current === curLayer() ? readControls(OF_LAYER) : (current?.ui ?? {})
  const isOther = controlsOf(map).some((id) => id in now && id in params && now[id] !== params[id])
  return isOther || otherSettings(map.settings, S.settings).length > 0
}

const hasOtherLayers = ({ list, layers }: MapSnapshot) =>
  list.length !== layers.length || layers.some((layer, i) => layer !== list[i])

/** Whether layers, their looks, values of controls or the state beside them were edited since. */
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
    hasOtherValues(map) ||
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
    params: readControls(OF_LAYER),
    parts: new Map(historyParts.map((part) => [part, part.take()])),
  }
}

function exchangePanel(before: Layer | undefined, now: Layer | undefined) {
  snapshotLayerUI(before)
  restoreLayerUI(now)
  setPageCurLayer(S.curPage, now)
}

/** Makes the layer of a step current, over the same ground. */
function turnTo(layer: Layer) {
  const [before, shown] = [curLayer(), snapView(S.view)]
  S.cur = S.layers.indexOf(layer)
  exchangePanel(before, layer)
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

/** Puts the list back, with the panel of the layer that is current then. */
function putLayers({ layers, current, looks }: MapSnapshot) {
  const returned = layers.filter((layer) => !S.layers.includes(layer))
  const before = curLayer()
  S.layers.splice(0, S.layers.length, ...layers)
  S.cur = current ? layers.indexOf(current) : -1
  for (const [layer, look] of looks) Object.assign(layer, look)
  if (before !== current) exchangePanel(before, current)
  syncLayerDom()
  for (const layer of returned) {
    layer._labSig = ''
    buildVectorAnno(layer)
  }
}

/** Paints anew what was painted from these controls, but for what each frame reads itself. */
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
  const changed = writeControls(controlsOf(map), map.params) as SettingId[]
  syncParamLabels()
  if (isMadeOf(changed, 'basemap')) announce('basemap')
  return changed
}

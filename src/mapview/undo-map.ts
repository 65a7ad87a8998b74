import { announce } from '../core/announce'
import { type ControlValue, readControls, writeControls } from '../core/controls'
import { fieldsWith, pickFields } from '../core/layer-fields'
import { restoreLayerUI, snapshotLayerUI, syncParamLabels } from '../core/layer-ui'
import { curLayer, setPageCurLayer, syncLayerDom } from '../core/layers'
import type { ViewPlace } from '../core/records'
import { type Layer, S } from '../core/state'
import { buildVectorAnno } from './annotations'
import { snapView, viewOf } from './ground'

/** Controls whose values are part of an undo step. The first ones shape the contours themselves. */
export const SHAPING_CONTROLS = ['ctInterval', 'ctBase', 'ctTop', 'workRes', 'ctSmooth']
const BASEMAP_CONTROLS = ['bmStyle', 'bmLabelOn', 'bmRoadOn']
export const UNDO_CONTROLS = [
  ...SHAPING_CONTROLS,
  ...['ctWidth', 'ctColor', 'ctIndex', 'ctFill', 'ctLabels', 'baseOpacity'],
  ...BASEMAP_CONTROLS,
]

/** State beside the layers that an undo step keeps, such as land use. */
export interface HistoryPart {
  /** A copy that later changes don't reach. */
  take(): unknown
  put(value: unknown): void
  /** Whether it was edited since it was taken. */
  isEdited(value: unknown): boolean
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
  params: Record<string, ControlValue>
  parts: Map<HistoryPart, unknown>
}

/** Whether looks of layers, or the state beside them, were edited since. */
export function isMapEdited({ looks, parts }: MapSnapshot): boolean {
  const isOther = ([layer, look]: [Layer, Partial<Layer>]) =>
    JSON.stringify(pickFields(layer, LOOK)) !== JSON.stringify(look)
  return [...looks].some(isOther) || [...parts].some(([part, value]) => part.isEdited(value))
}

const terrainOf = (layer?: Layer) => layer?.dem?.origin.grid

export function snapMap(): MapSnapshot {
  return {
    list: S.layers,
    layers: [...S.layers],
    current: curLayer(),
    terrain: terrainOf(curLayer()),
    looks: new Map(S.layers.map((layer) => [layer, pickFields(layer, LOOK)])),
    view: snapView(S.view),
    params: readControls(UNDO_CONTROLS),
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

/**
 * Shows the place where a step was made, before the present state is kept for the way back. True
 * when the edit was none of the map: what the user looks at there stays.
 */
export function visitStep({ parts, list, current }: MapSnapshot): boolean {
  const isElsewhere = [...parts].filter(([part, value]) => part.visit?.(value)).length > 0
  const isAway = current !== curLayer() && list === S.layers && S.layers.includes(current!)
  if (!isElsewhere && isAway) turnTo(current!)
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

/** Puts the map back without drawing it. True when the contours have to be traced again. */
export function putMap(map: MapSnapshot, isElsewhere: boolean): boolean {
  for (const [part, value] of map.parts) part.put(value)
  if (map.list !== S.layers) return false
  const current = curLayer()
  if (isElsewhere && current && map.layers.includes(current)) {
    putLayers({ ...map, current })
    return false
  }
  const shown = snapView(S.view)
  putLayers(map)
  // Terrain that has arrived since is shown at its own place, with an interval chosen for it.
  const isOther = terrainOf(curLayer()) !== map.terrain
  S.view = viewOf(isOther ? shown : map.view)
  const isKept = (id: string) => isOther && SHAPING_CONTROLS.includes(id)
  const controls = UNDO_CONTROLS.filter((id) => !isKept(id))
  const changed = writeControls(controls, map.params)
  syncParamLabels()
  if (changed.some((id) => BASEMAP_CONTROLS.includes(id))) announce('basemap')
  return changed.some((id) => SHAPING_CONTROLS.includes(id))
}

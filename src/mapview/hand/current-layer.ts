import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { pickFields } from '../../core/state/layer-fields'
import {
  curLayer,
  isLayerShown,
  newLayer,
  removeLayer,
  setPageCurLayer,
  settingsNow,
} from '../../core/state/layers'
import type { ViewPlace, WorkGrid } from '../../core/state/records'
import { settingsWith } from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { carryView } from '../../terrain/grid/regrid'
import { resetMapView } from '../basemap/basemap'
import { snapView, viewOf } from '../view/ground'
import { demToScreen, hasTerrain, layOver, stageSize, viewAffine, viewLayer } from '../view/view'
import { fitView } from './fits'

/** Whether the map shows any of the terrain whose cells the view is in. */
function isInSight({ cols, rows }: WorkGrid): boolean {
  const [W, H] = stageSize()
  const [left, top] = demToScreen(0, 0)
  const [right, bottom] = demToScreen(cols, rows)
  return right > 0 && left < W && bottom > 0 && top < H
}

type KeepView = (change: () => void) => void

/**
 * Keeps the same ground in view while the layer changes whose cells the view is in. Where nobody knows how
 * the one lies on the other, `show` says what is seen.
 */
const keepGround =
  (show = fitView): KeepView =>
  (change) => {
    const before = viewLayer()
    change()
    const now = viewLayer()
    if (now === before) return
    const to = before && layOver(before, now)
    if (!now) resetMapView()
    else if (to) S.view = carryView(S.view, to)
    else show()
  }

/** The same, and shows terrain whole that lies elsewhere. */
const goThere: KeepView = (change) => {
  const before = viewLayer()
  keepGround()(change)
  const now = viewLayer()
  if (now && now !== before && !isInSight(now.work)) fitView()
}

function makeCurrent(layer: Layer, keepView: KeepView) {
  const before = curLayer()
  if (layer === before) return
  const show = () => {
    S.cur = S.layers.indexOf(layer)
  }
  // Each canvas page has a view of its own, in the cells of its own layers.
  if ((before?.page ?? 0) === layer.page) keepView(show)
  else show()
  setPageCurLayer(layer.page, layer)
  announce('layers')
  redraw()
}

/** The layers of each list that were hidden while they were current, with what was seen then. */
const aside = new WeakMap<Layer[], { layer: Layer; seen: ViewPlace }[]>()

/** Makes a layer the current one: the panels show its settings, and only it is edited. */
export function setCurLayer(index: number) {
  const layer = S.layers[index]
  if (!layer) return
  if (layer.isFeat) {
    toast('要素图层只作叠加显示，不能设为当前编辑图层；请点选 DEM 图层继续编辑', 3600)
    return
  }
  aside.delete(S.layers)
  makeCurrent(layer, goThere)
}

/** The layers of the page, the nearest to the current one first; those below come before it and those above. */
const byNearness = () =>
  [...S.layers.slice(0, S.cur).reverse(), ...S.layers.slice(S.cur)].filter(
    ({ isFeat, page }) => !isFeat && page === S.curPage,
  )

/** Settings that say how the whole map looks, not one terrain. */
const OF_MAP = [...settingsWith('paged', 'basemap'), 'baseOpacity', 'ctLabels'] as const

/** Makes a layer current because another one was hidden or shown: the rest of the map stays as it is. */
function giveWay(layer: Layer, keepView: KeepView) {
  layer.settings = { ...layer.settings, ...pickFields(settingsNow(), OF_MAP) }
  makeCurrent(layer, keepView)
}

/** Whether a terrain lies in the middle of the map. */
function isInMiddle(layer: Layer & { work: WorkGrid }): boolean {
  const to = viewAffine(layer)
  if (!to) return false
  const [x, y] = [(S.view.x - to.ox) / to.sx, (S.view.y - to.oy) / to.sy]
  return x >= 0 && y >= 0 && x < layer.work.cols && y < layer.work.rows
}

/**
 * Nobody works on a hidden layer while terrain is seen, or the panels and tools would tell of other ground
 * than the map: that terrain is current until the layer is shown again.
 */
export function leaveHidden() {
  const layer = curLayer()
  if (!layer || isLayerShown(layer)) return
  const seen = byNearness().filter(hasTerrain).filter(isLayerShown)
  const next = seen.find(isInMiddle) ?? seen[0]
  if (!next) return
  aside.set(S.layers, [...(aside.get(S.layers) ?? []), { layer, seen: snapView(S.view) }])
  giveWay(next, keepGround())
}

/** Shows or hides a layer. The map stays at its place. */
export function showLayer(layer: Layer, isShown: boolean) {
  const waiting = aside.get(S.layers) ?? []
  const at = waiting.findIndex((one) => one.layer === layer)
  keepGround()(() => {
    layer.visible = isShown
  })
  if (at < 0) return leaveHidden()
  // Those that were hidden after it only stood in for it.
  aside.set(S.layers, waiting.slice(0, at))
  const { seen } = waiting[at]
  const showAgain = () => {
    S.view = viewOf(seen)
  }
  if (isShown) giveWay(layer, keepGround(showAgain))
  else leaveHidden()
}

/** Adds an empty layer on top and makes it current. It begins with the settings of the one before. */
export const addLayer = (name?: string): Layer => newLayer(undefined, name)

/**
 * What is drawn lands where it is seen. While the drawings of the current layer wait for other ground to be
 * shown, that is on the terrain there, or on a new layer.
 */
export function leaveWaiting() {
  const layer = curLayer()
  if (!layer || viewAffine(layer)) return
  const shown = viewLayer()
  if (shown) setCurLayer(S.layers.indexOf(shown))
  else addLayer('标注')
}

/** The layer that follows when others go: one that is seen, if any is. */
function successor(gone: Layer[]): Layer | undefined {
  const staying = byNearness().filter((layer) => !gone.includes(layer))
  return staying.find(isLayerShown) ?? staying[0]
}

/** Takes layers out of the list. A page never stays empty: it then gets a new layer. */
export function takeOut(gone: Layer[]) {
  const next = successor(gone)
  if (!next) addLayer('新图层')
  else if (gone.includes(curLayer()!)) setCurLayer(S.layers.indexOf(next))
  goThere(() => {
    for (const layer of gone) removeLayer(S.layers.indexOf(layer))
  })
  redraw()
}

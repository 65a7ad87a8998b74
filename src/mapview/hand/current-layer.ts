import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { curLayer, newLayer, removeLayer, setPageCurLayer } from '../../core/state/layers'
import type { WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import {
  restoreLayerUI,
  snapshotLayerUI,
  syncContourUIFromLayer,
} from '../../terrain/contours/layer-ui'
import { carryView } from '../../terrain/grid/regrid'
import { resetMapView } from '../basemap/basemap'
import { demToScreen, layOver, stageSize, viewLayer } from '../view/view'
import { fitView } from './fits'

/** Whether the map shows any of the terrain whose cells the view is in. */
function isInSight({ cols, rows }: WorkGrid): boolean {
  const [W, H] = stageSize()
  const [left, top] = demToScreen(0, 0)
  const [right, bottom] = demToScreen(cols, rows)
  return right > 0 && left < W && bottom > 0 && top < H
}

/**
 * Keeps the same ground in view while the layer changes whose cells the view is in. Terrain that
 * lies elsewhere, or can't be laid over what was shown, is shown whole.
 */
function keepView(change: () => void) {
  const before = viewLayer()
  change()
  const now = viewLayer()
  if (now === before) return
  const to = before && layOver(before, now)
  if (!now) return resetMapView()
  if (to) S.view = carryView(S.view, to)
  if (!to || !isInSight(now.work)) fitView()
}

/** Makes a layer the current one: its values stand in the panels, and only it is edited. */
export function setCurLayer(index: number) {
  const layer = S.layers[index]
  const before = curLayer()
  if (!layer || layer === before) return
  if (layer.isFeat) {
    toast('要素图层只作叠加显示，不能设为当前编辑图层；请点选 DEM 图层继续编辑', 3600)
    return
  }
  snapshotLayerUI(before)
  const show = () => {
    S.cur = index
  }
  // Each canvas page has a view of its own, in the cells of its own layers.
  if ((before?.page ?? 0) === layer.page) keepView(show)
  else show()
  setPageCurLayer(layer.page, layer)
  restoreLayerUI(layer)
  syncContourUIFromLayer(layer)
  announce('layers')
  redraw()
}

/** Adds an empty layer on top and makes it current. The panels keep their values for it. */
export function addLayer(name?: string): Layer {
  snapshotLayerUI(curLayer())
  return newLayer(undefined, name)
}

/** The layer of the same page that follows when others go: the nearest one, below first. */
function successor(gone: Layer[]): Layer | undefined {
  const stays = (layer: Layer) => !gone.includes(layer) && !layer.isFeat && layer.page === S.curPage
  return S.layers.slice(0, S.cur).findLast(stays) ?? S.layers.slice(S.cur).find(stays)
}

/** Takes layers out of the list. A page never stays empty: it then gets a new layer. */
export function takeOut(gone: Layer[]) {
  const next = successor(gone)
  if (!next) addLayer('新图层')
  else if (gone.includes(curLayer()!)) setCurLayer(S.layers.indexOf(next))
  keepView(() => {
    for (const layer of gone) removeLayer(S.layers.indexOf(layer))
  })
  redraw()
}

import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { featureExtent } from '../../core/state/features'
import { curLayer, syncLayerDom } from '../../core/state/layers'
import type { Feature } from '../../core/state/records'
import { type Layer, makeLayer, S } from '../../core/state/state'
import { tolConfirm } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { takeOut } from '../../mapview/hand/current-layer'
import { pushUndo } from '../../mapview/undo/history'
import { requestView } from '../../mapview/view/frame'
import { isAnyOnTerrain } from './clip'

/*
 * Features, borders and parcels are kept by longitude and latitude. Painters place them by `lineToView` and
 * its neighbours, anew when `viewGround` changes. The features of a layer never change: copies of it share them, and its
 * switches and names are replaced whole. Whom the licence of fetched ones wants named stands on every map
 * that shows them (`mapview/screen/data-credit.ts`).
 */

/** A layer of features, as the functions of this folder want it. */
export type FeatureLayer = Layer & Required<Pick<Layer, 'feat'>>

export const isFeatureLayer = (layer: Layer | undefined): layer is FeatureLayer =>
  !!layer?.isFeat && !!layer.feat

/** All layers of features, of every canvas page. */
export const featureLayers = (): FeatureLayer[] => S.layers.filter(isFeatureLayer)

/**
 * Adds a layer of features on top of the page shown. With terrain current it is pinned to that, and
 * moves with it; it is cut to it, too, unless it is `whole`. Nothing when there is no place in the features.
 */
export function addFeatureLayer(
  name: string,
  items: Feature[],
  { srcCRS = 'wgs84', whole = false }: { srcCRS?: Layer['srcCRS']; whole?: boolean } = {},
): FeatureLayer | undefined {
  const feat = { items }
  if (!featureExtent(feat)) {
    toast('拉取到的要素为空', 2600, true)
    return undefined
  }
  const terrain = curLayer()
  const layer = makeLayer(undefined, name)
  const pinToId = terrain?.work?.geo ? terrain.id : undefined
  const added = Object.assign(layer, { isFeat: true, page: S.curPage, feat, srcCRS, pinToId })
  S.layers.push(added)
  // Cut to the terrain, nothing of them would be seen.
  if (whole || !isAnyOnTerrain(added)) added.featClip = false
  syncLayerDom()
  announce('layers')
  announce('edit')
  redraw()
  return added
}

/** Removes the feature layers of all canvas pages, after a question. */
export async function removeAllFeatures() {
  const count = featureLayers().length
  if (!count) return toast('当前没有要素图层', 1800)
  const question =
    `将删除全部 ${count} 个在线要素图层（路网 / 水系 / 边界…）。\n` +
    '删除后可用「撤销」找回，继续？'
  if (!(await tolConfirm(question))) return
  pushUndo()
  takeOut(featureLayers())
  toast(`已删除 ${count} 个要素图层`)
}

/** Shows some features of a layer and hides others. */
export function switchFeatures(layer: Layer, itemOn: boolean[]) {
  pushUndo()
  layer.itemOn = itemOn
  announce('layers')
  requestView()
}

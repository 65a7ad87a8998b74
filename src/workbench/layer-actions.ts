import { announce } from '../core/joints/announce'
import { redraw } from '../core/joints/redraw'
import { curLayer, moveLayer, pageLayers, syncLayerDom } from '../core/state/layers'
import { type Layer, S } from '../core/state/state'
import { tolConfirm } from '../core/windows/dialogs'
import { tip, toast } from '../core/windows/messages'
import { addLayer, setCurLayer, showLayer, takeOut } from '../mapview/hand/current-layer'
import { pushUndo } from '../mapview/undo/history'
import { removeHeavy } from '../mapview/undo/history-memory'
import { setDEM } from '../terrain/layer/set-dem'

/** Changes how layers look or lie, as one undo step, and shows it. */
function edit(change: () => void) {
  pushUndo()
  change()
  syncLayerDom()
  announce('layers')
  redraw()
}

export function addEmptyLayer() {
  pushUndo()
  const { name } = addLayer()
  tip(`已新建空图层「${name}」，接着在左侧选数据源载入数据`, 3000)
}

/** Adds a layer with the same terrain, whose contours and settings then go their own way. */
export function duplicateLayer() {
  const source = curLayer()
  if (!source?.dem) return toast('当前图层还没有数据', 2200)
  pushUndo()
  addLayer(`${source.name} 副本`)
  setDEM(source.dem)
  toast(`已复制图层「${source.name}」`)
}

export function doDeleteLayer(index: number) {
  const layer = S.layers[index]
  if (!layer) return
  removeHeavy([layer], () => {
    pushUndo()
    takeOut([layer])
    toast(`已删除图层「${layer.name}」`)
  })
}

/** Removes every layer of the page shown, after a question. */
export async function deletePageLayers() {
  const count = pageLayers(S.curPage).length
  const question =
    `将删除当前页面的全部 ${count} 个图层（地形数据、等高线、标注、符号一并清除）。\n` +
    '删除后可用「撤销」找回，继续？'
  if (!(await tolConfirm(question))) return
  const layers = pageLayers(S.curPage)
  removeHeavy(layers, () => {
    pushUndo()
    takeOut(layers)
    toast(`已删除 ${count} 个图层`)
  })
}

/** Moves a layer to another place in the list; the layers between move up. */
export function moveLayerTo(from: number, to: number) {
  if (from === to || !S.layers[from] || !S.layers[to]) return
  edit(() => {
    const current = curLayer()
    S.layers.splice(to, 0, ...S.layers.splice(from, 1))
    S.cur = current ? S.layers.indexOf(current) : 0
  })
}

/** Swaps a layer with its neighbour; +1 moves it up. */
export function stepLayer(index: number, direction: 1 | -1) {
  if (!S.layers[index + direction]) return
  pushUndo()
  moveLayer(index, direction)
  redraw()
}

export function toggleVisible(layer: Layer) {
  edit(() => showLayer(layer, !layer.visible))
}

/** Makes a layer current. Whoever works on it wants to see it. */
export function chooseLayer(index: number) {
  const layer = S.layers[index]
  if (layer && !layer.visible && !layer.isFeat) toggleVisible(layer)
  setCurLayer(index)
}

/** Shows or hides a part of a layer: its raster, contours, elevation labels or annotations. */
export function showPart(layer: Layer, part: string, isShown: boolean) {
  if (layer.sub[part] === isShown) return
  edit(() => {
    layer.sub = { ...layer.sub, [part]: isShown }
  })
}

/** Shows the features of a layer within the terrain alone, or all of them. */
export function cutFeatures(layer: Layer, isCut: boolean) {
  edit(() => {
    layer.featClip = isCut
  })
}

/** Shows or hides the features of one kind. */
export function showKind(layer: Layer, kind: string, isShown: boolean) {
  edit(() => {
    layer.kindOn = { ...layer.kindOn, [kind]: isShown }
  })
}

export function toggleLocked(layer: Layer) {
  edit(() => {
    layer.locked = !layer.locked
  })
  toast(`${layer.locked ? '已锁定' : '已解锁'}图层「${layer.name}」`, 1800)
}

/** Gives a layer another name. Blanks alone are none. */
export function renameLayer(layer: Layer, text: string) {
  const name = text.trim()
  if (!name || name === layer.name) return
  edit(() => {
    layer.name = name
  })
}

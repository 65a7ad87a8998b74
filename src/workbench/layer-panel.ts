/*
 * Draws the layer list with its title and hint, and turns what the user does there into layer
 * actions. The listeners sit on the list, not on the rows: each finds the row around the event's
 * target, reads the layer's index from it and calls an action. Most actions announce a change,
 * which draws the panel again through `renderLayerPanel`. Folding a row and moving the opacity
 * slider call it directly.
 */
import { editName } from '../core/input/edit-name'
import { on } from '../core/joints/announce'
import { whereSeen } from '../core/joints/commands'
import { $, arrange, h, setText } from '../core/markup/element'
import { curLayer, pageLayers } from '../core/state/layers'
import { type Layer, S } from '../core/state/state'
import { openMenu } from '../core/windows/menu'
import { toast } from '../core/windows/messages'
import { openFeatureBox } from '../geodata/features/feature-box'
import { clearNames, nameAutomatically } from '../geodata/features/names'
import { editInSeries } from '../mapview/undo/edit-series'
import { requestView } from '../mapview/view/frame'
import { geoLayerCount } from '../terrain/grid/affine'
import { fitCurrentLayer, fitLayers } from './fit'
import {
  addEmptyLayer,
  chooseLayer,
  cutFeatures,
  deletePageLayers,
  doDeleteLayer,
  duplicateLayer,
  moveLayerTo,
  renameLayer,
  showKind,
  showPart,
  stepLayer,
  toggleLocked,
  toggleVisible,
} from './layer-actions'
import { layerRow } from './layer-rows'

function hintText(): (string | Node)[] {
  const count = geoLayerCount()
  if (count < 2) {
    return [
      '每个图层装一套独立数据（DEM / 等高线 / 标注）。多个图层都有经纬度配准时会按地理位置自动对齐叠加。',
    ]
  }
  const rest = ' 个图层；浅色底纹的是当前图层，只有它可编辑。'
  return ['已按经纬度自动对齐 ', h('b', {}, count), rest]
}

/** Brings the panel in line with the layers of the page shown. */
export function renderLayerPanel() {
  // `S.layers` runs from the lowest layer to the highest and the list from the top down, hence the
  // reversal: [西, 东] gives 东 first, with index 1. The index is the place in `S.layers`, not the
  // one among the layers of the page.
  const layers = pageLayers(S.curPage)
  const items = layers.map((layer) => layerRow(layer, S.layers.indexOf(layer)))
  arrange($('lyrList'), items.reverse())
  const name = curLayer()?.name
  setText($('lyrTitle'), name ? `图层 · ${name}` : '图层')
  setText($('lyrBadge'), String(layers.length))
  $('lyrHint').replaceChildren(...hintText())
}

/**
 * Gives -1 outside any row. `S.layers[-1]` is undefined, so callers that look up the layer stop
 * there.
 */
function indexOf(target: EventTarget | null): number {
  const item = target instanceof Element && target.closest<HTMLElement>('.lyr-item')
  return item ? Number(item.dataset.i) : -1
}

/** Lets the user type another name in the place of the old one. */
function layerRenameInline(index: number) {
  const layer = S.layers[index]
  const name = $('lyrList').querySelector<HTMLElement>(`[data-i="${index}"] .lyr-name`)
  if (!layer || !name) return
  const keep = (text: string) => renameLayer(layer, text)
  editName(name, { owner: layer, key: 'name', label: '图层名称', keep })
}

/**
 * The keys are the values of `data-row` on the buttons. The name button has no entry here, so a
 * press on it falls through to choosing the layer.
 */
const actions: Record<string, (index: number, layer: Layer) => void> = {
  exp(_, layer) {
    // Folding concerns the panel alone: it makes no undo step and doesn't redraw the map.
    layer.expanded = !layer.expanded
    renderLayerPanel()
  },
  vis: (_, layer) => toggleVisible(layer),
  // A higher index lies further up, both on the map and in the list.
  up: (index) => stepLayer(index, 1),
  dn: (index) => stepLayer(index, -1),
  lock: (_, layer) => toggleLocked(layer),
  del: doDeleteLayer,
  databox: (_, layer) => openFeatureBox(layer),
  autolabel: (_, layer) => nameAutomatically(layer),
  rellabel: (_, layer) => clearNames(layer),
}

function onClick({ target }: MouseEvent) {
  const index = indexOf(target)
  const layer = S.layers[index]
  // Boxes and the slider answer through their own change and input events. Without this check,
  // ticking a box would also make its layer current.
  if (!layer || !(target instanceof Element) || target.closest('label, input')) return
  const act = target.closest<HTMLElement>('[data-row]')?.dataset.row ?? ''
  const run = actions[act]
  if (run) run(index, layer)
  else chooseLayer(index)
}

function onInput({ target }: Event) {
  const layer = S.layers[indexOf(target)]
  if (!layer || !(target as Element).matches('[data-op]')) return
  // The slider sends an event for every movement. The series joins them into one undo step, where
  // a plain `pushUndo` would make one for each.
  editInSeries(() => {
    layer.opacity = Number((target as HTMLInputElement).value)
  })
  renderLayerPanel()
  requestView()
}

function onChange({ target }: Event) {
  const { dataset, checked } = target as HTMLInputElement
  const layer = S.layers[indexOf(target)]
  // `fclip` is compared with undefined because an attribute without a value reads as an empty
  // string. The slider's own change event also arrives here and matches none of the branches.
  if (layer && dataset.sub) showPart(layer, dataset.sub, checked)
  else if (layer && dataset.fclip !== undefined) cutFeatures(layer, checked)
  else if (layer && dataset.kind) showKind(layer, dataset.kind, checked)
}

/** Opens the menu of a layer at a place of the window. */
function openLayerMenu(index: number, layer: Layer, x: number, y: number) {
  // `duplicateLayer` copies the current layer, so the one under the menu is made current first,
  // which also shows it if it was hidden.
  const duplicate = () => {
    chooseLayer(index)
    duplicateLayer()
  }
  const isVisible = layer.visible
  openMenu(
    [
      { label: '重命名', run: () => layerRenameInline(index) },
      { label: '复制图层', disabled: layer.isFeat, run: duplicate },
      'line',
      { label: '置于顶层', run: () => moveLayerTo(index, S.layers.length - 1) },
      { label: '置于底层', run: () => moveLayerTo(index, 0) },
      'line',
      { label: isVisible ? '隐藏图层' : '显示图层', run: () => toggleVisible(layer) },
      'line',
      { label: '删除图层', danger: true, run: () => doDeleteLayer(index) },
    ],
    { x, y },
  )
}

function onMenu(event: MouseEvent) {
  const index = indexOf(event.target)
  const layer = S.layers[index]
  // Inputs keep the browser's own menu, with its entries for text.
  if (!layer || (event.target as Element).matches('input')) return
  event.preventDefault()
  openLayerMenu(index, layer, event.clientX, event.clientY)
}

/** Lets the user drag a row to the place of another one. */
function bindDrag(list: HTMLElement) {
  // The index of the dragged row, kept between the events; -1 while no row is dragged, so that
  // other things dragged over the list are not accepted.
  let from = -1
  // Puts the class on one row and takes it from all others; without a row it is taken from all.
  const mark = (name: string, marked?: Element | null) => {
    for (const item of list.children) item.classList.toggle(name, item === marked)
  }
  const rowOf = ({ target }: DragEvent) => (target as Element).closest('.lyr-item')
  list.addEventListener('dragstart', (event) => {
    from = indexOf(event.target)
    mark('dragging', rowOf(event))
    event.dataTransfer?.setData('text/plain', 'lyr')
    if (event.dataTransfer) event.dataTransfer.effectAllowed = 'move'
  })
  list.addEventListener('dragover', (event) => {
    if (from < 0) return
    // The browser allows a drop only where the default of dragover is prevented.
    event.preventDefault()
    mark('drop-on', rowOf(event))
  })
  list.addEventListener('drop', (event) => {
    if (from < 0) return
    event.preventDefault()
    // A drop beside the rows gives -1 and a drop on the row itself gives the same index twice;
    // `moveLayerTo` ignores both.
    moveLayerTo(from, indexOf(event.target))
  })
  // This event also ends a drag that was given up, so the index and the marks are cleared here and
  // not on drop.
  list.addEventListener('dragend', () => {
    from = -1
    mark('dragging')
    mark('drop-on')
  })
}

function fitCurrent() {
  fitCurrentLayer()
  toast('已缩放到当前图层范围', 1800)
}

export function startLayerPanel() {
  const buttons = {
    lyrAdd: addEmptyLayer,
    lyrDup: duplicateLayer,
    // The current index is read at the press, as it changes after the buttons are bound.
    lyrDel: () => doDeleteLayer(S.cur),
    lyrDelAll: deletePageLayers,
    lyrFit: () => whereSeen('terrain', fitLayers),
    lyrCurFit: () => whereSeen('terrain', fitCurrent),
  }
  for (const [id, run] of Object.entries(buttons)) $(id).addEventListener('click', run)
  const list = $('lyrList')
  list.addEventListener('click', onClick)
  // The clicks of a double press arrive first and choose the layer. Its row stays the same element
  // through that, so the name can still be edited in place.
  list.addEventListener('dblclick', (event) => {
    if ((event.target as Element).matches('.lyr-name')) layerRenameInline(indexOf(event.target))
  })
  list.addEventListener('input', onInput)
  list.addEventListener('change', onChange)
  list.addEventListener('contextmenu', onMenu)
  bindDrag(list)
  on('layers', renderLayerPanel)
  on('terrain', renderLayerPanel)
  renderLayerPanel()
}

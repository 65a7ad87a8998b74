/*
 * Builds the list row of a layer once and afterwards only brings it up to date. `layerRow` takes
 * the row from a map keyed by the layer, or makes it, and then writes the layer's state into its
 * elements. The rows have no listeners here: their data attributes tell the panel which layer and
 * which action an event is about.
 */
import caretSvg from 'lucide-static/icons/chevron-right.svg?raw'
import eyeSvg from 'lucide-static/icons/eye.svg?raw'
import hiddenSvg from 'lucide-static/icons/eye-off.svg?raw'
import lockedSvg from 'lucide-static/icons/lock.svg?raw'
import openSvg from 'lucide-static/icons/lock-open.svg?raw'
import downSvg from 'lucide-static/icons/move-down.svg?raw'
import upSvg from 'lucide-static/icons/move-up.svg?raw'
import deleteSvg from 'lucide-static/icons/x.svg?raw'
import { h, setAttr, setText } from '../core/markup/element'
import { icon, iconButton } from '../core/markup/markup'
import { curLayer, isLayerShown } from '../core/state/layers'
import { type Layer, S } from '../core/state/state'
import { viewAffine } from '../mapview/view/view'
import { type FeatureSwitches, featureSwitches } from './feature-rows'

/** The parts of a layer that are switched one by one, as `sub` names them. */
const PARTS = { base: '地形底图', ct: '等高线', lab: '高程注记', anno: '标注' }

const NOT_LAID_OVER = '无法与当前图层按地理位置对齐（暂不叠加显示）'

/** A row of the list. Its elements stay, so that focus and double presses outlive a change. */
interface Row {
  /**
   * Carries the layer's index as `data-i`.
   */
  item: HTMLLIElement
  button: Record<'exp' | 'vis' | 'name' | 'up' | 'dn' | 'lock' | 'del', HTMLButtonElement>
  parts: Map<string, HTMLInputElement>
  /** Only layers of features have them, and no other parts. */
  features?: FeatureSwitches
  opacity: HTMLInputElement
  percent: HTMLElement
  warning: HTMLElement
}

/**
 * Keyed by the layer object, so a renamed or moved layer keeps its row. The weak keys don't keep a
 * layer in memory that nothing else holds.
 */
const rows = new WeakMap<Layer, Row>()

/** `other` is the drawing for the button's other state. */
export function rowButton(act: string, title: string, drawing: string, other?: string) {
  // Both drawings stay in the button, the second one marked `alt`. A change of state then needs
  // only a class on the button and no new elements.
  const button = iconButton(title, drawing, { 'data-row': act })
  if (other) {
    button.append(icon(other))
    button.lastElementChild?.classList.add('alt')
  }
  return button
}

/** The boxes that switch the parts of a terrain. */
function partBoxes(): Row['parts'] {
  const box = (part: string) => h('input', { type: 'checkbox', 'data-sub': part })
  // Keeps the order of PARTS, which is also the order of the boxes in the row.
  return new Map(Object.keys(PARTS).map((part) => [part, box(part)]))
}

function makeRow(layer: Layer): Row {
  const button = {
    exp: rowButton('exp', '展开或收起显示内容', caretSvg),
    vis: rowButton('vis', '隐藏该图层', eyeSvg, hiddenSvg),
    name: h('button', { type: 'button', class: 'lyr-name', 'data-row': 'name' }),
    up: rowButton('up', '上移（在更上面显示）', upSvg),
    dn: rowButton('dn', '下移', downSvg),
    lock: rowButton('lock', '锁定（不可编辑）', openSvg, lockedSvg),
    del: rowButton('del', '删除该图层', deleteSvg),
  }
  button.vis.classList.add('lyr-eye')
  const { exp, vis, name, up, dn, lock, del } = button
  const acts = h('span', { class: 'lyr-acts' }, up, dn, lock, del)
  const head = h('div', { class: 'lyr-row', draggable: 'true' }, exp, vis, name, acts)
  // The kind of the layer is read only here, when its row is made, so it has to be settled before
  // the first drawing.
  const features = layer.isFeat ? featureSwitches(layer) : undefined
  const parts: Row['parts'] = features ? new Map() : partBoxes()
  const boxes = [...parts].map(([part, box]) =>
    h('label', { class: 'check' }, box, PARTS[part as keyof typeof PARTS]),
  )
  // `data-op` is how the panel's input listener tells the slider from the boxes.
  const range = { type: 'range', min: 0, max: 1, step: 0.05, 'data-op': true }
  const opacity = h('input', { ...range, 'aria-label': '不透明度' })
  const percent = h('output')
  const warning = h('p', { class: 'lyr-warn' }, NOT_LAID_OVER)
  const fade = h('div', { class: 'lyr-op' }, '不透明度', opacity, percent)
  // A terrain gets the boxes of its parts and no actions; a layer of features brings its own of
  // both.
  const { switches = boxes, actions = [] } = features ?? {}
  const subs = h('div', { class: 'lyr-subs' }, ...switches, fade, ...actions)
  subs.classList.toggle('of-features', !!features)
  const item = h('li', { class: 'lyr-item' }, head, warning, subs)
  return { item, button, parts, features, opacity, percent, warning }
}

/** Whether a layer is switched on and not seen all the same: it can't be laid over the current one. */
const isLeftOut = (layer: Layer): boolean => isLayerShown(layer) && !viewAffine(layer)

/**
 * The drawing has no text, so the title serves as the accessible name too, and the two have to
 * change together.
 */
export function retitle(button: HTMLElement, title: string) {
  setAttr(button, 'title', title)
  setAttr(button, 'aria-label', title)
}

function showState(layer: Layer, { item, button }: Row) {
  const isCurrent = layer === curLayer()
  item.classList.toggle('on', isCurrent)
  item.classList.toggle('cur', isCurrent)
  item.classList.toggle('exp', layer.expanded)
  setAttr(button.exp, 'aria-expanded', String(layer.expanded))
  setAttr(button.name, 'aria-current', isCurrent ? 'true' : null)
  // `off` marks a hidden layer and `on` a locked one. The titles name what a press would do next,
  // not the present state.
  button.vis.classList.toggle('off', !layer.visible)
  retitle(button.vis, layer.visible ? '隐藏该图层' : '显示该图层')
  button.lock.classList.toggle('on', layer.locked)
  retitle(button.lock, layer.locked ? '解锁' : '锁定（不可编辑）')
}

/** The row of a layer as the layer is now. */
export function layerRow(layer: Layer, index: number): HTMLLIElement {
  const row = rows.get(layer) ?? makeRow(layer)
  rows.set(layer, row)
  // Written at every drawing, because adding, moving or deleting a layer shifts the others, and
  // the panel finds the layer by this number alone.
  row.item.dataset.i = String(index)
  // The last index is the top and 0 the bottom, so a single layer has both buttons disabled.
  row.button.up.disabled = index === S.layers.length - 1
  row.button.dn.disabled = index === 0
  setText(row.button.name, layer.name)
  setAttr(row.button.name, 'title', `${layer.name}（双击可重命名）`)
  showState(layer, row)
  // A part without an entry counts as shown; only an explicit false clears the box. Rows of
  // features have an empty map and skip this.
  for (const [part, box] of row.parts) box.checked = layer.sub[part] !== false
  row.features?.render(layer)
  row.opacity.value = String(layer.opacity)
  // Rounding removes the remainders of binary fractions: 0.55 * 100 gives slightly more than 55
  // and shows as 55%.
  setText(row.percent, `${Math.round(layer.opacity * 100)}%`)
  // Depends on the current layer as well as on this one, so it is worked out again even if this
  // layer is unchanged.
  row.warning.hidden = !isLeftOut(layer)
  return row.item
}

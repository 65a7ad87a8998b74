/*
 * Puts up a dialog with the features of one layer under a heading for each kind, with a tick box
 * on every heading and row and a search field above. What is shown is kept in `layer.itemOn`
 * alone: the rows are built from it by `render`, and any tick or button passes through `change`,
 * which has `choose` write a new array and then builds the list again. The words in the search
 * field narrow the list and likewise what the buttons and boxes act on.
 */
import { onWords } from '../../core/input/words'
import { $, h, setText } from '../../core/markup/element'
import type { Layer } from '../../core/state/state'
import { openDialog } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { type FeatureLayer, isFeatureLayer, switchFeatures } from './feature-layer'
import { kindName } from './kinds'

/** The most features that are listed at once. */
const MOST_ROWS = 600

/**
 * A layer without `itemOn`, or without an entry for this index, shows the feature; nothing but a
 * stored `false` hides it.
 */
const isOn = ({ itemOn }: Layer, index: number) => itemOn?.[index] !== false

/** The features that a search means, by their names or kinds. */
function matching({ feat }: FeatureLayer, search: string): number[] {
  // An empty search, or one of blanks alone, becomes '' here. Every text includes that, so all
  // features match.
  const text = search.trim().toLowerCase()
  const fits = (words: string) => words.toLowerCase().includes(text)
  return feat.items.flatMap(({ name = '', kind }, n) =>
    fits(name.trim()) || fits(kindName(kind)) ? [n] : [],
  )
}

/** Shows some features of a layer and hides others, and tells how they come to be. */
function choose(layer: FeatureLayer, indices: number[], isShown: (index: number) => boolean) {
  const itemOn = Array.from({ length: layer.feat.items.length }, (_, n) => isOn(layer, n))
  // `isShown` may ask `isOn`, as the button for inverting does. It still sees the old switches,
  // since the layer gets the new array only after the loop.
  for (const index of indices) itemOn[index] = isShown(index)
  switchFeatures(layer, itemOn)
}

function row(layer: FeatureLayer, index: number): HTMLElement {
  const { name, kind } = layer.feat.items[index]
  const box = h('input', { type: 'checkbox', 'data-item': index, checked: isOn(layer, index) })
  const title = name?.trim() ? h('span', {}, name) : h('span', { class: 'unnamed' }, '(未命名)')
  return h('label', {}, box, title, h('span', { class: 'fb-tag' }, kindName(kind)))
}

/**
 * `members` are all found features of the kind, also those for which the list has no room, so the
 * counts can exceed the rows below. The box is ticked only when all of them are shown.
 */
function head(layer: FeatureLayer, kind: string, members: number[]): HTMLElement {
  const shown = members.filter((index) => isOn(layer, index)).length
  const all = shown === members.length
  const box = h('input', { type: 'checkbox', 'data-kind': kind, checked: all })
  const counts = h('span', { class: 'fb-tag' }, `${shown} / ${members.length}`)
  return h('label', { class: 'fb-kind' }, box, h('span', {}, kindName(kind)), counts)
}

function rows(layer: FeatureLayer, found: number[]): HTMLElement[] {
  const kinds = new Map<string, number[]>()
  for (const index of found) {
    const { kind } = layer.feat.items[index]
    const members = kinds.get(kind)
    if (members) members.push(index)
    else kinds.set(kind, [index])
  }
  const list: HTMLElement[] = []
  let room = MOST_ROWS
  for (const [kind, members] of kinds) {
    if (!room) break
    // With 500 rivers and 300 roads found, the rivers take 500 rows and leave room for 100, so 100
    // roads are listed. `left` is then 800 - 600 = 200.
    const listed = members.slice(0, room)
    room -= listed.length
    list.push(head(layer, kind, members), ...listed.map((index) => row(layer, index)))
  }
  const left = found.length - (MOST_ROWS - room)
  const more = `另有 ${left} 条未列出 —— 用上方搜索框定位后可逐条勾选`
  if (left) list.push(h('p', { class: 'empty-note' }, more))
  if (!found.length) list.push(h('p', { class: 'empty-note' }, '没有符合的要素'))
  return list
}

/** Lists the features of a layer, so that each can be shown or hidden. */
export function openFeatureBox(layer: Layer) {
  if (!isFeatureLayer(layer)) return toast('请对一个要素图层打开数据框', 2600)
  const search = h('input', {
    id: 'fbSearch',
    type: 'search',
    placeholder: '按名称 / 类型筛选…',
    'aria-label': '筛选要素',
  })
  const render = () => {
    const found = matching(layer, search.value)
    const { items } = layer.feat
    const shown = items.filter((_, n) => isOn(layer, n)).length
    // The scroll position is read before the rows are replaced and set again afterwards, so a tick
    // far down doesn't throw the list back to its top.
    const { scrollTop } = $('fbList')
    $('fbList').replaceChildren(...rows(layer, found))
    $('fbList').scrollTop = scrollTop
    const filtered = search.value.trim() ? `（筛选到 ${found.length} 条）` : ''
    setText($('fbStat'), `显示 ${shown} / ${items.length} 条要素${filtered}`)
  }
  const change = (indices: number[], isShown: (index: number) => boolean) => {
    choose(layer, indices, isShown)
    render()
  }
  const bulk = (id: string, text: string, isShown: (index: number) => boolean) => {
    const onclick = () => change(matching(layer, search.value), isShown)
    return h('button', { id, type: 'button', class: 'btn', onclick }, text)
  }
  const ticked = ({ target }: Event) => {
    const { dataset, checked } = target as HTMLInputElement
    // Change events of all boxes bubble up to the list. Rows carry `data-item` and headings
    // `data-kind`; the index is text here, so '0' counts as given and the first feature works like
    // the others.
    const isMeant = (index: number) =>
      dataset.item ? index === Number(dataset.item) : layer.feat.items[index].kind === dataset.kind
    const selector = dataset.item
      ? `[data-item="${dataset.item}"]`
      : `[data-kind="${dataset.kind}"]`
    change(matching(layer, search.value).filter(isMeant), () => checked)
    // `render` has thrown away the box that was ticked. Its successor is looked up by the same
    // attribute and focused, so that work by keyboard can go on from there.
    $('fbList').querySelector<HTMLElement>(selector)?.focus({ preventScroll: true })
  }
  const done = h('button', { id: 'fbDone', type: 'button', class: 'btn primary' }, '完成')
  const box = h(
    'div',
    { id: 'featBox', class: 'dialog', role: 'dialog', 'aria-modal': 'true' },
    h('h2', { id: 'fbTitle', class: 'dialog-head' }, `要素数据框 · ${layer.name}`),
    h(
      'div',
      { id: 'fbTools' },
      search,
      bulk('fbAll', '全选', () => true),
      bulk('fbNone', '全不选', () => false),
      bulk('fbInv', '反选', (index) => !isOn(layer, index)),
    ),
    h('div', { id: 'fbList', onchange: ticked }),
    h('div', { class: 'dialog-foot' }, h('span', { id: 'fbStat', role: 'status' }), done),
  )
  const close = openDialog(box, { cancel: () => close(), besideCancels: true }, search)
  done.addEventListener('click', close)
  onWords(search, 0, () => {
    // `render` keeps the scroll position, so the list has to go to its top first when the words
    // change.
    $('fbList').scrollTop = 0
    render()
  })
  render()
}

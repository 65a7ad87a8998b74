/*
 * Opens one small window in which a placed symbol or region gets another kind, name or look. Edits
 * stay in the controls and in a local `sym` until save copies them to the symbol in one undo step.
 * A press outside saves as the button does, while Escape, the close button and a selection that
 * moves elsewhere drop the edits.
 */
import closeSvg from 'lucide-static/icons/x.svg?raw'
import { closesOnEscape } from '../../core/input/escape'
import { on } from '../../core/joints/announce'
import { h } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import type { MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { topLayer } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { placeOnScreen } from '../../core/windows/movable'
import { removeSelected } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { requestView } from '../../mapview/view/frame'
import { refusesTools } from '../../terrain/layer/locked'
import { nameAfter } from './edits'
import { pinPreset } from './pin-style'
import { kindsOfMark, markTile, showTiles, symbolTile } from './symbol-tiles'

/**
 * Closes the open popup and does nothing while there is none, so it can be called at any time. It
 * is replaced with each opening: handlers must call it through `() => close()`, as a stored copy
 * would be the old one.
 */
let close = () => {}

/** All that the symbol can be. Answers the chosen one. */
function typeList(symbol: MapSymbol, chosen: (sym: string) => void) {
  const list = h('div', { class: 'sym-tiles', role: 'group', 'aria-label': '标志' })
  // An empty search is part of every name, so all kinds are shown.
  showTiles(list, kindsOfMark(!!symbol.poly), '', (item) =>
    symbolTile(item, item.name, () => {
      markTile(list, item.id)
      chosen(item.id)
    }),
  )
  return list
}

/** Opens the look of a placed symbol or region beside a place of the window. */
export function openSymPop(symbol: MapSymbol, x: number, y: number) {
  // Comes before the refusal, so an earlier popup goes even if no new one opens.
  close()
  if (refusesTools()) return
  // The symbol's own values win and the preset fills in what it lacks: with a preset of 30, a
  // symbol of size 44 shows 44 and one without a size shows 30.
  const { size, color } = { ...pinPreset(), ...symbol }
  const isRegion = !!symbol.poly
  let { sym } = symbol
  const name = h('input', { type: 'text', value: symbol.name, placeholder: '留空则不显示' })
  const isNamed = h('input', { type: 'checkbox', checked: symbol.showName !== false })
  const tint = h('input', { type: 'color', value: color })
  const width = h('input', { type: 'range', min: 12, max: 90, value: size })
  const shown = h('output', {}, `${size} px`)
  width.addEventListener('input', () => {
    shown.textContent = `${width.value} px`
  })
  const types = typeList(symbol, (type) => {
    // Needs the old kind beside the typed name, so `sym` may change only afterwards.
    name.value = nameAfter({ sym, name: name.value }, type)
    sym = type
  })
  // A region gets neither colour nor size, so saving can't add them to its record.
  const chosen = () => ({
    sym,
    name: name.value.trim(),
    showName: isNamed.checked,
    ...(isRegion ? {} : { color: tint.value, size: Number(width.value) }),
  })
  // Read from the controls and not from the symbol, because controls adjust what they are given: a
  // size of 120 becomes 90 on the slider. Compared with the record, that would pass for an edit.
  const before = JSON.stringify(chosen())
  const save = () => {
    const look = chosen()
    close()
    if (JSON.stringify(look) === before) return
    pushUndo()
    Object.assign(symbol, look)
    requestView()
    toast('符号样式已更新', 1600)
  }
  const row = (label: string, ...controls: Element[]) =>
    h('label', { class: 'row' }, h('span', { class: 'unit' }, label), ...controls)
  const button = (label: string, look: string, onclick: () => void) =>
    h('button', { type: 'button', class: `btn ${look}`, onclick }, label)
  const box = h(
    'div',
    { id: 'symPop', class: 'popup', role: 'dialog', 'aria-label': '符号样式' },
    h('header', {}, '符号样式', iconButton('关闭', closeSvg, { onclick: () => close() })),
    types,
    row('名称', name),
    isRegion ? null : row('颜色', tint),
    isRegion ? null : row('大小', width, shown),
    h('label', { class: 'check' }, isNamed, '显示名称'),
    h(
      'div',
      { class: 'row-buttons' },
      button('保存', 'primary', save),
      button('删除', 'danger', removeSelected),
    ),
  )
  // Must be in the page before the chosen tile can be scrolled into sight.
  topLayer().append(box)
  placeOnScreen(box, x, y, 8)
  markTile(types, sym)?.scrollIntoView({ block: 'center' })
  // As with every name: a press elsewhere keeps it, Escape doesn't.
  const pressed = ({ target }: Event) => !box.contains(target as Node) && save()
  const forget = closesOnEscape(box, () => close())
  const deaf = on('selection', () => S.selObj?.ref !== symbol && close())
  // Listens in the capture phase, ahead of the map's own handlers. Otherwise a press that changes
  // the selection could close the popup before its edits are saved.
  window.addEventListener('pointerdown', pressed, true)
  // Resets itself first, so that a call made during the teardown finds nothing left to do.
  close = () => {
    close = () => {}
    forget()
    deaf()
    window.removeEventListener('pointerdown', pressed, true)
    box.remove()
  }
}

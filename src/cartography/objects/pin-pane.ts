import { onWords } from '../../core/input/words'
import { on } from '../../core/joints/announce'
import { colorDots, markColorDot } from '../../core/markup/color-dots'
import { writeControl } from '../../core/markup/controls'
import { $, setText } from '../../core/markup/element'
import type { MapSymbol } from '../../core/state/records'
import { type PinStyle, S } from '../../core/state/state'
import { setTool } from '../../mapview/hand/tools'
import { editInSeries } from '../../mapview/undo/edit-series'
import { pushUndo } from '../../mapview/undo/history'
import { requestView } from '../../mapview/view/frame'
import { refusesTools } from '../../terrain/layer/locked'
import type { SymbolCategory } from '../symbols/item'
import { SYM_LIB, symGet } from '../symbols/symbol-library'
import { nameAfter } from './edits'
import { pinPreset, setPinPreset } from './pin-style'
import { showTiles, symbolTile } from './symbol-tiles'

const COLORS = {
  '#d92b2b': '红色',
  '#e8850c': '橙色',
  '#2e8b5e': '绿色',
  '#1a6fd4': '蓝色',
  '#7b5cd6': '紫色',
  '#2b3440': '黑色',
  '#ffffff': '白色',
  '#8a5a2a': '棕色',
}

function selectedSymbol(): MapSymbol | undefined {
  return S.selObj?.kind === 'sym' ? (S.selObj.ref as MapSymbol) : undefined
}

/** The library with the classic pin first. A region only takes ground covers. */
function offered(): SymbolCategory[] {
  const isRegion = !!selectedSymbol()?.poly
  const isOffered = ({ id, area }: SymbolCategory['items'][0]) => (isRegion ? !!area : id !== 'pin')
  const categories = SYM_LIB.map(({ cat, items }) => ({ cat, items: items.filter(isOffered) }))
  const pin = symGet('pin')
  return isRegion || !pin ? categories : [{ cat: '地图钉', items: [pin] }, ...categories]
}

/** Gives the selected symbol another look; it is also that of the next pin. */
function setLook(look: Partial<PinStyle>) {
  const symbol = selectedSymbol()
  if (symbol) {
    if (look.sym) symbol.name = nameAfter(symbol, look.sym)
    Object.assign(symbol, look)
    requestView()
  }
  const { size, color, sym } = { ...symbol, ...look }
  const isPlain = !symbol?.poly
  if (isPlain) setPinPreset(JSON.parse(JSON.stringify({ size, color, sym })))
}

function choose(look: Partial<PinStyle>) {
  if (selectedSymbol()) {
    if (refusesTools()) return
    pushUndo()
  }
  setLook(look)
  syncPinPane()
}

/** A card changes the symbol that was tapped. After one was just set, it is for the next. */
function chooseCard(sym: string) {
  if (S.selObj?.isJustSet) setTool('pin')
  choose({ sym })
}

/** What the list was made for: it is filled again when something else is offered. */
let filled = ''

function fillTiles() {
  const search = $<HTMLInputElement>('pinSearch').value
  showTiles($('pinStyles'), offered(), search, (item) =>
    symbolTile(item, item.name, () => chooseCard(item.id)),
  )
}

function syncTiles(sym: string) {
  const now = `${SYM_LIB.length}|${!!selectedSymbol()?.poly}`
  if (now !== filled) fillTiles()
  filled = now
  for (const tile of $('pinStyles').querySelectorAll<HTMLElement>('[data-sym]')) {
    tile.classList.toggle('on', tile.dataset.sym === sym)
  }
}

/** Shows the look of the selected symbol, or with the pin tool that of the next pin. */
function syncPinPane() {
  const symbol = selectedSymbol()
  const isOn = !!symbol || S.tool === 'pin'
  $('pinPane').hidden = !isOn
  if (!isOn) return
  const { size, color, sym } = { ...pinPreset(), ...symbol }
  writeControl($('pinSize'), String(size))
  setText($('pinSizeV'), `${size} px`)
  markColorDot($('pinColors'), color)
  syncTiles(sym)
}

export function startPinPane() {
  $('pinColors').append(...colorDots(COLORS, (color) => choose({ color })))
  onWords($('pinSearch'), 160, () => {
    fillTiles()
    syncPinPane()
  })
  $('pinSize').addEventListener('input', ({ target }) => {
    const resize = () => setLook({ size: Number((target as HTMLInputElement).value) })
    if (!selectedSymbol()) resize()
    else if (!refusesTools()) editInSeries(resize)
    syncPinPane()
  })
  on('selection', syncPinPane)
  on('tool', syncPinPane)
}

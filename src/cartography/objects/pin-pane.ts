/*
 * Shows and changes the look of a mark. A control writes to the selected symbol, if there is one,
 * and to the preset for the next mark unless that symbol is a region; setPinPreset then announces
 * 'selection', which brings syncPinPane to refresh the controls. Cards go another way: they set
 * tool and preset and touch no record on the map.
 */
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
import { SYM_LIB } from '../symbols/symbol-library'
import { pinPreset, setPinPreset } from './pin-style'
import { kindsOfMark, markTile, showTiles, symbolTile } from './symbol-tiles'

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

type Look = Partial<Omit<PinStyle, 'sym'>>

/** Gives the selected symbol another look; it is also that of the next pin. */
function setLook(look: Look) {
  // The caller sees to locks and undo, since one click and a running series are recorded
  // differently.
  const symbol = selectedSymbol()
  if (symbol) {
    Object.assign(symbol, look)
    requestView()
  }
  const { size, color, sym } = { ...symbol, ...look }
  const isPlain = !symbol?.poly
  // The round trip through JSON drops undefined values. With nothing selected, a size of 44 gives
  // { size: 44 } alone, so the preset keeps its colour and kind instead of having them
  // overwritten.
  if (isPlain) setPinPreset(JSON.parse(JSON.stringify({ size, color, sym })))
}

function choose(look: Look) {
  if (selectedSymbol()) {
    if (refusesTools()) return
    // Has to come before setLook, so that the recorded state is the one before the change.
    pushUndo()
  }
  setLook(look)
  syncPinPane()
}

/** A card is for the next mark: what stands on the map stays what it is. */
function chooseCard(sym: string) {
  setTool('pin')
  setPinPreset({ sym })
}

/** How many categories the list was filled with. */
let filled = 0

function fillTiles() {
  // Remembered so that syncPinPane fills the list again once the library has another number of
  // categories.
  filled = SYM_LIB.length
  const search = $<HTMLInputElement>('pinSearch').value
  showTiles($('pinStyles'), kindsOfMark(), search, (item) =>
    symbolTile(item, item.name, () => chooseCard(item.id)),
  )
}

/** Shows the look of the selected symbol, or with the pin tool that of the next pin. */
function syncPinPane() {
  const symbol = selectedSymbol()
  const isOn = !!symbol || S.tool === 'pin'
  $('pinPane').hidden = !isOn
  if (!isOn) return
  // What the symbol has wins; the preset fills in what it lacks.
  const { size, color, sym } = { ...pinPreset(), ...symbol }
  writeControl($('pinSize'), String(size))
  setText($('pinSizeV'), `${size} px`)
  markColorDot($('pinColors'), color)
  if (filled !== SYM_LIB.length) fillTiles()
  markTile($('pinStyles'), sym)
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

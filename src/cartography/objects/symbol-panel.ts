/*
 * Fills the symbol list and wires the controls around it. A tile leads to the map in two ways: a
 * click goes through choose, which offers a menu only for a ground cover that can be outlined, and
 * a drag keeps the item's id in S.symDrag until it ends. The tiles are built from SYM_LIB and the
 * current search words, so the list has to be rendered again whenever either changes. The size
 * slider writes the pin preset and is written back from it when a selection is announced.
 */
import { onWords } from '../../core/input/words'
import { on } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { writeControl } from '../../core/markup/controls'
import { $, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { tolConfirm } from '../../core/windows/dialogs'
import { type MenuEntry, openMenuBelow } from '../../core/windows/menu'
import { tip, toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { clearAllSel, setTool } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { refusesTools } from '../../terrain/layer/locked'
import type { AreaItem, SymbolItem } from '../symbols/item'
import { SYM_LIB } from '../symbols/symbol-library'
import { importSymbolFile } from '../symbols/symbol-library-import'
import { pinPreset, setPinPreset } from './pin-style'
import { pickUp } from './place'
import { showTiles, symbolTile } from './symbol-tiles'

/** What begins the outline of a region of this ground cover; nothing where none can be drawn. */
export const regionOutline = operation((_item: AreaItem): (() => void) | undefined => undefined)

/** A ground cover can stand at a point or fill a region. */
function choose(item: SymbolItem, tile: Element) {
  // A point item has no `area`, so the outline is asked for only with ground covers. Without an
  // answer the click picks the item up at once, with no menu of a single entry.
  const outline = item.area && regionOutline(item)
  if (!outline) return pickUp(item)
  const ways: MenuEntry[] = [
    { label: '点状放置', hint: '在图上点一下', run: () => pickUp(item) },
    { label: '面状区域', hint: '在图上围出范围', run: outline },
  ]
  openMenuBelow(tile, ways)
}

function makeTile(item: SymbolItem): HTMLElement {
  const how = item.area ? '点击选择放置方式；拖拽则快速点状放置' : '按住拖到图上放置'
  const tile = symbolTile(item, `${item.name}（${how}）`, () => choose(item, tile))
  tile.draggable = true
  tile.addEventListener('dragstart', ({ dataTransfer }) => {
    // Browsers hide the data of a drag until the drop. The id in the state can be read while the
    // tile is still moving.
    S.symDrag = item.id
    dataTransfer?.setData('text/plain', `tolvane-sym:${item.id}`)
    if (dataTransfer) dataTransfer.effectAllowed = 'copy'
  })
  tile.addEventListener('dragend', () => {
    // Also fires when a drag is cancelled, so no id stays behind.
    S.symDrag = undefined
  })
  return tile
}

/** Shows the symbols that are searched for. */
function renderSymLib() {
  showTiles($('symLib'), SYM_LIB, $<HTMLInputElement>('symSearch').value, makeTile)
}

async function clearSymbols() {
  const layer = curLayer()
  // Catches a missing layer as well as an empty one.
  if (!layer?.symbols.length) return toast('当前图层没有符号', 1800)
  if (refusesTools()) return
  if (!(await tolConfirm(`删除当前图层上的 ${layer.symbols.length} 个符号？`))) return
  // Taken after the question, so that a refusal leaves no undo step, and before the list is
  // replaced, so that the old symbols are still there to record.
  pushUndo(layer)
  layer.symbols = []
  clearAllSel()
  redraw()
  toast('已清空符号')
}

function startSize() {
  const slider = $<HTMLInputElement>('symSize')
  slider.addEventListener('input', () => setPinPreset({ size: Number(slider.value) }))
  on('selection', () => {
    const { size } = pinPreset()
    writeControl(slider, String(size))
    setText($('symSizeV'), `${size} px`)
  })
}

export function startSymbolPanel() {
  onWords($('symSearch'), 160, renderSymLib)
  $('btnSymImport').addEventListener('click', () => $('symInput').click())
  onFilesChosen('symInput', async ([file]) => {
    // Awaited because the list is drawn from the library: rendered earlier, it would lack the new
    // symbols.
    await importSymbolFile(file)
    renderSymLib()
  })
  $('btnSymClear').addEventListener('click', clearSymbols)
  $('btnMark').addEventListener('click', chooseMark)
  $('btnEditObj').addEventListener('click', () => {
    setTool('sel')
    tip('选择对象：点选后拖动，右键 / Delete 删除', 3000)
  })
  startSize()
  renderSymLib()
}

/** The next taps on the map set heights. */
export function chooseMark() {
  setTool('mark')
  tip('高度标记：点击等高线即可加高程标注', 3000)
}

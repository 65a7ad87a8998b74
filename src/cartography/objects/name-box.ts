import { announce, on } from '../../core/joints/announce'
import type { MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { askForText, commitTextInput } from '../../mapview/tools/text-input'
import { pushUndo } from '../../mapview/undo/history'
import { requestView } from '../../mapview/view/frame'
import { refusesTools } from '../../terrain/layer/locked'

/** Names a symbol, unless it has left the map meanwhile. */
function giveName(symbol: MapSymbol, name: string) {
  const layer = S.layers.find(({ symbols }) => symbols.includes(symbol))
  if (!layer || name === symbol.name) return
  pushUndo(layer)
  symbol.name = name
  announce('selection')
  requestView()
  toast(`符号名称已改为「${name}」`)
}

/** The symbol that was named last, and the box for it. */
let last: { symbol: MapSymbol; box: HTMLElement } | undefined

/** Asks for the name of a symbol or region below a place of the stage. */
export function showSymbolRename(symbol: MapSymbol, sx: number, sy: number) {
  if (refusesTools()) return
  const box = askForText(Math.max(4, sx - 40), sy + 16, {
    value: symbol.name,
    placeholder: '输入名称，回车确认',
    label: '名称',
    done: (name) => giveName(symbol, name),
    lend(name) {
      const before = symbol.name
      symbol.name = name
      return () => {
        symbol.name = before
      }
    },
  })
  last = { symbol, box }
}

/** The name box belongs to the selected symbol. */
export function startNameBox() {
  on('selection', () => {
    if (last?.box.isConnected && S.selObj?.ref !== last.symbol) commitTextInput()
  })
}

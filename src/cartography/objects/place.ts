import type { DropHandler } from '../../core/input/incoming'
import type { PointerHandler } from '../../core/input/input'
import { curLayer } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import type { Cell, MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { addLayer, leaveWaiting } from '../../mapview/hand/current-layer'
import { pointOf, takesMap } from '../../mapview/hand/pointer'
import { selectOnMap, setTool } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { refusesTools } from '../../terrain/layer/locked'
import type { SymbolItem } from '../symbols/item'
import { symGet, symTypeName } from '../symbols/symbol-library'
import { pinPreset } from './pin-style'

/** Puts a symbol of the library on the current layer, selected. Answers it. */
export function placeSymbol(id: string, { x, y }: Cell, name?: string): MapSymbol | undefined {
  const item = symGet(id)
  leaveWaiting()
  if (!item || refusesTools()) return undefined
  pushUndo()
  const layer = curLayer() ?? addLayer('标注')
  const { size, color } = pinPreset()
  const symbol = { sym: id, x, y, name: name ?? item.name, size, color }
  layer.symbols.push(symbol)
  // Nobody sets a symbol to see nothing of it.
  const type = symTypeName(symbol)
  if (layer.symOff?.[type] === false) layer.symOff = { ...layer.symOff, [type]: true }
  if (S.tool !== 'select') setTool('select')
  selectOnMap({ kind: 'sym', ref: symbol })
  return symbol
}

/** Takes a symbol in hand: the next press on the map puts it there. */
export function pickUp({ id, name }: SymbolItem) {
  S.symDrag = id
  tip(`已拿起「${name}」：在图上点一下即可放置`, 3600)
}

/** Puts what is in hand on the map. */
function putDown(event: MouseEvent) {
  const item = symGet(S.symDrag)
  S.symDrag = undefined
  if (!item || !placeSymbol(item.id, pointOf(event))) return
  const more = item.area ? '；该符号也可在符号库里点它选「面状区域」整块填充' : ''
  toast(`已放置「${item.name}」：单击改名，右键调标志 / 颜色 / 大小，拖动可移动${more}`, 3600)
}

/** A press on the map while a symbol is in hand. */
export const placingPointer: PointerHandler = {
  press(event) {
    if (!S.symDrag || isInClass() || !takesMap(event)) return false
    putDown(event)
    return true
  },
}

/** A symbol that was dragged here out of the library. */
export const symbolDrop: DropHandler = (event) => {
  if (!S.symDrag) return false
  if (!S.view3d) putDown(event)
  return true
}

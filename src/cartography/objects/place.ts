import type { DropHandler } from '../../core/input/incoming'
import { whereSeen } from '../../core/joints/commands'
import type { Wrapper } from '../../core/joints/operation'
import { curLayer } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import type { Cell, MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { addLayer, leaveWaiting } from '../../mapview/hand/current-layer'
import { pointOf, tapTool } from '../../mapview/hand/pointer'
import { selectOnMap, setTool } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { refusesTools } from '../../terrain/layer/locked'
import { tellMapOnly } from '../../terrain3d/pointer-3d'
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

/** The symbol that the tool "symbol" puts on the map. */
let inHand: SymbolItem | undefined

/** Takes a symbol in hand: the next press on the map puts it there. */
export function pickUp(item: SymbolItem) {
  setTool('symbol')
  if (S.tool !== 'symbol') return
  inHand = item
  tip(`已拿起「${item.name}」：在图上点一下即可放置`, 3600)
}

function putDown(item: SymbolItem, place: Cell) {
  if (!placeSymbol(item.id, place)) return
  // There nothing on the map can be taken hold of.
  if (isInClass()) return toast(`已放置「${item.name}」`)
  const more = item.area ? '；该符号也可在符号库里点它选「面状区域」整块填充' : ''
  toast(`已放置「${item.name}」：单击改名，右键调标志 / 颜色 / 大小，拖动可移动${more}`, 3600)
}

export const symbolTool = tapTool((place) => putDown(inHand!, place))

/**
 * The wrapper by which undo puts away what sets a single mark and has set none yet: it is what the user did
 * last.
 */
export const putAwayFirst: Wrapper<[], boolean> = (below) => () => {
  if (S.tool !== 'symbol' && S.tool !== 'pin') return below()
  const name = S.tool === 'pin' ? '地图钉' : inHand!.name
  setTool('select')
  toast(`已收起「${name}」`, 1500)
  return true
}

/** A symbol that was dragged here out of the library. */
export const symbolDrop: DropHandler = (event) => {
  const item = symGet(S.symDrag)
  if (!item) return false
  if (S.view3d) tellMapOnly()
  else whereSeen('map', () => putDown(item, pointOf(event)))
  return true
}

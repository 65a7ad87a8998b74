import { isInClass } from '../../core/state/mode'
import { tip } from '../../core/windows/messages'
import { type MapTool, tapTool } from '../../mapview/hand/pointer'
import { NEW_PIN } from './edits'
import { addElevMarkAt } from './heights'
import { pinPreset } from './pin-style'
import { placeSymbol, symbolTool } from './place'

const pinTool: MapTool = tapTool((place) => {
  if (!placeSymbol(pinPreset().sym, place, NEW_PIN)) return
  tip(isInClass() ? '地图钉已落下' : '地图钉已落下 —— 再单击一下这枚钉子就能改名', 3200)
})

/** What a press on the map does with the tools that set something on it. */
export const placingTools = {
  pin: pinTool,
  symbol: symbolTool,
  mark: tapTool(addElevMarkAt),
}

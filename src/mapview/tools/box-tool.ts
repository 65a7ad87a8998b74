import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import type { Box, Corners } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { syncBoxUI } from '../../terrain/cut/crop'
import { updatePanels } from '../../terrain/panels/status-panels'
import type { MapTool } from '../hand/pointer'
import { setTool } from '../hand/tools'
import { cornerLists, setCorner } from '../undo/corners'
import { request2d } from '../view/frame'

/** Pixels that each side of a box must have. */
const LEAST_SIDE = 8

/** The box as undo knows it: like a shape with one corner, until it is used or given up. */
let drawn: Corners<Box> | undefined
/** Undo has taken it away. */
let isAway = false

const isKnown = ({ pts }: Corners<Box>) => (isAway ? !S.boxSel : S.boxSel === pts[0])

function followSteps() {
  const [box] = drawn?.pts ?? []
  if (!drawn || !!box !== isAway) return
  isAway = !box
  S.boxSel = box
  syncBoxUI()
  updatePanels()
}

/** Takes the box that was drawn, and says how the terrain is cropped to it, unless it is too small. */
export function endBox(isLarge: boolean, more = '') {
  if (isLarge) {
    setTool('pan')
    isAway = false
    drawn = { pts: [], undone: [], page: S.layers }
    setCorner(drawn, S.boxSel!)
    // The button can be out of sight.
    const button = $('btnCrop').offsetWidth ? '点「② 裁剪到此区域」或' : ''
    tip(`已选定区域，${button}按回车就裁剪到这里${more}`, 3400)
  } else {
    S.boxSel = undefined
    toast('选区太小，请拖一个更大的矩形', 2200)
  }
  updatePanels()
}

/** Draws the box that the terrain can be cropped to. */
export const boxTool: MapTool = (press) => {
  const { boxSel } = S
  S.boxSel = { x0: press.x, y0: press.y, x1: press.x, y1: press.y }
  return {
    move({ x, y }) {
      S.boxSel = { x0: press.x, y0: press.y, x1: x, y1: y }
      syncBoxUI()
      request2d()
    },
    end({ sx, sy }) {
      endBox(Math.min(Math.abs(sx - press.sx), Math.abs(sy - press.sy)) >= LEAST_SIDE)
    },
    drop() {
      S.boxSel = boxSel
      syncBoxUI()
    },
  }
}

function pickBox() {
  if (!S.work) return toast('请先载入 DEM 数据', 2400)
  S.boxSel = undefined
  setTool('box')
  syncBoxUI()
  tip('已进入框选模式：在图上拖出矩形', 3200)
}

export function startBoxTool() {
  cornerLists.push(() => (drawn && isKnown(drawn) ? drawn : undefined))
  on('corners', followSteps)
  $('btnPickBox').addEventListener('click', pickBox)
}

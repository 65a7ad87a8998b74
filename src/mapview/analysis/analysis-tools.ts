/*
 * Lets the user place an observer and tint what it sees, and draw lines of sight, on the current
 * layer. A click with the observer tool goes to setObserver, which checks the place, stores it on
 * the layer and has the viewshed reckoned. A line of sight ends in losCompute by two ways: losLive
 * while an end is dragged, runLOS when the line is settled. startAnalysisTools ties the buttons to
 * all this.
 */
import { announce, on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import type { Segment } from '../../core/state/records'
import { type Layer, S, type Tool } from '../../core/state/state'
import { reason, tip, toast } from '../../core/windows/messages'
import { runBusy } from '../../core/work/busy'
import { heightAt } from '../../terrain/grid/sample-grid'
import { buildBase } from '../../terrain/ground/base-raster'
import { updateViewshed } from '../../terrain/layer/pipeline'
import { updatePanels } from '../../terrain/panels/status-panels'
import { pointTool } from '../hand/pointer'
import { setTool } from '../hand/tools'
import { lineTool } from '../tools/line-tool'
import { pushUndo } from '../undo/history'
import { draw2d, request2d } from '../view/frame'
import { reckonSight, sightWindow } from './sight-panel'

/** Shows on the button whether the current layer's viewshed is tinted. */
function markViewshed() {
  const button = $('btnViewshed')
  const isOn = !!S.viewshedOn
  button.classList.toggle('on', isOn)
  setText(button, isOn ? '隐藏通视范围' : '显示通视范围')
}

/**
 * The base raster is built before draw2d, so that the redraw comes after the change and not ahead
 * of it.
 */
function showViewshed(layer: Layer) {
  buildBase(layer)
  markViewshed()
  draw2d()
  updatePanels()
}

/** Reckons what the observer of the current layer sees. */
function refreshViewshed() {
  const layer = curLayer()
  if (!layer?.observer || !layer.work) return
  // If updateViewshed throws, showViewshed isn't reached, and the layer isn't redrawn from here.
  const look = () => {
    updateViewshed(layer)
    showViewshed(layer)
  }
  runBusy('计算通视范围…', look, '通视计算出错')
}

export function setObserver(x: number, y: number) {
  const layer = curLayer()
  if (!layer?.work) return
  // Places are counted in grid cells, and the far edges are outside: with 160 columns, 159.9
  // passes and 160 is refused.
  if (x < 0 || y < 0 || x >= layer.work.cols || y >= layer.work.rows) {
    toast('请在地图范围内设置观察点', 2400)
    return
  }
  if (Number.isNaN(heightAt(layer.contours?.grid ?? layer.work, x, y))) {
    toast('这里没有高程数据，换个位置设置观察点', 2400)
    return
  }
  // Comes after both checks, so that a refused click adds no undo step, and before the layer
  // changes.
  pushUndo()
  layer.observer = { x, y }
  layer.viewshedOn = true
  announce('viewshed')
  markViewshed()
  refreshViewshed()
  const where = S.view3d ? '二维图上的绿色' : '绿色'
  tip(`已设置观察点，${where}为可视范围`, 2400)
}

function clearViewshed() {
  const layer = curLayer()
  if (!layer?.observer) return
  pushUndo()
  // The observer goes together with its result. Without one, toggleViewshed asks for a new
  // observer and turns nothing on.
  layer.observer = undefined
  layer.viewshed = undefined
  layer.viewshedOn = false
  showViewshed(layer)
}

function toggleViewshed() {
  const layer = curLayer()
  if (!layer?.observer) {
    toast('请先点「设置观察点」，再在地图上点击一处', 3000)
    return
  }
  pushUndo()
  // Only the tint is switched. The observer and its viewshed stay, so nothing is reckoned anew.
  layer.viewshedOn = !layer.viewshedOn
  if (layer.viewshedOn) announce('viewshed')
  showViewshed(layer)
}

/** Reckons a line of sight on the current layer and shows it. False without terrain. */
function losCompute(line: Segment): boolean {
  const layer = curLayer()
  if (!layer?.work?.data) return false
  const { vsObsH: hA, vsTgtH: hB } = layer.settings
  // The heights at both ends are read from the layer's settings each time and put into a copy; the
  // drawn line itself isn't changed.
  reckonSight(layer, layer.work, { ...line, hA, hB })
  draw2d()
  sightWindow.open()
  return true
}

/** The same, with a message where the line can't be reckoned. */
export function runLOS(line: Segment): boolean {
  try {
    return losCompute(line)
  } catch (error) {
    toast(`通视计算出错：${reason(error)}`, 4000, true)
    return false
  }
}

/**
 * The newest line that waits for a frame; undefined while no frame is asked for. Of three moves
 * within one frame only the third is reckoned.
 */
let liveLine: Segment | undefined

/** Follows a dragged end, once a display frame. Where that has no height, the last line stays. */
function losLive(line: Segment) {
  const isWaiting = !!liveLine
  liveLine = line
  if (isWaiting) return
  requestAnimationFrame(() => {
    const newest = liveLine
    // Emptied ahead of the reckoning, so that an error can't leave it set: isWaiting would then
    // stay true, and no later move would ask for a frame.
    liveLine = undefined
    try {
      if (newest) losCompute(newest)
    } catch {
      // The release says it.
    }
  })
}

/** Draws a line of sight, or moves an end of it. */
export const losTool = lineTool({
  line: () => S.losLine,
  draft(line) {
    S.losPending = line
    request2d()
  },
  follow: losLive,
  settle(line, isNew) {
    // The settled line is reckoned once more by runLOS, because losLive hides its errors. The hint
    // comes only for a new line that succeeded.
    if (runLOS(line) && isNew) tip('通视线已生成；直接拖动 A / B 端点即可调整', 3400)
  },
  tooShort: '通视线太短了，请拖出更长的一条线',
  window: () => sightWindow,
})

export const observerTool = pointTool(({ x, y }) => setObserver(x, y))

function choose(tool: Tool, hint?: string) {
  setTool(tool)
  if (hint) tip(hint)
}

export function startAnalysisTools() {
  const actions: Record<string, () => void> = {
    btnToolObs: () => choose('observer', '已选「设置观察点」，在图上点击一处'),
    btnToolLos: () => choose('los'),
    btnViewshed: toggleViewshed,
    btnClearVs() {
      clearViewshed()
      toast('已清除通视范围')
    },
  }
  for (const [id, run] of Object.entries(actions)) $(id).addEventListener('click', run)
  // The button tells of the current layer, so it is marked again when one of these facts may have
  // changed that.
  for (const fact of ['layers', 'terrain', 'edit'] as const) on(fact, markViewshed)
}

/*
 * Carries a profile line from the map into the chart window and back. The tool, a flip or a
 * clearing writes the line to `S`; `reckonProfile` then derives the current layer's
 * `profileResult`, from which chart and texts are drawn. Zooming and pointing change only how that
 * result is shown. `startProfileWindow` has to run before the other functions, since it assigns
 * `profileWindow`.
 */
import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { type Layer, S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { setTool } from '../hand/tools'
import { lineTool } from '../tools/line-tool'
import { pushUndo } from '../undo/history'
import { draw2d, request2d } from '../view/frame'
import { type ChartWindow, chartWindow } from './chart-window'
import { computeProfile, profileGrid } from './profile'
import {
  drawPfChart,
  pfViewReset,
  pfYScale,
  pfZoomAt,
  placeInPlot,
  sampleAt,
} from './profile-chart'
import { writeProfile } from './profile-texts'

export let profileWindow: ChartWindow

/** Shows the profile as it is: texts and chart. */
function updateProfilePanel() {
  writeProfile()
  drawPfChart()
}

/**
 * Without a line or a grid, or when `computeProfile` refuses the line (0.5 m or shorter, or no
 * known height), the result becomes undefined, so an old one never outlives its line.
 */
function reckonProfile(layer: Layer) {
  const grid = layer.profile && profileGrid(layer)
  layer.profileResult = grid && layer.profile && computeProfile(grid, layer.profile)
}

/**
 * Reckons the current layer's profile, opens the window with it and draws the map; `fast` while an
 * end is being dragged.
 */
export function refreshProfile(fast = false) {
  const layer = curLayer()
  if (!layer) return
  reckonProfile(layer)
  profileWindow.open()
  if (fast) request2d()
  else draw2d()
}

function clearProfile() {
  if (!S.profile && !S.profilePend) return
  // The undo step is taken before the fields are emptied, and the check above keeps a clearing of
  // nothing from adding one.
  pushUndo()
  S.profile = undefined
  S.profilePend = undefined
  S.profileResult = undefined
  S.pfHover = undefined
  profileWindow.follow()
  draw2d()
}

/** Draws a profile line, or moves an end of it. */
export const profileTool = lineTool({
  line: () => S.profile,
  draft(line) {
    S.profilePend = line
    request2d()
  },
  follow(line) {
    S.profile = line
    refreshProfile(true)
  },
  settle(line, isNew) {
    S.profile = line
    // The hovered sample belongs to the former line's result.
    S.pfHover = undefined
    // Moving an end keeps the chart's zoom; only a new line starts from the full view.
    if (isNew) pfViewReset()
    refreshProfile()
    if (isNew) tip('剖面已生成；拖动 A / B 调整，滚轮可缩放曲线', 3600)
  },
  tooShort: '剖面线太短了，请拖出更长的一条线',
  // A function, because `profileWindow` is still unassigned when this module loads.
  window: () => profileWindow,
})

/** Projects and undo steps bring the line alone. */
function bringProfile(layer: Layer) {
  if (layer.profile && !layer.profileResult) reckonProfile(layer)
  return layer.profile && layer.profileResult
}

function flipProfile() {
  if (!S.profile) return toast('请先绘制剖面线', 2200)
  pushUndo()
  const { ax, ay, bx, by } = S.profile
  S.profile = { ax: bx, ay: by, bx: ax, by: ay }
  refreshProfile()
  tip('起点与终点已对调', 2000)
}

function togglePfPanel() {
  if (!S.profile) return toast('请先在图上拖出一条剖面线', 2400)
  if (profileWindow.isOpen()) profileWindow.close()
  else profileWindow.open()
}

function removeProfile() {
  if (!S.profile) return
  clearProfile()
  toast('已清除剖面线')
}

function chooseProfileTool() {
  setTool('profile')
  tip('已选「画剖面线」，在图上按住拖出一条线', 3400)
}

/** Changes how the chart is zoomed and shows it. */
function rezoom(change: () => void) {
  change()
  updateProfilePanel()
}

function zoomByWheel(event: WheelEvent) {
  if (!S.profileResult) return
  event.preventDefault()
  // With Shift held, some systems report the wheel as a sideways movement.
  const delta = event.deltaY || event.deltaX
  if (!delta) return
  const stretch = event.shiftKey || event.altKey
  // Only the direction counts, not the size of delta: -100 gives 1.22 ** 1 = 1.22, +100 gives 1.22
  // ** -1, about 0.82, so a notch back cancels a notch forth.
  const factor = (stretch ? 1.18 : 1.22) ** -Math.sign(delta)
  rezoom(() => (stretch ? pfYScale(factor) : pfZoomAt(placeInPlot(event), factor)))
}

/**
 * Called without an event, it clears the hovered sample; if there was none, nothing is redrawn.
 */
function pointAt(event?: PointerEvent) {
  if (!S.profileResult || (!event && !S.pfHover)) return
  S.pfHover = event && sampleAt(S.profileResult, placeInPlot(event))
  drawPfChart()
  request2d()
}

export function startProfileWindow() {
  const actions: Record<string, () => void> = {
    btnToolPf: chooseProfileTool,
    btnPfPanel: togglePfPanel,
    btnPfFlip: flipProfile,
    btnPfClear: removeProfile,
    // Buttons have no pointer to zoom around, so both use the fixed place 0.5, with reciprocal
    // factors.
    pfZoomIn: () => rezoom(() => pfZoomAt(0.5, 1.4)),
    pfZoomOut: () => rezoom(() => pfZoomAt(0.5, 1 / 1.4)),
    pfReset: () => rezoom(pfViewReset),
  }
  for (const [id, run] of Object.entries(actions)) $(id).addEventListener('click', run)
  // New terrain under a line gives another profile.
  on('terrain', (layer) => {
    // Only dropped here: `bringProfile` reckons it again when the window asks for it.
    layer.profileResult = undefined
  })
  profileWindow = chartWindow($('pfPanel'), {
    name: 'profile',
    tool: 'profile',
    line: 'profile',
    closed: 'pfClosed',
    resultOf: bringProfile,
    write: updateProfilePanel,
  })
  const chart = $('pfChart')
  new ResizeObserver(drawPfChart).observe(chart)
  // `zoomByWheel` calls `preventDefault`, which a passive listener would ignore.
  chart.addEventListener('wheel', zoomByWheel, { passive: false })
  chart.addEventListener('pointerdown', pointAt)
  chart.addEventListener('pointermove', pointAt)
  // Wrapped, so that the leave event isn't passed on and sampled as a position.
  chart.addEventListener('pointerleave', () => pointAt())
}

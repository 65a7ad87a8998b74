import { announce, on } from '../../core/joints/announce'
import { type Need, whereSeen } from '../../core/joints/commands'
import { operation } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { $ } from '../../core/markup/element'
import type { DEM } from '../../core/state/dem'
import { isInClass } from '../../core/state/mode'
import { S, type Tool, type ViewName } from '../../core/state/state'
import { dropTip } from '../../core/windows/messages'
import { resetMapView } from '../basemap/basemap'
import { draw2d, requestView } from '../view/frame'
import { mapModeOn, zoomAt } from '../view/view'
import { fitView } from './fits'
import { hitTests, type MapHit } from './hit-tests'
import { dropGesture, HANDS, ON_HEIGHTS } from './pointer'

/** Buttons outside the palette that are lit while their tool is active. */
const TOOL_BUTTONS: Record<string, Tool> = {
  btnPickBox: 'box',
  btnToolPf: 'profile',
  btnToolLos: 'los',
  btnToolObs: 'observer',
  btnMark: 'mark',
  btnEditObj: 'sel',
}

function markTool() {
  for (const button of document.querySelectorAll<HTMLElement>('#toolGrid [data-tool]')) {
    button.classList.toggle('on', button.dataset.tool === S.tool)
  }
  for (const [id, tool] of Object.entries(TOOL_BUTTONS)) {
    $(id).classList.toggle('on', tool === S.tool)
  }
  // Only these classes change: rewriting the whole list restyles everything on the stage.
  const { classList } = $('stage')
  const now = `tool-${S.tool}`
  for (const name of [...classList]) {
    if (name.startsWith('tool-') && name !== now) classList.remove(name)
  }
  classList.add(now)
}

/** Drops every selection. The folders that own one add theirs. */
export const clearAllSel = operation(() => selectOnMap())

/** Selects a thing on the map, and nothing else anywhere; without one, drops what is selected there. */
export function selectOnMap(hit?: MapHit) {
  if (hit) clearAllSel()
  S.selObj = hit ?? null
  announce('selection')
  requestView()
}

/** New terrain in a layer replaces what was drawn there, and with it what is selected. */
export const selectNothingBefore = (below: (dem: DEM) => void) => (dem: DEM) => {
  selectOnMap()
  below(dem)
}

/** Takes away what is selected on the map. False when nothing is, or when it has to stay. */
export function removeSelected(): boolean {
  const { selObj } = S
  const test = selObj && hitTests.find(({ kind }) => kind === selObj.kind)
  if (!selObj || !test?.remove) return false
  if (test.remove(selObj) !== false) selectOnMap()
  return true
}

function needOf(tool: Tool): Need | undefined {
  if (HANDS.includes(tool)) return undefined
  return ON_HEIGHTS.includes(tool) ? 'terrain' : 'map'
}

function takeUp(tool: Tool) {
  dropGesture()
  // The last one told how to use the tool that was in hand.
  if (tool !== S.tool) dropTip()
  S.tool = tool
  S.losPending = undefined
  S.profilePend = undefined
  markTool()
  clearAllSel()
  announce('tool')
  draw2d()
}

/** Makes a tool the active one. What another was drawing is given up. */
export const setTool = operation((tool: Tool) => whereSeen(needOf(tool), () => takeUp(tool)))

/** Gives these tools up when one of them is active: the next press moves the map again. */
export function endTools(...tools: Tool[]) {
  if (tools.includes(S.tool)) setTool('pan')
}

/**
 * Makes another view the one shown, without drawing it. The folders that own one prepare it in a wrapper,
 * before the call goes on, and tidy up after it.
 */
export const switchView = operation((view: ViewName) => {
  S.shown = view
  $('stage').classList.toggle('view3d', S.view3d)
  $('stage').classList.toggle('map-mode', S.mapMode)
  clearAllSel()
  announce('view')
})

/** Shows another view because somebody has asked for it, not because a page is seen so. */
export const setView = operation((view: ViewName) => {
  switchView(view)
  redraw()
})

function choosePaletteTool(event: Event) {
  const button = (event.target as Element).closest<HTMLElement>('[data-tool]')
  const tool = button?.dataset.tool as Tool | undefined
  // Many take up the pin before each mark, in hand or not.
  const isPutAway = tool === S.tool && tool !== 'pin'
  if (tool) setTool(isPutAway ? 'mouse' : tool)
}

const ZOOM_STEP = 1.3

/** Fits the terrain into the stage; without any the map goes back to where it opens. */
function fitStage() {
  if (!mapModeOn()) return fitView()
  resetMapView()
  redraw()
}

function zoomCentre(factor: number) {
  const { clientWidth, clientHeight } = $('cv2d')
  zoomAt(clientWidth / 2, clientHeight / 2, factor)
}

export function startTools() {
  // What was meant for the preparation isn't in hand before a class, nor there what a page has no use for: the
  // next Escape would be spent on it.
  const putAway = () => HANDS.includes(S.tool) || setTool('pan')
  on('mode', putAway)
  on('page', () => isInClass() && S.mapHidden && putAway())
  $('toolGrid').addEventListener('click', choosePaletteTool)
  $('btnZoomIn').addEventListener('click', () => zoomCentre(ZOOM_STEP))
  $('btnZoomOut').addEventListener('click', () => zoomCentre(1 / ZOOM_STEP))
  $('btnFit').addEventListener('click', fitStage)
}

import { holdsCtrl, isButton, type KeyHandler, stepAsked } from '../core/input/input'
import { $ } from '../core/markup/element'
import { toggleFullScreen } from '../core/markup/full-screen'
import { hasPanels } from '../core/state/mode'
import { S, type Tool } from '../core/state/state'
import { tip } from '../core/windows/messages'
import { type Side, toggleSide } from '../core/windows/sides'
import { cropToSelection } from '../terrain/cut/crop'
import { updatePanels } from '../terrain/panels/status-panels'
import { dropGesture, HANDS, isMapHeld } from './hand/pointer'
import { clearAllSel, removeSelected, setTool } from './hand/tools'
import { exportPNG } from './pictures/export-png'
import { redoStep, undoStep } from './undo/history'
import { draw2d } from './view/frame'

/** Undo and redo, ahead of all other keys but those typed into a field. */
export const undoKeys: KeyHandler = {
  key(event) {
    const step = stepAsked(event)
    if (step === 'undo') undoStep()
    else if (step === 'redo') redoStep()
    return !!step
  },
}

/** The tool that a letter chooses, and its name for the user. */
export const KEYTOOL: Record<string, [tool: Tool, name: string]> = {
  v: ['select', '选择'],
  h: ['pan', '平移'],
  b: ['box', '裁切（框选区域）'],
  q: ['query', '高程查询'],
  o: ['observer', '设置观察点'],
  k: ['los', '通视线'],
  f: ['profile', '剖面线'],
  p: ['draw', '画笔'],
  l: ['line', '直线'],
  a: ['arrow', '箭头'],
  e: ['ellipse', '椭圆'],
  r: ['route', '路线批注'],
  t: ['text', '文字'],
  d: ['erase', '删除标注'],
}

/** The view that a digit shows, where the view switch offers it. */
const KEYVIEW: Record<string, string> = { '1': '2d', '2': '3d', '3': 'map' }

const KEYSIDE: Record<string, Side> = { '[': 'left', ']': 'right' }

function chooseTool(key: string): boolean {
  const choice = KEYTOOL[key]
  if (!choice || !hasPanels()) return false
  const [tool, name] = choice
  setTool(tool)
  if (S.tool === tool) tip(`工具：${name}`)
  return true
}

function chooseView(key: string): boolean {
  const view = KEYVIEW[key]
  const button = document.querySelector<HTMLElement>(`#viewSwitch [data-view="${view}"]`)
  button?.click()
  return !!button
}

function foldPanel(key: string): boolean {
  const side = KEYSIDE[key]
  if (side) toggleSide(side)
  return !!side
}

/** Drops what is being drawn or selected on the map; with nothing left to drop, the tool. */
function dropPending(): boolean {
  const isDropped = dropGesture() || !!S.boxSel || !!S.selObj
  S.boxSel = undefined
  clearAllSel()
  if (!isDropped && !HANDS.includes(S.tool)) setTool('pan')
  draw2d()
  updatePanels()
  return true
}

/** Escape gives up what is being drawn before it closes any window: its tool may belong to one. */
export const drawingKeys: KeyHandler = {
  key: ({ key }) => key === 'Escape' && isMapHeld() && dropPending(),
}

function runShortcut(key: string): boolean {
  if (key === 'e') exportPNG()
  else if (key === 'o') $('fileInput').click()
  else return false
  return true
}

/** The shortcuts of the workbench that no one else has taken. */
export const mapKeys: KeyHandler = {
  key(event) {
    const key = event.key.toLowerCase()
    if (key === 'f11') toggleFullScreen()
    else if (holdsCtrl(event)) return runShortcut(key)
    else if (event.altKey) return false
    else if (key === 'enter') return !isButton(event.target) && !!S.boxSel && cropToSelection()
    else if (key === 'delete' || key === 'backspace') return removeSelected()
    else if (key === 'escape') return dropPending()
    else return chooseTool(key) || chooseView(key) || foldPanel(key)
    return true
  },
}

import dockSvg from 'lucide-static/icons/panel-left.svg?raw'
import floatSvg from 'lucide-static/icons/picture-in-picture-2.svg?raw'
import { announce, on } from '../core/joints/announce'
import { openDataWindow } from '../core/joints/data-window'
import { $, h, setAttr } from '../core/markup/element'
import { iconButton } from '../core/markup/markup'
import { S, type Tool } from '../core/state/state'
import { tip } from '../core/windows/messages'
import { onDrag } from '../core/windows/movable'
import { type FloatingWindow, floatingWindow } from '../core/windows/windows'
import { HANDS } from './hand/pointer'
import { endTools, setTool } from './hand/tools'

/** The tools whose controls have a window, with its title. */
const TW_NAMES = {
  pf: '地形剖面',
  los: '通视分析',
  box: '区域框选与裁剪',
  anno: '标注绘制',
}

export type ToolWindow = keyof typeof TW_NAMES

/** What is drawn with each window's controls. */
const TOOLS: Record<ToolWindow, Tool[]> = {
  pf: ['profile'],
  los: ['los', 'observer'],
  box: ['box'],
  anno: ['draw', 'line', 'arrow', 'rect', 'ellipse', 'text', 'erase'],
}

/** Whether there is nothing yet that the window's controls could work on. */
const ASKS_FOR_LINE: Record<ToolWindow, () => boolean> = {
  pf: () => !S.profile,
  los: () => !S.losLine && !S.observer,
  box: () => !S.boxSel,
  anno: () => false,
}

/** The one window in which they open, and the tool that it shows, if any. */
let toolWindow: FloatingWindow
let shown: ToolWindow | undefined

export function isToolOpen(name: ToolWindow, floating: boolean): boolean {
  return shown === name && toolWindow.isDocked() !== floating
}

/** Lights the side buttons of the tool that is active and of the window that is open. */
function markSideTools() {
  const isHand = !shown && (S.tool === 'select' || S.tool === 'pan')
  for (const button of $('stGrid').querySelectorAll<HTMLElement>('[data-tool]:not([data-act])')) {
    const { tool } = button.dataset
    const isOn = tool === 'pointer' ? isHand : tool === shown
    button.classList.toggle('on', isOn)
    setAttr(button, 'aria-pressed', String(isOn))
  }
}

function show(name?: ToolWindow) {
  shown = name
  for (const page of document.querySelectorAll<HTMLElement>('.twb-page')) {
    page.classList.toggle('on', page.dataset.tw === name)
  }
}

/** Takes the tool in hand whose window opens, unless there is something to look at first. */
function beginTool(name: ToolWindow) {
  if (TOOLS[name].includes(S.tool)) return
  if (ASKS_FOR_LINE[name]()) setTool(TOOLS[name][0])
  else if (!HANDS.includes(S.tool)) setTool('pan')
}

/** Opens the window of a tool: floating over the stage, or docked in the data window of tools. */
export function openTool(name: ToolWindow, floating: boolean) {
  const isNew = shown !== name
  show(name)
  toolWindow.dock(floating ? undefined : $('dockTools'))
  toolWindow.open()
  if (!floating) openDataWindow('tools')
  // The buttons also show where it is.
  announce('tool')
  if (!isNew) return
  toolWindow.makeWay()
  beginTool(name)
  const place = floating ? '独立小窗，可拖动' : '已嵌入左侧栏，拖动头栏可弹出'
  tip(`已打开「${TW_NAMES[name]}」工具（${place}；再次点击收起）`, 2400)
}

export function closeTool() {
  if (!shown) return
  const tools = TOOLS[shown]
  toolWindow.close()
  show()
  announce('tool')
  endTools(...tools)
}

/** Opens a window in one of its two places, or closes it when it is open there. */
export function toggleTool(name: ToolWindow, floating: boolean) {
  if (isToolOpen(name, floating)) closeTool()
  else openTool(name, floating)
}

/** Pixels that a docked head is dragged before its window comes out. */
const PULL = 6

/** Lets the user pull a docked window out by its head. */
function pullOut(press: PointerEvent) {
  const isHeld = toolWindow.isDocked() && (press.target as Element).closest('.window-head')
  if (!isHeld || !shown) return undefined
  const name = shown
  return ({ clientX, clientY }: PointerEvent) => {
    const way = Math.hypot(clientX - press.clientX, clientY - press.clientY)
    if (toolWindow.isDocked() && way <= PULL) return
    if (toolWindow.isDocked()) openTool(name, true)
    toolWindow.moveTo(clientX - $('toolWin').offsetWidth / 2, clientY - 14)
  }
}

/** Gives a page the head that its window has while it is shown. */
function headPage(page: HTMLElement) {
  const name = page.dataset.tw as ToolWindow
  const move = (floating: boolean) => ({
    class: `icon-btn window-dock ${floating ? 'tw-float' : 'tw-dock'}`,
    onclick: () => openTool(name, floating),
  })
  const head = h(
    'header',
    { class: 'window-head' },
    TW_NAMES[name],
    iconButton('嵌入左侧栏', dockSvg, move(false)),
    iconButton('弹出为独立小窗', floatSvg, move(true)),
  )
  setAttr(page, 'aria-label', TW_NAMES[name])
  page.prepend(head)
}

function pressSideTool(event: MouseEvent) {
  const button = (event.target as Element).closest<HTMLElement>('[data-tool]:not([data-act])')
  const tool = button?.dataset.tool
  if (!tool) return
  if (tool !== 'pointer') {
    if (event.type === 'click') toggleTool(tool as ToolWindow, false)
    else openTool(tool as ToolWindow, true)
  } else if (event.type === 'click') {
    setTool('select')
    tip('已切回鼠标：只做选择与平移，不会误画、误放', 2400)
  }
}

export function startToolWindows() {
  for (const page of document.querySelectorAll<HTMLElement>('.twb-page')) headPage(page)
  $('stGrid').addEventListener('click', pressSideTool)
  $('stGrid').addEventListener('dblclick', pressSideTool)
  toolWindow = floatingWindow($('toolWin'), { name: 'tools', scrolls: true, closed: closeTool })
  onDrag($('toolWin'), pullOut)
  on('tool', markSideTools)
  // A class begins with nothing over its page.
  on('mode', closeTool)
  markSideTools()
}

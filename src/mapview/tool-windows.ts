import './tool-windows.css'
import dockSvg from 'lucide-static/icons/panel-left.svg?raw'
import floatSvg from 'lucide-static/icons/picture-in-picture-2.svg?raw'
import closeSvg from 'lucide-static/icons/x.svg?raw'
import { announce, on } from '../core/announce'
import { openDataWindow } from '../core/data-window'
import { $, h, setAttr } from '../core/element'
import { closesOnEscape } from '../core/escape'
import { iconButton } from '../core/markup'
import { tip, toast } from '../core/messages'
import { onDrag, placeWindow } from '../core/movable'
import { S } from '../core/state'
import { setTool } from './tools'

/** The tools whose controls have a window, with its title. */
const TW_NAMES = {
  pf: '地形剖面',
  los: '通视分析',
  box: '区域框选与裁剪',
  anno: '标注绘制',
}

export type ToolWindow = keyof typeof TW_NAMES

/** The tool window that is open, if any, and whether it floats over the stage. */
let open: ToolWindow | undefined
let floats = false
let forget = () => {}

export function isToolOpen(name: ToolWindow, floating: boolean): boolean {
  return open === name && floats === floating
}

const pageOf = (name: ToolWindow) =>
  document.querySelector<HTMLElement>(`.twb-page[data-tw="${name}"]`)!

/** Lights the side buttons of the tool that is active and of the window that is open. */
function markSideTools() {
  const isHand = !open && (S.tool === 'select' || S.tool === 'pan')
  for (const button of $('stGrid').querySelectorAll<HTMLElement>('[data-tool]:not([data-act])')) {
    const { tool } = button.dataset
    const isOn = tool === 'pointer' ? isHand : tool === open
    button.classList.toggle('on', isOn)
    setAttr(button, 'aria-pressed', String(isOn))
  }
}

function render() {
  for (const page of document.querySelectorAll<HTMLElement>('.twb-page')) {
    page.classList.toggle('on', page.dataset.tw === open)
  }
  $('toolWin').classList.toggle('show', !!open && floats)
  announce('tool')
}

let isPlaced = false

/**
 * The window first stands in the upper left corner of the stage, above the page where it can; then
 * where the user has put it, as far as its size leaves room.
 */
function placeFloating() {
  const { left, top } = isPlaced ? $('toolWin').getBoundingClientRect() : corner()
  isPlaced = true
  placeWindow($('toolWin'), left, top)
}

function corner() {
  const { left, top } = $('stage').getBoundingClientRect()
  return { left: left + 8, top: top + 6 }
}

/** Opens the window of a tool: floating over the stage, or docked in the data window of tools. */
export function openTool(name: ToolWindow, floating: boolean) {
  const isNew = open !== name
  const page = pageOf(name)
  forget()
  $(floating ? 'toolWin' : 'dockTools').append(page)
  open = name
  floats = floating
  render()
  if (floating) {
    placeFloating()
    forget = closesOnEscape($('toolWin'), closeTool)
  } else openDataWindow('tools')
  if (!isNew) return
  const place = floating ? '独立小窗，可拖动' : '已嵌入左侧栏，拖动头栏可弹出'
  toast(`已打开「${TW_NAMES[name]}」工具（${place}；再次点击收起）`, 2400)
}

export function closeTool() {
  if (!open) return
  forget()
  open = undefined
  render()
}

/** Opens a window in one of its two places, or closes it when it is open there. */
export function toggleTool(name: ToolWindow, floating: boolean) {
  if (isToolOpen(name, floating)) closeTool()
  else openTool(name, floating)
}

/** Pixels that a docked head is dragged before its window comes out. */
const PULL = 6

/** Moves the floating window by the head of its page, and pulls a docked page out. */
function letPull(page: HTMLElement, head: HTMLElement) {
  const name = page.dataset.tw as ToolWindow
  onDrag(head, (press) => {
    const panel = $('toolWin')
    const box = page.getBoundingClientRect()
    let dx = press.clientX - box.left
    const dy = press.clientY - box.top
    return (at) => {
      if (!floats) {
        if (Math.hypot(at.clientX - press.clientX, at.clientY - press.clientY) <= PULL) return
        isPlaced = true
        openTool(name, true)
        dx = panel.offsetWidth / 2
      }
      placeWindow(panel, at.clientX - dx, at.clientY - dy)
    }
  })
}

/** Gives a page the head that it has in both places. */
function headPage(page: HTMLElement) {
  const name = page.dataset.tw as ToolWindow
  const move = (floating: boolean) => ({
    class: `icon-btn ${floating ? 'tw-float' : 'tw-dock'}`,
    onclick: () => openTool(name, floating),
  })
  const head = h(
    'header',
    { class: 'window-head' },
    TW_NAMES[name],
    iconButton('嵌入左侧栏', dockSvg, move(false)),
    iconButton('弹出为独立小窗', floatSvg, move(true)),
    iconButton('关闭', closeSvg, { onclick: closeTool }),
  )
  setAttr(page, 'aria-label', TW_NAMES[name])
  page.prepend(head)
  letPull(page, head)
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
  window.addEventListener('resize', () => {
    if (open && floats) placeFloating()
  })
  on('tool', markSideTools)
  // A class begins with nothing over its page.
  on('mode', closeTool)
  markSideTools()
}

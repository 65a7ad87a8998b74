import sizeSvg from 'lucide-static/icons/maximize-2.svg?raw'
import dockSvg from 'lucide-static/icons/panel-right.svg?raw'
import closeSvg from 'lucide-static/icons/x.svg?raw'
import { keep, keptRecord } from '../basics/keep'
import { deb } from '../basics/timing'
import { closesOnEscape } from '../input/escape'
import { announce, on } from '../joints/announce'
import { $, h, setAttr } from '../markup/element'
import { icon } from '../markup/markup'
import { isInClass } from '../state/mode'
import { findRoom, findRoomForChart, freeBars, roomToGrow } from './free-place'
import { dropTip } from './messages'
import { onDrag, placeOnScreen, placeWindow, unplace } from './movable'
import { foldSide, isFolded } from './sides'

/*
 * `floatingWindow` makes a `window` of the markup movable and remembers its place, `placeBeside` puts a bar
 * beside what it belongs to, `openPopup` lays down a small box that the next press elsewhere takes away.
 * What waits for an answer or fills the screen opens through `openDialog`. Windows open where they hide
 * least of what `in-sight.ts` lists.
 */

interface Options {
  /** With a name its place outlives the program. */
  name?: string
  /** It can stand at the top of the right column, too, and comes back there at the next start. */
  docks?: boolean
  /** Its content scrolls: when that grows it stays where it is, and `--room` is the height that it may have. */
  scrolls?: boolean
  /** It has the chart of a line on the page, and hides as little of that as it can. */
  isChart?: boolean
  /** The user has closed it. `close` doesn't call this. */
  closed?(): void
}

export interface FloatingWindow {
  isOpen(): boolean
  /** Shows it in front of the others: where the user has left it, else where there is room. */
  open(): void
  close(): void
  /** Makes an enlarged one small again, before Escape closes it. False when it is small. */
  shrink(): boolean
  /** Puts it where the pointer has it, in pixels of the screen. */
  moveTo(left: number, top: number): void
  /** Lays it into a column; without one it floats again. */
  dock(column?: Element): void
  isDocked(): boolean
  /** What must stay in sight is elsewhere now: makes way, unless the user has put it where it is. */
  makeWay(): void
}

/** What the user has made of a window, in pixels of the box it floats in. Absent: untouched. */
interface Place {
  left?: number
  top?: number
  width?: number
  height?: number
  isDocked?: boolean
}

interface Floating extends Options {
  panel: HTMLElement
  /** The box it floats in while it isn't docked. Dialogs don't need it. */
  home: Element | null
  place: Place
  /** Escape no longer closes it. */
  forget(): void
}

const keyOf = (name: string) => `tolvane.window.${name}`

function readPlace(name?: string): Place {
  const place = name ? keptRecord<Place>(keyOf(name)) : {}
  const isSound = (['left', 'top', 'width', 'height'] as const).every(
    (side) => place[side] === undefined || Number.isFinite(place[side]),
  )
  return isSound ? place : {}
}

function keepPlace(state: Floating, change: Place) {
  Object.assign(state.place, change)
  if (state.name) keep(keyOf(state.name), JSON.stringify(state.place))
}

/** The windows that were used last, the front one at the end. */
let stack: HTMLElement[] = []

function toFront(panel: HTMLElement) {
  stack = [...stack.filter((other) => other !== panel && other.isConnected), panel]
  stack.forEach((window, level) => {
    window.style.zIndex = `calc(var(--z-window) + ${level})`
  })
}

const has = (name: string, { panel }: Floating) => panel.classList.contains(name)
/** In the column that the user has folded it isn't. */
const isOpen = (state: Floating) =>
  has('show', state) && !(state.docks && has('docked', state) && isFolded('right'))
const isFree = (state: Floating) => !has('docked', state) && !has('max', state)

/** Pixels that a window that scrolls may always be high. */
const SCROLLED = 260

/** Lets a window that scrolls be as high as it can where it is. */
function letGrow(state: Floating) {
  const { panel, scrolls } = state
  if (!scrolls || !panel.offsetWidth || !isFree(state)) return
  const allow = (height: number) => panel.style.setProperty('--room', `${height}px`)
  allow(SCROLLED)
  allow(roomToGrow(panel, $('stage'), SCROLLED))
}

/** Puts it where the user has left it, as far as the room allows, else where it hides least. */
function settle(state: Floating) {
  const { panel, place, scrolls, isChart } = state
  if (!panel.offsetWidth || !isFree(state)) return
  const room = $('stage')
  if (place.width) panel.style.width = `${place.width}px`
  if (place.height) panel.style.height = `${place.height}px`
  if (scrolls) panel.style.setProperty('--room', `${SCROLLED}px`)
  if (place.left !== undefined) {
    placeWindow(panel, place.left, place.top ?? 0)
    freeBars(panel, room)
  } else if (has('show', state)) {
    if (isChart) findRoomForChart(panel, room)
    else findRoom(panel, room, scrolls ? SCROLLED : 0)
  }
  letGrow(state)
  announce('windows')
}

function moveTo(state: Floating, left: number, top: number) {
  const { panel } = state
  placeOnScreen(panel, left, top)
  keepPlace(state, { left: panel.offsetLeft, top: panel.offsetTop })
}

function close(state: Floating) {
  state.forget()
  state.panel.classList.remove('show')
  announce('windows')
}

function closeByUser(state: Floating) {
  close(state)
  state.closed?.()
}

function turnSize(state: Floating) {
  state.panel.classList.toggle('max')
  settle(state)
}

function shrink(state: Floating): boolean {
  const isLarge = has('max', state)
  if (isLarge) turnSize(state)
  return isLarge
}

function hearEscape(state: Floating) {
  state.forget = closesOnEscape(state.panel, () => {
    if (shrink(state)) hearEscape(state)
    else closeByUser(state)
  })
}

function open(state: Floating) {
  const { panel } = state
  const wasOpen = has('show', state)
  panel.classList.add('show')
  if (!wasOpen) dropTip()
  if (has('docked', state)) {
    if (state.docks && isFolded('right')) foldSide('right', false)
    announce('windows')
    return
  }
  toFront(panel)
  state.forget()
  hearEscape(state)
  if (wasOpen) return
  unplace(panel)
  settle(state)
}

function dock(state: Floating, column?: Element) {
  const { panel } = state
  const host = column ?? state.home
  if (!host || panel.parentElement === host) return
  const wasOpen = isOpen(state)
  close(state)
  panel.classList.toggle('docked', !!column)
  panel.classList.remove('max')
  host.prepend(panel)
  if (wasOpen) open(state)
}

/** Lays it where the user wants it. In class the column is away. */
function dockAsChosen(state: Floating) {
  dock(state, state.place.isDocked && !isInClass() ? $('rightDock') : undefined)
}

/** A part of the window that its markup brings along, or a new one. It comes last. */
function partOf(host: HTMLElement, name: string, tag: 'button' | 'span', title: string) {
  const part = host.appendChild(host.querySelector<HTMLElement>(`.${name}`) ?? h(tag))
  part.classList.add(name)
  setAttr(part, 'title', title)
  return part
}

function headButton(head: HTMLElement, name: string, title: string, svg: string, run: () => void) {
  const button = partOf(head, name, 'button', title)
  button.classList.add('icon-btn')
  setAttr(button, 'type', 'button')
  setAttr(button, 'aria-label', title)
  button.append(icon(svg))
  button.addEventListener('click', run)
}

/** Adds the buttons in the order in which they stand, and Tab reaches them. */
function fillHead(state: Floating, head: HTMLElement) {
  if (state.docks) {
    headButton(head, 'window-dock', '嵌入右侧栏目最上方（再点一次回到浮动）', dockSvg, () => {
      keepPlace(state, { isDocked: !has('docked', state) })
      dockAsChosen(state)
    })
  }
  headButton(head, 'window-max', '最大化 / 还原窗口', sizeSvg, () => turnSize(state))
  headButton(head, 'window-close', '关闭窗口', closeSvg, () => closeByUser(state))
}

function letMove(state: Floating) {
  onDrag(state.panel, (press) => {
    if (!(press.target as Element).closest('.window-head') || !isFree(state)) return undefined
    const { left, top } = state.panel.getBoundingClientRect()
    const [dx, dy] = [left - press.clientX, top - press.clientY]
    return ({ clientX, clientY }) => moveTo(state, clientX + dx, clientY + dy)
  })
}

function letResize(state: Floating) {
  const { panel } = state
  onDrag(partOf(panel, 'window-grip', 'span', '拖动调整窗口大小'), (press) => {
    const { offsetWidth, offsetHeight } = panel
    const { left, top } = panel.getBoundingClientRect()
    moveTo(state, left, top)
    return ({ clientX, clientY }) => {
      panel.style.width = `${Math.round(offsetWidth + clientX - press.clientX)}px`
      panel.style.height = `${Math.round(offsetHeight + clientY - press.clientY)}px`
      keepPlace(state, { width: panel.offsetWidth, height: panel.offsetHeight })
    }
  })
}

/**
 * Makes a floating window of a `window` with its `window-head`: moved by its head, resized at its
 * corner, full screen by a button, closed by Escape. It stays in the box around it.
 */
export function floatingWindow(panel: HTMLElement, options: Options = {}): FloatingWindow {
  const home = panel.parentElement
  const place = readPlace(options.name)
  const state: Floating = { ...options, panel, home, place, forget() {} }
  for (const head of panel.querySelectorAll<HTMLElement>('.window-head')) fillHead(state, head)
  letMove(state)
  letResize(state)
  panel.addEventListener('pointerdown', () => has('show', state) && toFront(panel), true)
  const resettle = () => settle(state)
  const sizes = new ResizeObserver((changes) => {
    // Where it stands there is room for what it shows next.
    const isGrown = options.scrolls && changes.every(({ target }) => target === panel)
    if (isGrown && place.left === undefined) letGrow(state)
    else settle(state)
  })
  for (const box of [panel, $('stage')]) if (box) sizes.observe(box)
  on('bars', resettle)
  // By the next frame the page is there with its map.
  const later = () => requestAnimationFrame(resettle)
  for (const fact of ['page', 'mode', 'view'] as const) on(fact, later)
  on('frame size', deb(resettle, 120))
  if (options.docks) {
    on('mode', () => dockAsChosen(state))
    dockAsChosen(state)
    if (has('docked', state)) open(state)
  }
  return {
    isOpen: () => isOpen(state),
    open: () => open(state),
    close: () => close(state),
    shrink: () => shrink(state),
    moveTo: (left, top) => moveTo(state, left, top),
    dock: (column) => dock(state, column),
    isDocked: () => has('docked', state),
    makeWay: resettle,
  }
}

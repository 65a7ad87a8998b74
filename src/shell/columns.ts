import { keep, kept, keptRecord } from '../core/basics/keep'
import { clamp } from '../core/basics/numbers'
import { on } from '../core/joints/announce'
import { $, h } from '../core/markup/element'
import { isInClass } from '../core/state/mode'
import { onDrag } from '../core/windows/movable'
import { foldSide, isFolded, RIGHT_KEY, type Side, toggleSide } from '../core/windows/sides'
import { LESSON } from '../lesson/records/state'

const WIDTHS_KEY = 'tolvane.ppt.w'
/** Below this window width the right column starts folded, until the user has folded it once. */
const NARROW = 1120

/** Limits of the widths below, in px. The widths that the columns start with stand in the style sheet. */
const LIMITS = { l: [190, 460], d: [306, 460], r: [210, 460] } as const

/** Widths that the user gave: rail with slides, rail with data, right column. Absent: the default. */
interface Widths {
  l?: number
  d?: number
  r?: number
}

let widths: Widths = {}

const VARIABLES = { l: '--rail', d: '--rail-data', r: '--right' }

function limited(name: keyof Widths, width?: number): number | undefined {
  const [low, high] = LIMITS[name]
  return width && Number.isFinite(width) ? clamp(Math.round(width), low, high) : undefined
}

function readWidths(): Widths {
  const { l, d, r } = keptRecord<Widths>(WIDTHS_KEY)
  return { l: limited('l', l), d: limited('d', d), r: limited('r', r) }
}

function applyWidths() {
  for (const name of ['l', 'd', 'r'] as const) {
    const width = widths[name]
    $('main').style.setProperty(VARIABLES[name], width ? `${width}px` : '')
  }
}

function isRailTab(name: string): boolean {
  return !!document.querySelector(`#leftRail [data-lr="${name}"].on`)
}

function turnRail(name: string) {
  const rail = $('leftRail')
  for (const tab of rail.querySelectorAll<HTMLElement>('[data-lr]')) {
    tab.classList.toggle('on', tab.dataset.lr === name)
  }
  const panes = { slides: 'lrSlides', data: 'lrDataFrame', outline: 'lrOutline' }
  for (const [tab, id] of Object.entries(panes)) $(id).classList.toggle('on', tab === name)
  rail.classList.toggle('df-open', name === 'data')
}

/** The tab of the rail while a lesson is prepared: its pages, until somebody asks for another one there. */
let tabOfLesson = 'slides'

/** Shows a tab of the left rail, `slides`, `data` or `outline`, and unfolds the rail for it. */
export function showRailTab(name: string) {
  if (!LESSON.mapEntry && !isInClass()) tabOfLesson = name
  turnRail(name)
  if (isFolded('left')) foldSide('left', false)
}

/** The map workspace has no pages. Whoever comes from there, or from a class, finds the tab of before. */
function followMode() {
  if (LESSON.mapEntry) turnRail('data')
  else if (LESSON.mode === 'prep') turnRail(tabOfLesson)
  turnRight()
}

/** The tab of the right column that was asked for, by its `data-rrt`. */
let rightTab = 'layers'

/** Objects are only edited while a lesson is prepared: at other times the column has the layers alone. */
function turnRight() {
  const name = LESSON.mode === 'prep' ? rightTab : 'layers'
  for (const part of $('right').querySelectorAll<HTMLElement>('[data-rrt]')) {
    part.classList.toggle('on', part.dataset.rrt === name)
  }
}

function showRightTab(name: string) {
  if (LESSON.mode === 'prep') rightTab = name
  turnRight()
}

/** Which of the stored widths a grip sets now. */
function widthName(side: Side): keyof Widths {
  if (side === 'right') return 'r'
  return isRailTab('data') ? 'd' : 'l'
}

function setWidth(side: Side, width?: number) {
  const name = widthName(side)
  widths[name] = limited(name, width)
  applyWidths()
  keep(WIDTHS_KEY, JSON.stringify(widths))
}

function makeGrip(side: Side): HTMLElement {
  const column = $(side === 'left' ? 'leftRail' : 'right')
  const title = '拖动调整宽度，双击恢复默认'
  const outward = side === 'left' ? 1 : -1
  const grip = h('div', {
    class: 'col-grip',
    'data-side': side,
    title,
    role: 'separator',
    'aria-orientation': 'vertical',
    'aria-label': title,
    tabindex: 0,
  })
  onDrag(grip, (press) => {
    const width = column.offsetWidth
    return (at) => setWidth(side, width + (at.clientX - press.clientX) * outward)
  })
  grip.addEventListener('dblclick', () => setWidth(side))
  grip.addEventListener('keydown', (event) => {
    const step = { ArrowLeft: -16, ArrowRight: 16 }[event.key]
    if (!step) return
    event.preventDefault()
    setWidth(side, column.offsetWidth + step * outward)
  })
  return grip
}

export function startColumns() {
  const main = $('main')
  widths = readWidths()
  applyWidths()
  $('stage').before(makeGrip('left'))
  $('right').before(makeGrip('right'))
  main.addEventListener('click', (event) => {
    const button = (event.target as Element).closest<HTMLElement>('button')
    if (!button) return
    if (button.matches('.lr-fold.left, #tabLeft')) toggleSide('left')
    else if (button.matches('.lr-fold.right, #tabRight')) toggleSide('right')
    else if (button.matches('.col-tabs [data-lr]')) showRailTab(button.dataset.lr!)
    else if (button.matches('.col-tabs [data-rrt]')) showRightTab(button.dataset.rrt!)
  })
  turnRail('slides')
  on('mode', followMode)
  turnRight()
  const right = kept(RIGHT_KEY)
  if (right === 'closed' || (!right && innerWidth < NARROW)) foldSide('right', true)
}

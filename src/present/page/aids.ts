import gridSvg from 'lucide-static/icons/grid-3x3.svg?raw'
import guidesSvg from 'lucide-static/icons/layout-panel-top.svg?raw'
import rulerSvg from 'lucide-static/icons/ruler.svg?raw'
import type { Command } from '../../core/joints/commands'
import { mk } from '../../core/markup/element'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { OBJECT_FONT } from '../../lesson/records/objects'
import { activePage, LESSON } from '../../lesson/records/state'

/** Lines that help to lay out a page. They are there while preparing and get into no picture. */

type Line = Record<string, string | number>

/** A line across the whole page at so much of its width, and one at so much of its height. */
function cross(group: Element, share: number, W: number, H: number, look: Line) {
  mk('line', { x1: W * share, x2: W * share, y1: 0, y2: H, ...look }, group)
  mk('line', { x1: 0, x2: W, y1: H * share, y2: H * share, ...look }, group)
}

const PARTS = 12

function drawGrid(group: Element, W: number, H: number) {
  for (let n = 1; n < PARTS; n++) {
    cross(group, n / PARTS, W, H, { stroke: 'rgba(26,111,212,.10)' })
  }
}

/** Read on a white page as on the darkest map, also where the page is small. */
const RULER_NAME = {
  fill: '#2f5a45',
  'font-size': 12,
  'font-weight': 600,
  stroke: '#fff',
  'stroke-width': 3,
  'paint-order': 'stroke',
}

/** Ticks at every 5 % of the page, from its upper and left edge; those of each quarter are named. */
function drawRuler(group: Element, W: number, H: number) {
  const tick = { stroke: 'rgba(70,110,90,.30)' }
  const name = { ...RULER_NAME, 'font-family': OBJECT_FONT }
  for (let n = 0; n <= 20; n++) {
    const [x, y] = [(W * n) / 20, (H * n) / 20]
    const length = n % 5 ? 4 : 7
    mk('line', { x1: x, x2: x, y1: 0, y2: length, ...tick }, group)
    mk('line', { x1: 0, x2: length, y1: y, y2: y, ...tick }, group)
    if (n % 5 || n % 20 === 0) continue
    mk('text', { x, y: 18, 'text-anchor': 'middle', ...name }, group).textContent = `${n * 5}`
    mk('text', { x: 10, y: y + 4, ...name }, group).textContent = `${n * 5}`
  }
}

/** Margins and middle of the page. */
function drawGuides(group: Element, W: number, H: number) {
  const look = { stroke: '#E0219A', 'stroke-opacity': 0.55, 'stroke-dasharray': '6 4' }
  for (const share of [0.05, 0.5, 0.95]) cross(group, share, W, H, look)
}

export function drawAids(above: SVGGElement, W: number, H: number) {
  if (LESSON.mode !== 'prep' || !activePage()) return
  const group = mk('g', { 'data-ui': 1 }, above)
  if (LESSON.showGrid) drawGrid(group, W, H)
  if (LESSON.showRuler) drawRuler(group, W, H)
  if (LESSON.showGuides) drawGuides(group, W, H)
}

type Aid = 'showGrid' | 'showRuler' | 'showGuides'

function aid(act: Aid, label: string, title: string, icon: string): Command {
  return {
    act,
    label,
    title,
    icon,
    run() {
      LESSON[act] = !LESSON[act]
      redrawObjects()
    },
    on: () => !!LESSON[act],
    enabled: () => LESSON.mode === 'prep',
  }
}

export const aidCommands: Command[] = [
  aid('showGrid', '网格', '参考网格（只在备课里显示）', gridSvg),
  aid('showRuler', '标尺', '页面标尺（0–100%）', rulerSvg),
  aid('showGuides', '参考线', '对齐参考线（5% / 50% / 95%）', guidesSvg),
]

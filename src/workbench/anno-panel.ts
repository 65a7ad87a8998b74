import { $, h, setAttr, setText } from '../core/markup/element'
import { clearAllDrawn, clearAnnotations } from '../mapview/tools/annotate'

/** Colours that new annotations can take at a press; `annoColor` holds the chosen one. */
const COLORS = {
  '#d92b2b': '红色',
  '#e08700': '橙黄',
  '#128a5e': '绿色',
  '#1f6fd0': '蓝色',
  '#7a4fd0': '紫色',
  '#2b3440': '黑色',
  '#ffffff': '白色',
}

const chosen = () => $<HTMLInputElement>('annoColor')

function markColor() {
  for (const dot of $('annoColors').querySelectorAll<HTMLElement>('button')) {
    setAttr(dot, 'aria-pressed', String(dot.dataset.color === chosen().value))
  }
}

function makeDot([color, title]: [color: string, title: string]): HTMLButtonElement {
  const choose = () => {
    chosen().value = color
    markColor()
  }
  const style = `background:${color}`
  const names = { title, 'aria-label': title, 'data-color': color }
  return h('button', { type: 'button', class: 'roomy', ...names, style, onclick: choose })
}

export function startAnnoPanel() {
  $('annoColors').prepend(...Object.entries(COLORS).map(makeDot))
  chosen().addEventListener('input', markColor)
  markColor()
  const width = $<HTMLInputElement>('annoWidth')
  width.addEventListener('input', () => setText($('annoWidthV'), `${Number(width.value)} px`))
  $('btnClearAnno').addEventListener('click', clearAnnotations)
  $('btnClearAll').addEventListener('click', clearAllDrawn)
}

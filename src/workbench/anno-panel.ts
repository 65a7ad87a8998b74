/*
 * Connects the controls for new annotations: colour dots, a colour input, a width slider and two
 * clearing buttons. The colour input holds the choice, and the dots only mirror it.
 */
import { colorDots, markColorDot } from '../core/markup/color-dots'
import { $, setText } from '../core/markup/element'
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

const markColor = () => markColorDot($('annoColors'), chosen().value)

function choose(color: string) {
  chosen().value = color
  // Setting a value from code raises no input event, so the listener on the field won't mark the
  // dot here.
  markColor()
}

export function startAnnoPanel() {
  $('annoColors').prepend(...colorDots(COLORS, choose))
  chosen().addEventListener('input', markColor)
  markColor()
  const width = $<HTMLInputElement>('annoWidth')
  width.addEventListener('input', () => setText($('annoWidthV'), `${Number(width.value)} px`))
  $('btnClearAnno').addEventListener('click', clearAnnotations)
  $('btnClearAll').addEventListener('click', clearAllDrawn)
}

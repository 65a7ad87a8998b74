import { keep, kept } from '../core/basics/keep'
import { redraw } from '../core/joints/redraw'
import { $, h } from '../core/markup/element'
import { toast } from '../core/windows/messages'

const KEY = 'tolvane.theme.v1'

/** The colour themes by the name that the style sheets know them by. */
export const THEMES: Record<string, string> = {
  classic: '经典',
  minimal: '极简',
  eye: '护眼',
  sea: '海盐',
  warm: '暖阳',
}

/** Gives the whole interface a theme, also at the next start; a name that is none gives "经典". */
export function applyTheme(wanted: string | null, isChosen = true) {
  const name = wanted && Object.hasOwn(THEMES, wanted) ? wanted : 'classic'
  if (isChosen) keep(KEY, name)
  document.documentElement.dataset.theme = name
  $<HTMLSelectElement>('themeSel').value = name
  // What is drawn on a canvas takes its colours when it is drawn.
  redraw()
}

function choose() {
  const { value } = $<HTMLSelectElement>('themeSel')
  applyTheme(value)
  toast(`已切换到「${THEMES[value]}」配色`, 1800)
}

export function startThemes() {
  const options = Object.entries(THEMES).map(([value, name]) => h('option', { value }, name))
  $('themeSel').append(...options)
  applyTheme(kept(KEY), false)
  $('themeSel').addEventListener('change', choose)
}

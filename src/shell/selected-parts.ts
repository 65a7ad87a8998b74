import { on } from '../core/joints/announce'
import { S } from '../core/state/state'
import { lessonSel } from '../lesson/page/selection'
import { ribbonTab, showRibbonTab } from './ribbon'

/**
 * Parts of the screen that are there while such a thing is selected: `data-selected="text shape"`.
 * "object" is any object of a page.
 */
const parts = () => document.querySelectorAll<HTMLElement>('[data-selected]')

const tabNamed = (name: string) =>
  document.querySelector<HTMLElement>(`.pt-tab[data-tab="${name}"]`)

/** The tab that was shown before one of these took its place. */
let before = ''

/** The thing that leads the selection: an object of the page, or something on the map. */
let leading: unknown

/**
 * A tab for what is selected shows itself, unless the user works in one that `data-stays`. When it
 * goes, the tab before comes back.
 */
function turnRibbon() {
  const shown = tabNamed(ribbonTab())
  if (shown && !shown.dataset.selected) before = ribbonTab()
  const fitting = document.querySelector<HTMLElement>(
    '.pt-tab[data-selected]:not([hidden], .unselected)',
  )
  if (fitting && !('stays' in (shown?.dataset ?? {}))) showRibbonTab(fitting.dataset.tab!)
  else if (shown?.classList.contains('unselected')) showRibbonTab(before)
}

function showParts() {
  const selected = lessonSel() ?? S.selObj ?? undefined
  if (selected === leading) return
  leading = selected
  const object = lessonSel()
  const kinds = object ? ['object', object.type] : [S.selObj?.kind]
  for (const part of parts()) {
    const isMeant = part.dataset.selected!.split(' ').some((kind) => kinds.includes(kind))
    part.classList.toggle('unselected', !isMeant)
  }
  turnRibbon()
}

export function startSelectedParts() {
  for (const part of parts()) part.classList.add('unselected')
  on('selection', showParts)
}

/*
 * Rebuilds the list of loaded borders from `borderSets` at every `borders` announcement. Its
 * controls change no row themselves: they hand a new list to `setBorders`.
 */
import deleteSvg from 'lucide-static/icons/x.svg?raw'
import { on } from '../../core/joints/announce'
import { $, h, setText } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import { type BorderSet, borderSets, setBorders } from './sets'

function rowOf(set: BorderSet): HTMLElement {
  const { label, areas, isShown } = set
  // Compares by identity, and showing or hiding puts a copy in place of `set`. A row built before
  // that no longer finds its set, so its handlers would change nothing.
  const turn = () =>
    setBorders(borderSets.map((other) => (other === set ? { ...set, isShown: !isShown } : other)))
  const remove = () => setBorders(borderSets.filter((other) => other !== set))
  const box = h('input', { type: 'checkbox', checked: isShown, onchange: turn })
  return h(
    'li',
    {},
    h('label', { class: 'check' }, box, h('b', {}, label), `${areas.length} 块`),
    iconButton('移除这一层', deleteSvg, { onclick: remove }),
  )
}

/** The borders that were loaded, below the layers of the page. */
function renderRows() {
  $('bcGroup').hidden = !borderSets.length
  setText($('bcCount'), `${borderSets.length} 层`)
  $('bcRows').replaceChildren(...borderSets.map(rowOf))
}

export function startBorderRows() {
  on('borders', renderRows)
}

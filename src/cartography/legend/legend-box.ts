/*
 * Keeps the floating legend in step with the map and lets the user hide things from it. The
 * painter rebuilds the rows only when their data differ from those last shown; a click hands the
 * key of its row to `legToggle`, which changes the layers and asks for a redraw. Whether the box
 * is folded is kept between sessions.
 */
import { keep, kept } from '../../core/basics/keep'
import { $, h, mk, setText } from '../../core/markup/element'
import type { FramePainter } from '../../mapview/view/frame'
import { areasInSight } from './in-sight'
import { type LegendRow, legToggle, rowsIn } from './parts'
import { renderRamps } from './ramp'
import { drawSample, SAMPLE } from './samples'

const FOLD_KEY = 'mireth_legend_fold.v1'

function makeRow({ key, name, sample, count, isOff }: LegendRow): HTMLElement {
  const icon = mk('svg', { viewBox: `0 0 ${SAMPLE.w} ${SAMPLE.h}`, width: 26, height: 16 })
  drawSample(icon, sample)
  const look = { class: isOff ? 'lg-row dim' : 'lg-row', 'aria-pressed': String(!isOff) }
  const title = isOff ? '点击在图上显示' : '点击在图上隐藏'
  return h(
    'button',
    { type: 'button', ...look, 'data-leg': key, title },
    icon,
    h('span', { class: 'lg-nm' }, name),
    h('span', { class: 'lg-ct' }, isOff ? '已隐藏' : count && `×${count}`),
  )
}

/** The rows as they were last shown. */
let shown = ''

/** Brings the list in step with the map. Costs little when nothing has changed. */
function renderLegendPanel() {
  renderRamps()
  const rows = rowsIn(areasInSight())
  // Without anything to tell it would only lie over the page.
  $('legendFloat').hidden = !$('lfRamps').childElementCount && !rows.length
  // JSON leaves out functions, so `toggle` and `isIn` don't count as a change. That does no harm:
  // a click finds its row afresh by key. No rows give "[]", which differs from the first '', so
  // even an empty list is drawn once.
  const text = JSON.stringify(rows)
  if (text === shown) return
  shown = text
  setText($('legendBadge'), String(rows.length))
  $('legendPanel').replaceChildren(...rows.map(makeRow))
}

export const legendPainter: FramePainter = {
  name: 'legend box',
  ofStage: true,
  rests: true,
  paint: renderLegendPanel,
}

function fold(isFolded: boolean) {
  $('legendFloat').classList.toggle('folded', isFolded)
  setText($('lfFold'), isFolded ? '展开' : '收起')
  keep(FOLD_KEY, isFolded ? '1' : '0')
}

export function startLegendBox() {
  const turn = () => fold(!$('legendFloat').classList.contains('folded'))
  $('lfFold').addEventListener('click', turn)
  // A double click on the button has already turned the box twice by its own clicks.
  $('lfHead').addEventListener('dblclick', ({ target }) => {
    if (target !== $('lfFold')) turn()
  })
  // Listens on the panel, because the rows themselves are replaced.
  $('legendPanel').addEventListener('click', ({ target }) => {
    const row = (target as Element).closest<HTMLElement>('[data-leg]')
    if (row) legToggle(row.dataset.leg!)
  })
  fold(kept(FOLD_KEY) === '1')
}

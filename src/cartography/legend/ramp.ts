import { $, h } from '../../core/markup/element'
import { keysOfMap, type MapKey, titleOf } from '../../mapview/contours/land-seen'

function makeRamp(key: MapKey): HTMLElement {
  const colours = key.ramp.map(([place, color]) => `rgb(${color}) ${Math.round(place * 100)}%`)
  return h(
    'div',
    {},
    h('p', { class: 'hint' }, titleOf(key)),
    h('i', { style: `background: linear-gradient(90deg, ${colours.join(', ')})` }),
    h('p', {}, ...key.marks.map((mark) => h('span', {}, mark))),
  )
}

/** The colours as they were last shown. */
let shown = ''

/** What the colours of the ground mean, while it has any. */
export function renderRamps() {
  const { keys, note } = keysOfMap()
  const text = JSON.stringify([keys, note])
  if (text === shown) return
  shown = text
  $('lfRamps').replaceChildren(...keys.map(makeRamp))
  if (note) $('lfRamps').append(h('p', { class: 'hint' }, note))
}

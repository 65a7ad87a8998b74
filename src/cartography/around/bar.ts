/*
 * Keeps a bar of controls beside the selected north arrow or scale bar and writes what the user
 * chooses there into the map's settings. The buttons and sliders are set up once; after that each
 * edit redraws the sheet first and then brings the bar in line, because the bar takes its place
 * from the rectangles of the last drawing.
 */
import { $, h, mk, setAttr, setText } from '../../core/markup/element'
import type { MapFx } from '../../core/state/records'
import { placeBeside } from '../../core/windows/movable'
import { growth } from '../../mapview/contours/contour-labels'
import type { FramePainter } from '../../mapview/view/frame'
import { editSheet, editSheetInSeries, findPlaced, isSelected } from './draw'
import { drawNeedle, NORTH_STYLES, northStyle } from './north-arrow'
import { factor, mapFx } from './settings'

function showFactor(id: string, value: number) {
  const slider = $<HTMLInputElement>(id)
  // A slider in use has the focus and keeps its own value; only the text beside it follows, with 2
  // shown as 2.0×.
  if (slider !== document.activeElement) slider.value = String(value)
  setText($(`${id}V`), `${value.toFixed(1)}×`)
}

/** Shows the controls of the north arrow or the scale bar beside it while it is selected. */
export function syncFxBar() {
  const bar = $('fxCtl')
  const shown = (['north', 'scale'] as const).find(isSelected)
  const placed = shown && findPlaced(shown)
  bar.hidden = !placed
  if (!placed) return
  $('fxNorth').hidden = shown !== 'north'
  $('fxScale').hidden = shown !== 'scale'
  const { north, scale } = mapFx()
  showFactor('fxNorthSize', factor(north.size))
  showFactor('fxScaleK', factor(scale.k))
  // A button's position among the children is its style number, so nothing else may stand in this
  // element.
  for (const [style, button] of [...$('fxStyles').children].entries()) {
    setAttr(button, 'aria-pressed', String(style === northStyle(north.style)))
  }
  const page = $('aroundMap').getBoundingClientRect()
  // Rectangles are kept in sheet units: with a growth of 1.5, an x of 10 lies 15 pixels from the
  // page's left edge.
  const [x, y, w, height] = [placed.rect.x, placed.rect.y, placed.rect.w, placed.rect.h].map(
    (side) => side * growth(),
  )
  placeBeside(bar, new DOMRect(page.x + x, page.y + y, w, height))
}

/** Follows the thing that it belongs to. */
export const fxBar: FramePainter = {
  name: 'controls of the sheet',
  ofStage: true,
  paint: syncFxBar,
}

function styleButton(title: string, style: number): HTMLElement {
  const icon = mk('svg', { viewBox: '-14 -14 28 28' })
  drawNeedle(icon, style)
  const choose = () => {
    // The change belongs inside the callback, since the undo step is taken just before it runs.
    editSheet(() => {
      mapFx().north.style = style
    })
    syncFxBar()
  }
  return h('button', { type: 'button', title, 'aria-label': title, onclick: choose }, icon)
}

export function startFxBar() {
  $('fxStyles').append(...NORTH_STYLES.map(styleButton))
  const follow = (id: string, write: (fx: MapFx, value: number) => void) => {
    const slider = $<HTMLInputElement>(id)
    slider.addEventListener('input', () => {
      editSheetInSeries(() => write(mapFx(), Number(slider.value)))
      syncFxBar()
    })
  }
  follow('fxNorthSize', ({ north }, value) => {
    north.size = value
  })
  follow('fxScaleK', ({ scale }, value) => {
    scale.k = value
  })
}

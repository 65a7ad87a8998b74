import { h } from '../../core/markup/element'
import { type Easel, part } from '../../core/state/easel'
import { syncLayerDom } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { attempt, paintAll, sizeSurface } from '../view/frame'
import { draw3dTo } from './export-png'

/** The layers of the stage as they were before anything was drawn. */
let blanks: Element[] = []

export function startEasels() {
  const layers = document.querySelectorAll('#pageWrap > .map-layer')
  blanks = [...layers].map((layer) => layer.cloneNode(true) as Element)
}

/** What a window on a page draws its map on. */
interface MapEasel extends Easel {
  /** Blank copies of the stage's layers, lowest first: put them into a box that cuts them. */
  layers: Element[]
}

/** The picture of a 3D page, above the layers of the map. */
const MODEL = 'cv3d'

/** `changed` hears when the map wants to be drawn again: it was moved, or a late tile has come. */
export function newEasel(changed: () => void): MapEasel {
  const layers = blanks.map((layer) => layer.cloneNode(true) as Element)
  const model = h('canvas', { id: MODEL, class: 'map-layer' })
  layers.push(model)
  const parts = new Map<string, Element>()
  for (const layer of layers) {
    for (const element of [layer, ...layer.querySelectorAll('[id]')]) {
      parts.set(element.id, element)
      element.removeAttribute('id')
    }
  }
  return { parts, changed, layers }
}

function drawModel(model: HTMLCanvasElement, W: number, H: number) {
  sizeSurface(model, W, H)
  draw3dTo(model.getContext('2d')!, W, H, model.width / W, false)
  model.hidden = false
}

/**
 * Draws the map of a window, which `drawPageOn` chooses: in 3D when the page is, and where that can't
 * be had in 2D.
 */
export function drawEasel(W: number, H: number) {
  const model = part<HTMLCanvasElement>(MODEL)
  model.hidden = true
  if (S.view3d) attempt('3D view of a window', () => drawModel(model, W, H))
  if (!model.hidden) return
  syncLayerDom()
  paintAll({ W, H })
}

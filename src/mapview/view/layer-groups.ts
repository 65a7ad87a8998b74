import { clamp } from '../../core/basics/numbers'
import { setAttr } from '../../core/markup/element'
import { isLayerShown, labelG, layerG } from '../../core/state/layers'
import { type Layer, S } from '../../core/state/state'
import { demToScreen, viewAffine } from './view'

/** The parts of a layer's group that the layer panel switches. */
const PARTS = ['ct', 'anno', 'lab'] as const

function placeLayer(layer: Layer) {
  const to = isLayerShown(layer) ? viewAffine(layer) : null
  const { k } = S.view
  const origin = to && demToScreen(to.ox, to.oy)
  const transform = to && `matrix(${to.sx * k} 0 0 ${to.sy * k} ${origin})`
  for (const group of [layerG(layer), labelG(layer), labelG(layer, 'lgFeatLab')]) {
    if (!group) continue
    setAttr(group, 'display', to ? null : 'none')
    if (!to) continue
    setAttr(group, 'transform', transform)
    setAttr(group, 'opacity', clamp(layer.opacity, 0, 1))
  }
  for (const part of PARTS) {
    const drawing = layerG(layer, part)
    if (drawing) setAttr(drawing, 'display', layer.sub[part] ? null : 'none')
  }
}

/** Lays the groups of all layers where the view shows them, and hides those it doesn't show. */
export function placeLayerGroups() {
  for (const layer of S.layers) placeLayer(layer)
}

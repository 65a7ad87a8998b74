import { $, setAttr } from '../core/element'
import { isShown } from '../core/layers'
import { clamp } from '../core/numbers'
import { type Layer, S } from '../core/state'
import type { Frame } from './frame'
import { demToScreen, viewAffine } from './view'

/** The groups of a layer: its drawings, and its labels, which lie above all layers. */
const PREFIXES = ['lg_', 'clg_', 'flg_']

/** The parts of a layer's group that the layer panel switches. */
const PARTS = ['ct', 'anno', 'lab']

function placeLayer(layer: Layer) {
  const to = isShown(layer) ? viewAffine(layer) : null
  const { k } = S.view
  const origin = to && demToScreen(to.ox, to.oy)
  const transform = to && `matrix(${to.sx * k} 0 0 ${to.sy * k} ${origin})`
  for (const prefix of PREFIXES) {
    const group = $(prefix + layer.id)
    if (!group) continue
    setAttr(group, 'display', to ? null : 'none')
    if (!to) continue
    setAttr(group, 'transform', transform)
    setAttr(group, 'opacity', clamp(layer.opacity, 0, 1))
  }
  const group = $(`lg_${layer.id}`)
  for (const part of PARTS) {
    const drawing = group?.querySelector(`:scope > .lg-${part}`)
    if (drawing) setAttr(drawing, 'display', layer.sub[part] ? null : 'none')
  }
}

/** Cuts all content at the inner frame of the cartography view. */
function clipContent(box: Frame['box']) {
  if (box) {
    const edges = $('mapClipRect')
    setAttr(edges, 'x', box.x0)
    setAttr(edges, 'y', box.y0)
    setAttr(edges, 'width', box.x1 - box.x0)
    setAttr(edges, 'height', box.y1 - box.y0)
  }
  for (const id of ['gLayers', 'lgCtLab', 'lgFeatLab']) {
    setAttr($(id), 'clip-path', box ? 'url(#mapClip)' : null)
  }
}

/** Lays the groups of all layers where the view shows them, and hides those it doesn't show. */
export function placeLayerGroups({ box }: Frame) {
  clipContent(box)
  for (const layer of S.layers) placeLayer(layer)
}

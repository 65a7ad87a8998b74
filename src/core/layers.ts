import { announce } from './announce'
import type { DEM } from './dem'
import { $, mk } from './element'
import { type Layer, makeLayer, S } from './state'

/** The current layer: the only one that is edited. */
export function curLayer(): Layer | undefined {
  return S.layers[S.cur]
}

export function findLayerById(id: number | null | undefined): Layer | undefined {
  return S.layers.find((layer) => layer.id === id)
}

/** The layers of a canvas page, lowest first. */
export function pageLayers(page: number): Layer[] {
  return S.layers.filter((layer) => layer.page === page)
}

/** Whether a layer is switched on, on the canvas page shown. */
export function isShown(layer: Layer): boolean {
  return layer.visible && layer.page === S.curPage
}

/** The current layer of a canvas page: the one remembered, else its topmost. */
export function pageCurLayer(page: number): Layer | undefined {
  const onPage = pageLayers(page)
  return onPage.find((layer) => layer.id === S.pageCur[page]) ?? onPage.at(-1)
}

export function setPageCurLayer(page: number, layer?: Layer) {
  S.pageCur[page] = layer?.id ?? null
}

/** Adds a layer on top and makes it current. */
export function newLayer(dem?: DEM, name?: string): Layer {
  const layer = makeLayer(dem, name)
  layer.page = S.curPage
  S.layers.push(layer)
  S.cur = S.layers.length - 1
  setPageCurLayer(S.curPage, layer)
  syncLayerDom()
  announce('layers')
  return layer
}

/** Swaps a layer with its neighbour; +1 moves it up. The same layer stays current. */
export function moveLayer(index: number, direction: 1 | -1): boolean {
  const other = index + direction
  if (!S.layers[index] || !S.layers[other]) return false
  const current = curLayer()
  ;[S.layers[index], S.layers[other]] = [S.layers[other], S.layers[index]]
  if (current) S.cur = S.layers.indexOf(current)
  syncLayerDom()
  announce('layers')
  return true
}

/** Takes a layer out of the list, which may become empty. The same layer stays current. */
export function removeLayer(index: number): boolean {
  if (!S.layers[index]) return false
  const current = curLayer()
  S.layers.splice(index, 1)
  const kept = current ? S.layers.indexOf(current) : -1
  S.cur = kept >= 0 ? kept : Math.min(index, S.layers.length - 1)
  syncLayerDom()
  announce('layers')
  return true
}

const SUB_GROUPS = ['lg-ct', 'lg-anno', 'lg-lab']

/** A layer that comes back, with its page or by an undo, finds its drawing as it was. */
const groups = new WeakMap<Layer, SVGGElement>()

function layerGroup(layer: Layer): SVGGElement {
  let group = groups.get(layer)
  if (!group) {
    group = mk('g', { id: `lg_${layer.id}` })
    for (const name of SUB_GROUPS) mk('g', { class: name }, group)
    groups.set(layer, group)
  }
  return group
}

/** Brings the vector groups in step with the list. Costs only a comparison when they are. */
export function syncLayerDom() {
  pruneOrphanAnno()
  const host = $('gLayers')
  if (!host) return
  const inStep =
    host.children.length === S.layers.length &&
    S.layers.every((layer, i) => host.children[i].id === `lg_${layer.id}`)
  if (inStep) return
  host.replaceChildren(...S.layers.map(layerGroup))
}

/** Removes the labels of layers that are gone; they live in groups above all layers. */
function pruneOrphanAnno() {
  const ids = new Set(S.layers.map((layer) => String(layer.id)))
  for (const [host, prefix] of [
    ['lgCtLab', 'clg_'],
    ['lgFeatLab', 'flg_'],
  ]) {
    for (const group of [...($(host)?.children ?? [])]) {
      if (group.id.startsWith(prefix) && !ids.has(group.id.slice(prefix.length))) group.remove()
    }
  }
}

export type LayerPart = 'ct' | 'anno' | 'lab' | 'feat'

/** The vector group of a layer, or one of its parts. */
export function layerG(layer: Layer | undefined, part?: LayerPart): SVGGElement | null {
  const group = layer ? ($(`lg_${layer.id}`) as unknown as SVGGElement | null) : null
  return part ? (group?.querySelector<SVGGElement>(`.lg-${part}`) ?? null) : group
}

import { announce } from '../joints/announce'
import { mk } from '../markup/element'
import type { DEM } from './dem'
import { onStage, part } from './easel'
import { type LayerSettings, PRESETS } from './settings'
import { type Layer, makeLayer, S } from './state'

/** The current layer: the only one that is edited. */
export function curLayer(): Layer | undefined {
  return S.layers[S.cur]
}

/** The settings of the map that is drawn: those of its current layer. */
export const settingsNow = (): LayerSettings => curLayer()?.settings ?? PRESETS

export function findLayerById(id: number | null | undefined): Layer | undefined {
  return S.layers.find((layer) => layer.id === id)
}

/** Names the terrain of a layer; a part that was cut out of it has the same name. */
export const terrainId = (layer: Layer | undefined) => layer?.dem?.origin.grid

/** The layers of a canvas page, lowest first. */
export function pageLayers(page: number): Layer[] {
  return S.layers.filter((layer) => layer.page === page)
}

/** Whether a layer is switched on, on the canvas page shown. */
export function isLayerShown(layer: Layer): boolean {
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

/** Whether the user has put anything on a layer. */
export function hasDrawings({ annotations, symbols, elevMarks, routes = [] }: Layer): boolean {
  return [annotations, symbols, elevMarks, routes].some((list) => list.length)
}

/** Adds a layer on top and makes it current, with the settings of the one before. */
export function newLayer(dem?: DEM, name?: string): Layer {
  const layer = makeLayer(dem, name)
  layer.page = S.curPage
  layer.settings = settingsNow()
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

/** What holds a group for each layer: the drawings, and above all of them the labels. */
const HOSTS = { gLayers: 'lg_', lgCtLab: 'clg_', lgFeatLab: 'flg_' }

const SUB_GROUPS = ['lg-ct', 'lg-anno', 'lg-lab']

/**
 * The groups in each of these elements. A layer that comes back, with its page or by an undo, finds
 * its drawing as it was, and one that several maps show has a drawing in each.
 */
const groups = new WeakMap<Element, WeakMap<Layer, SVGGElement>>()

function makeGroup(host: keyof typeof HOSTS, layer: Layer): SVGGElement {
  const group = mk('g', onStage() ? { id: HOSTS[host] + layer.id } : {})
  if (host === 'gLayers') for (const name of SUB_GROUPS) mk('g', { class: name }, group)
  return group
}

/** Brings the vector groups in step with the list. Costs only a comparison when they are. */
export function syncLayerDom() {
  for (const host of Object.keys(HOSTS) as (keyof typeof HOSTS)[]) {
    const element = part(host)
    if (!element) return
    const own = groups.get(element) ?? new WeakMap<Layer, SVGGElement>()
    groups.set(element, own)
    for (const layer of S.layers) if (!own.has(layer)) own.set(layer, makeGroup(host, layer))
    const { children } = element
    const isInStep =
      children.length === S.layers.length &&
      S.layers.every((layer, i) => children[i] === own.get(layer))
    if (!isInStep) element.replaceChildren(...S.layers.map((layer) => own.get(layer)!))
  }
}

function groupIn(host: keyof typeof HOSTS, layer: Layer): SVGGElement | null {
  const element = part(host)
  const group = element && groups.get(element)?.get(layer)
  return group?.parentNode === element ? group : null
}

type LayerPart = 'ct' | 'anno' | 'lab' | 'feat'

/** The vector group of a layer on the map that is drawn, or one of its parts. */
export function layerG(layer: Layer | undefined, part?: LayerPart): SVGGElement | null {
  const group = layer ? groupIn('gLayers', layer) : null
  return part ? (group?.querySelector<SVGGElement>(`:scope > .lg-${part}`) ?? null) : group
}

/** The group for a layer's labels, which lie above the drawings of all layers. */
export function labelG(
  layer: Layer,
  host: 'lgCtLab' | 'lgFeatLab' = 'lgCtLab',
): SVGGElement | null {
  return groupIn(host, layer)
}

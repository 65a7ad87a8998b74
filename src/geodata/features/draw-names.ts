import { SELECTED } from '../../cartography/objects/things'
import { clearEl, mk } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { isLayerShown, labelG } from '../../core/state/layers'
import type { Box, FeatureLabel } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { FONT, halo } from '../../mapview/marks/style'
import type { FramePainter } from '../../mapview/view/frame'
import { screenToDem, viewAffine } from '../../mapview/view/view'
import { clipBox, isInside } from './clip'
import { type FeatureLayer, featureLayers } from './feature-layer'
import { layOut, type NameLayout } from './name-layout'
import { nameStyle } from './name-style'
import { boxAround, shapesOf } from './shapes'
import { isOn } from './tiles'

/** A name that stands on a map. Places are in the pixels of its scale, from where the view begins. */
interface Standing {
  layer: FeatureLayer
  name: FeatureLabel
  middles: [x: number, y: number][]
  size: number
}

interface Drawing {
  /** What it was made from: when any of it is another one, it no longer serves. */
  made: unknown[]
  names: Standing[]
  scale: number
}

/** The names of all layers of a map, by what holds them: they make room for each other. */
const drawings = new WeakMap<Element, Drawing>()

/** Pixels that automatic names keep from others, at the plain size. */
const GAP = 6

function isFree(name: Standing, others: Standing[]): boolean {
  return others.every((other) => {
    const least = (name.size + other.size) / 2 + GAP * growth()
    return other.middles.every(([x, y]) =>
      name.middles.every(
        ([ownX, ownY]) => Math.abs(x - ownX) >= least || Math.abs(y - ownY) >= least - 1,
      ),
    )
  })
}

function drawName(host: Element, { text, kind, manual }: FeatureLabel, layout: NameLayout) {
  const { color, weight, isItalic } = nameStyle(kind)
  const { letters, size } = layout
  const list = (value: (letter: (typeof letters)[number]) => number) =>
    letters.map((letter) => value(letter).toFixed(1)).join(' ')
  const element = mk(
    'text',
    {
      transform: `translate(${layout.x} ${layout.y}) scale(${1 / S.view.k})`,
      x: list(({ x }) => x),
      y: list(({ y }) => y),
      rotate: list(({ angle }) => (angle * 180) / Math.PI),
      'font-family': FONT,
      'font-size': size,
      'font-weight': weight,
      'font-style': isItalic ? 'italic' : 'normal',
      fill: color,
      ...halo((manual ? 4 : 3.2) * growth()),
    },
    host,
  )
  element.textContent = text
}

function drawFrame(host: Element, { letters, size, x, y }: NameLayout) {
  const [across, down] = [0, 1].map((axis) => letters.map(({ middle }) => middle[axis]))
  const left = Math.min(...across) - size
  const top = Math.min(...down) - size
  const place = { x: left, y: top, width: Math.max(...across) + size - left }
  const height = Math.max(...down) + size - top
  const transform = `translate(${x} ${y}) scale(${1 / S.view.k})`
  mk('rect', { ...place, height, rx: 3, transform, ...SELECTED }, host)
}

/** The names that a layer shows, as far as there is room beside those that stand already. */
function drawLayer(layer: FeatureLayer, names: Standing[]) {
  const host = labelG(layer, 'lgFeatLab')
  if (!host) return
  clearEl(host)
  const to = viewAffine(layer)
  const shapes = shapesOf(layer.feat)
  if (!to || !shapes || layer.sub.flab === false) return
  const { k } = S.view
  const clip = clipBox(layer)
  for (const name of layer.fLabels ?? []) {
    const layout =
      isOn(layer, name.kind, name.itemIdx ?? -1) && layOut(layer, name, k, shapes, clip)
    if (!layout || !isInside(layout.x, layout.y, clip)) continue
    const [x, y] = [(to.ox + layout.x) * k, (to.oy + layout.y) * k]
    const middles = layout.letters.map(({ middle }): [number, number] => [
      x + middle[0],
      y + middle[1],
    ])
    const standing = { layer, name, middles, size: layout.size }
    if (!name.manual && (layout.isForced || !isFree(standing, names))) continue
    names.push(standing)
    drawName(host, name, layout)
    if (S.selObj?.ref === name) drawFrame(host, layout)
  }
}

function madeFrom(layer: FeatureLayer): unknown[] {
  const { fLabels, kindOn, itemOn, sub, feat } = layer
  const to = viewAffine(layer)
  const clip = Object.values(clipBox(layer) ?? {})
  return [layer, fLabels, kindOn, itemOn, sub.flab, shapesOf(feat), to?.ox, to?.oy, clip.join()]
}

/** Writes the names of features, from what the state says. Only a zoom lays them out anew. */
export const drawNames: FramePainter = {
  name: 'names of features',
  ofMap: true,
  rests: true,
  paint() {
    const host = part('lgFeatLab')
    const layers = featureLayers().filter((layer) => isLayerShown(layer) && layer.fLabels?.length)
    const selected = S.selObj?.kind === 'flabel' && S.selObj.ref
    const made = [S.view.k, growth(), selected, ...layers.flatMap(madeFrom)]
    const before = drawings.get(host)
    const isSame =
      made.length === before?.made.length && made.every((one, n) => one === before.made[n])
    if (isSame) return
    const names: Standing[] = []
    for (const layer of featureLayers()) if (isLayerShown(layer)) drawLayer(layer, names)
    drawings.set(host, { made, names, scale: S.view.k })
  },
}

/** Whether a name has found room on the map. */
export function isStanding(name: FeatureLabel): boolean {
  const { names = [] } = drawings.get(part('lgFeatLab')) ?? {}
  return names.some((standing) => standing.name === name)
}

/** Where the letters of all names stand, in the view's units. */
export function letterBoxes(): Box[] {
  const { names = [], scale = 1 } = drawings.get(part('lgFeatLab')) ?? {}
  return names.flatMap(({ middles, size }) =>
    middles.map(([x, y]) => boxAround(x / scale, y / scale, size / 2 / scale)),
  )
}

/** The name under a stage pixel, topmost first. */
export function nameAt(sx: number, sy: number): Standing | undefined {
  const drawing = drawings.get(part('lgFeatLab'))
  if (!drawing) return undefined
  const [x, y] = screenToDem(sx, sy).map((place) => place * drawing.scale)
  return drawing.names.findLast(({ middles, size }) =>
    middles.some(([mx, my]) => Math.abs(mx - x) <= size * 0.8 && Math.abs(my - y) <= size * 0.8),
  )
}

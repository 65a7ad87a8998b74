import { mk, setAttr } from '../../core/markup/element'
import { isLayerShown, layerG } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { shownWindow } from '../../mapview/contours/contour-lines'
import { partsToPath, unitsFor } from '../../mapview/contours/contour-tiles'
import type { FramePainter } from '../../mapview/view/frame'
import { viewAffine } from '../../mapview/view/view'
import { clipBox } from './clip'
import { type FeatureLayer, featureLayers } from './feature-layer'
import { type Stroke, signOf, strokesOf } from './look'
import { type Shapes, shapesOf } from './shapes'
import { type Group, groupFeatures } from './tiles'

/** What stands on a map of one group. */
interface Tile extends Group {
  paths: SVGPathElement[]
  /** White signs on points: they are drawn anew at every scale. */
  sign?: SVGPathElement
  isShown: boolean
  isWritten: boolean
}

/** What stands on a map of a layer. */
interface Drawing {
  /** What it was made from: when any of it is another one, it no longer serves. */
  made: unknown[]
  shapes: Shapes
  lines: SVGGElement
  tiles: Tile[]
  /** Pixels that a unit had when the paths were written. */
  scale: number
  /** Whole numbers in the paths for each unit. */
  units: number
  /** The same for the signs. */
  signScale: number
}

/** The drawings by the group of the layer that each fills. */
const drawings = new WeakMap<Element, Drawing>()

function strokeGroup({ color, opacity = 1, fill = 'none', cap, dash }: Stroke, parent: Element) {
  const look = {
    fill,
    stroke: color,
    'stroke-opacity': opacity,
    'stroke-linecap': cap ?? 'round',
    'stroke-linejoin': 'round',
  }
  return mk('g', dash ? { ...look, 'stroke-dasharray': dash } : look, parent)
}

const HIDDEN = { display: 'none' }

function makeTiles(kind: string, groups: Group[], parent: Element): Tile[] {
  const [{ t }] = groups
  const grown = t === 'point' ? growth() : 1
  const strokes = strokesOf(kind, t).map((stroke) => {
    const width = +(stroke.width * grown).toFixed(3)
    const look = { 'vector-effect': 'non-scaling-stroke', 'stroke-width': width, ...HIDDEN }
    const host = strokeGroup(stroke, parent)
    return () => mk('path', look, host)
  })
  const signs = t === 'point' && signOf(kind) ? mk('g', { fill: '#fff' }, parent) : undefined
  return groups.map((group) => ({
    ...group,
    paths: strokes.map((stroke) => stroke()),
    sign: signs && mk('path', HIDDEN, signs),
    isShown: false,
    isWritten: false,
  }))
}

function makeDrawing(layer: FeatureLayer, shapes: Shapes, made: unknown[]): Drawing {
  const lines = mk('g')
  const tiles = [...groupFeatures(layer, shapes)].flatMap(([kind, groups]) =>
    makeTiles(kind, groups, lines),
  )
  return { made, shapes, lines, tiles, scale: 0, units: 1, signScale: 0 }
}

/** A dot is a line without length: round ends give it a size that no zoom changes. */
function dots(points: Float32Array, { parts }: Tile, units: number): string {
  let text = ''
  for (let n = 0; n < parts.length; n += 2) {
    for (let at = parts[n]; at <= parts[n + 1]; at++) {
      text += `M${Math.round(points[2 * at] * units)} ${Math.round(points[2 * at + 1] * units)}h0`
    }
  }
  return text
}

/** The same sign on each point, so large in units of the paths that its pixels come out right. */
function signs(points: Float32Array, { parts, kind }: Tile, units: number, pixel: number): string {
  const corners = signOf(kind)!.map((corner) => corner.split(' ').map(Number))
  let text = ''
  for (let n = 0; n < parts.length; n += 2) {
    for (let at = parts[n]; at <= parts[n + 1]; at++) {
      let step = 'M'
      for (const [x, y] of corners) {
        if (y === undefined) {
          step = 'M'
          continue
        }
        const right = points[2 * at] * units + x * pixel
        const down = points[2 * at + 1] * units + y * pixel
        text += `${step}${right.toFixed(1)} ${down.toFixed(1)}`
        step = 'L'
      }
    }
  }
  return text
}

/** Has all paths written anew when the zoom has left them too coarse or too fine. */
function rescale(drawing: Drawing, scale: number) {
  const units = unitsFor(scale, drawing.scale)
  if (!units) return
  drawing.scale = scale
  drawing.units = units
  setAttr(drawing.lines, 'transform', `scale(${1 / drawing.units})`)
  drawing.signScale = 0
  for (const tile of drawing.tiles) tile.isWritten = false
}

function writeTile({ shapes: { points }, units, scale }: Drawing, tile: Tile) {
  const path =
    tile.t === 'point'
      ? dots(points, tile, units)
      : partsToPath(points, tile.parts, units, 0.75 / scale)
  for (const element of tile.paths) element.setAttribute('d', path)
  tile.isWritten = true
}

/** Shows the tiles that meet the window and hides the others. */
function cull(drawing: Drawing, layer: FeatureLayer) {
  const { tiles, units } = drawing
  const window = shownWindow(viewAffine(layer)!, 0.12)
  const scale = S.view.k / growth()
  const isNewScale = scale !== drawing.signScale
  drawing.signScale = scale
  for (const tile of tiles) {
    const isInView =
      tile.x1 >= window.x0 && tile.x0 <= window.x1 && tile.y1 >= window.y0 && tile.y0 <= window.y1
    if (isInView && !tile.isWritten) writeTile(drawing, tile)
    if (tile.sign && isInView && (isNewScale || !tile.isShown)) {
      tile.sign.setAttribute('d', signs(drawing.shapes.points, tile, units, units / scale))
    }
    if (isInView === tile.isShown) continue
    tile.isShown = isInView
    for (const path of [...tile.paths, tile.sign]) {
      if (path) setAttr(path, 'display', isInView ? null : 'none')
    }
  }
}

let clips = 0

/** The group that holds the features of a layer, cut to the terrain. */
function featureGroup(layer: FeatureLayer): SVGGElement | undefined {
  const host = layerG(layer)
  if (!host) return undefined
  const known = layerG(layer, 'feat')
  if (known) return known
  const group = mk('g', { class: 'lg-feat' }, host)
  const edges = mk('clipPath', { id: `fclip_${++clips}` }, mk('defs', {}, group))
  mk('rect', {}, edges)
  return group
}

function clip(group: SVGGElement, layer: FeatureLayer) {
  const box = clipBox(layer)
  const edges = group.querySelector('clipPath')!
  setAttr(group, 'clip-path', box ? `url(#${edges.id})` : null)
  if (!box) return
  const { x0, y0, x1, y1 } = box
  const rect = edges.firstElementChild!
  for (const [name, value] of Object.entries({ x: x0, y: y0, width: x1 - x0, height: y1 - y0 })) {
    setAttr(rect, name, +value.toFixed(3))
  }
}

function drawLayer(layer: FeatureLayer) {
  const group = featureGroup(layer)
  const shapes = shapesOf(layer.feat)
  if (!group || !shapes) return
  const { kindOn, itemOn, feat } = layer
  const made = [shapes, kindOn, itemOn, feat.items[0].t === 'point' && growth()]
  let drawing = drawings.get(group)
  if (!drawing || made.some((part, n) => part !== drawing!.made[n])) {
    drawing?.lines.remove()
    drawing = makeDrawing(layer, shapes, made)
    drawings.set(group, drawing)
    group.append(drawing.lines)
  }
  rescale(drawing, S.view.k)
  cull(drawing, layer)
  clip(group, layer)
}

/** Draws the features of all layers shown, from what the state says. */
export const drawFeatures: FramePainter = {
  name: 'features',
  ofMap: true,
  rests: true,
  paint() {
    for (const layer of featureLayers()) if (isLayerShown(layer)) drawLayer(layer)
  },
}

import { isWholePage } from '../core/state/easel'
import { curLayer } from '../core/state/layers'
import type { Layer } from '../core/state/state'
import { FONT } from '../mapview/marks/style'
import { attempt } from '../mapview/view/frame'
import { carryDrawings } from '../mapview/view/ground'
import type { Scene } from './renderer'
import { d3WorldMapper, type Point } from './sight'
import { d3Land, type Land, layersOn } from './terrain-grid'

export type Pen = CanvasRenderingContext2D

/** What the drawings above the terrain are made with. All sizes are CSS pixels. */
export interface Overlay extends Scene {
  pen: Pen
  /** The layer whose terrain is shown. */
  land: Land
  /** The layers whose drawings stand on it, lowest first. */
  layers: Layer[]
  /** The current one, when it is among them: what the tools do is done on it. */
  live?: Layer
  /** Where the ground at a place in work-grid cells lies. */
  at(x: number, y: number): Point
  /** The 3D view itself is drawn, not a picture of it. */
  isScreen: boolean
}

export interface OverlayPainter {
  name: string
  paint(overlay: Overlay): void
  /** Belongs to a tool: pictures leave it out. */
  isTool?: boolean
  /** Has room on a whole page only; 3D views in windows go without. */
  ofPage?: boolean
}

/** What lies over the terrain, lowest first. `start.ts` fills it. */
export const overlayPainters: OverlayPainter[] = []

/** Draws all that lies over the terrain; the marks of the tools only on the screen. */
export function d3DrawOverlay(pen: Pen, scene: Scene, isScreen: boolean) {
  const land = d3Land()
  if (!land) return
  carryDrawings()
  const layers = layersOn(land)
  const live = layers.find((layer) => layer === curLayer())
  const at = d3WorldMapper(scene.view)
  const overlay = { ...scene, pen, land, layers, live, at, isScreen }
  for (const { name, paint, isTool, ofPage } of overlayPainters) {
    if ((isTool && !isScreen) || (ofPage && !isWholePage())) continue
    pen.save()
    attempt(name, () => paint(overlay))
    pen.restore()
  }
}

interface Letters {
  size: number
  color: string
  weight?: number
  /** Width of the white edge that sets the text off from the ground. */
  halo?: number
  align?: CanvasTextAlign
}

/** Writes a text with its middle, or the end that `align` names, at a place. */
export function write(pen: Pen, text: string, [x, y]: Point, letters: Letters) {
  const { size, color, weight = 600, halo = 0, align = 'center' } = letters
  pen.font = `${weight} ${size}px ${FONT}`
  pen.textAlign = align
  pen.textBaseline = 'middle'
  if (halo) {
    pen.lineJoin = 'round'
    pen.lineWidth = halo
    pen.strokeStyle = 'rgba(255,255,255,.92)'
    pen.strokeText(text, x, y)
  }
  pen.fillStyle = color
  pen.fillText(text, x, y)
}

export interface Stroke {
  color: string
  width: number
  dash?: number[]
  /** Width of the white casing that sets the line off from the ground, on both sides together. */
  casing?: number
}

/** Strokes a path, in its casing when it has one. */
export function stroke(pen: Pen, path: Path2D, { color, width, dash = [], casing = 0 }: Stroke) {
  pen.lineCap = 'round'
  pen.lineJoin = 'round'
  pen.setLineDash(dash)
  if (casing) {
    pen.strokeStyle = 'rgba(255,255,255,.9)'
    pen.lineWidth = width + casing
    pen.stroke(path)
  }
  pen.strokeStyle = color
  pen.lineWidth = width
  pen.stroke(path)
  pen.setLineDash([])
}

export function polyline(points: Point[]): Path2D {
  const path = new Path2D()
  for (const point of points) path.lineTo(...point)
  return path
}

/** A filled disc with a ring around it. */
export function disc(pen: Pen, [x, y]: Point, radius: number, fill: string, ring?: Stroke) {
  const path = new Path2D()
  path.arc(x, y, radius, 0, 2 * Math.PI)
  pen.fillStyle = fill
  pen.fill(path)
  if (ring) stroke(pen, path, ring)
}

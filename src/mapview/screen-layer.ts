import type { Layer } from '../core/state'
import type { Frame } from './frame'

/** What the marks of the screen layer are drawn for. All their positions are stage pixels. */
export interface Screen extends Frame {
  /** The current layer, while it is visible and on the page shown. */
  live?: Layer
}

export interface ScreenPainter {
  name: string
  paint(group: SVGGElement, screen: Screen): void
}

/** What draws the marks above the map, in this order: later ones lie on top. */
export const screenPainters: ScreenPainter[] = []

/** Draws all marks anew. */
export function renderScreenLayer(_frame: Frame) {}

import { clearEl } from '../../core/markup/element'
import { onStage, part } from '../../core/state/easel'
import { curLayer, isLayerShown } from '../../core/state/layers'
import type { Layer } from '../../core/state/state'
import { attempt, type Frame } from '../view/frame'

/** What the marks of the screen layer are drawn for. All their positions are stage pixels. */
interface Screen extends Frame {
  /** The current layer, while it is visible and on the page shown. */
  live?: Layer
}

export interface ScreenPainter {
  name: string
  paint(group: SVGGElement, screen: Screen): void
  /** Draws what only the stage has; maps in windows go without. */
  ofStage?: boolean
}

/** What draws the marks above the map, in this order: later ones lie on top. `start.ts` fills it. */
export const screenPainters: ScreenPainter[] = []

/** Draws all marks anew: they are few, and keep their size at every zoom. */
export function renderScreenLayer(frame: Frame) {
  const group = part<SVGGElement>('gScreen')
  clearEl(group)
  const layer = curLayer()
  const screen: Screen = { ...frame, live: layer && isLayerShown(layer) ? layer : undefined }
  for (const { name, paint, ofStage } of screenPainters) {
    if (!ofStage || onStage()) attempt(name, () => paint(group, screen))
  }
}

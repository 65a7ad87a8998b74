import type { ShapeObject } from '../../lesson/records/objects'

/** The look that all shapes share, of whichever type they are. */
export type ShapeLook = Pick<
  ShapeObject,
  'fill' | 'fillAlpha' | 'stroke' | 'strokeWidth' | 'dash' | 'alpha'
>

/** Colours and line of a shape. An open one has nothing to fill. */
export function shapePaint(look: Required<ShapeLook>, dashes: string, isOpen: boolean) {
  return {
    fill: isOpen ? 'none' : look.fill,
    'fill-opacity': look.fillAlpha,
    stroke: look.stroke,
    'stroke-width': look.strokeWidth,
    'stroke-linejoin': 'round',
    'stroke-linecap': 'round',
    'stroke-dasharray': look.dash ? dashes : 'none',
    opacity: look.alpha,
  }
}

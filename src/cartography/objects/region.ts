import { inRing, meanOf } from '../../core/basics/corners'
import { clamp } from '../../core/basics/numbers'
import { mk } from '../../core/markup/element'
import type { Affine, MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { cornerPath } from '../../mapview/marks/path-text'
import { screenToDem } from '../../mapview/view/view'
import type { AreaItem } from '../symbols/item'
import { symDrawing, symGet } from '../symbols/symbol-library'
import { isNamed, writeName } from './symbol'
import { EDGE, SELECTED, type Thing } from './things'

/** A symbol that fills a region. */
export type Region = MapSymbol & { poly: [number, number][] }

export function isRegion(symbol: MapSymbol): symbol is Region {
  return (symbol.poly?.length ?? 0) >= 3
}

/** The colours of a region whose symbol the library lacks. */
const WATER = { fill: 'rgba(95,168,216,.30)', stroke: '#2b6fa0' }

export function regionColors({ sym }: Pick<Region, 'sym'>) {
  const item = symGet(sym)
  return item?.area ? { fill: item.fill, stroke: item.stroke } : WATER
}

/** Pixels within which the tile of a motif can be made out. */
const TILE = { least: 18, most: 900 }

/** Patterns are found by their ids in the whole page, in which several maps may lie. */
let patterns = 0

/** The motif of a ground cover, which lies on the terrain and grows with it. */
function addPattern(group: SVGGElement, item: AreaItem, side: number): string {
  const id = `arpat${++patterns}`
  const size = { width: side, height: side, patternUnits: 'userSpaceOnUse' }
  const pattern = mk('pattern', { id, ...size }, mk('defs', {}, group))
  const motif = symDrawing(item).lastElementChild
  motif?.setAttribute('transform', `scale(${side / 10})`)
  motif?.setAttribute('opacity', '1')
  if (motif) pattern.append(motif)
  return `url(#${id})`
}

/** A region on the map. It is drawn about its first corner, and again at every new zoom. */
export function regionThing(region: Region, isSelected: boolean, to: Affine): Thing {
  const { poly, name, sym } = region
  const [[x0, y0]] = poly
  const [across, down] = [to.sx, to.sy].map((cells) => (cells * S.view.k) / growth())
  const points = poly.map(([x, y]): [number, number] => [(x - x0) * across, (y - y0) * down])
  const d = `${cornerPath(points)}Z`
  const item = symGet(sym)
  const isShown = isNamed(region)
  return {
    record: region,
    at: [x0, y0],
    look: JSON.stringify([sym, !!item, d, isSelected, isShown && name]),
    draw(group) {
      const { fill, stroke } = regionColors(region)
      const joins = { 'stroke-linejoin': 'round' }
      mk('path', { d, fill, ...EDGE, ...joins }, group)
      if (item?.area) {
        const side = clamp(item.gap * across, TILE.least, TILE.most)
        mk('path', { d, fill: addPattern(group, item, side) }, group)
      }
      mk(
        'path',
        { d, fill: 'none', stroke, 'stroke-width': isSelected ? 2.2 : 1.5, ...joins },
        group,
      )
      if (isSelected) mk('path', { d, ...SELECTED }, group)
      const [x, y] = meanOf(points)
      if (isShown) writeName(group, name, x, y - 6)
    },
  }
}

export const isOnRegion = ({ poly }: Region, sx: number, sy: number) =>
  inRing(...screenToDem(sx, sy), poly)

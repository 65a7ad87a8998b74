import { curLayer, isLayerShown } from '../../core/layers'
import type { ElevMark, MapSymbol } from '../../core/records'
import { part } from '../../core/sheet'
import { type Layer, S } from '../../core/state'
import type { FramePainter } from '../../mapview/frame'
import { demToScreen } from '../../mapview/view'
import { symTypeName } from '../symbol-library'
import { markThing } from './elev-mark'
import { isRegion, type Region, regionThing } from './region'
import { symbolThing } from './symbol'
import { showThings, type Thing } from './things'

/** What the user has set on a layer, as far as the legend doesn't hide it, each lowest first. */
interface MapObjects {
  marks: ElevMark[]
  regions: Region[]
  symbols: MapSymbol[]
}

const NONE: MapObjects = { marks: [], regions: [], symbols: [] }

/** What the legend lets be seen on a layer. */
export function objectsOf(layer?: Layer): MapObjects {
  if (!layer) return NONE
  const { sub, symOff } = layer
  const symbols = layer.symbols.filter((symbol) => symOff?.[symTypeName(symbol)] !== false)
  return {
    marks: sub.emk === false ? [] : layer.elevMarks,
    regions: symbols.filter(isRegion),
    symbols: symbols.filter(({ poly }) => !poly),
  }
}

/** What the map shows of the current layer. The cartography view also shows that of a hidden one. */
export function shownObjects(): MapObjects {
  const layer = curLayer()
  return layer && (S.mapMode || isLayerShown(layer)) ? objectsOf(layer) : NONE
}

/** Pixels beyond the edge of the map within which something may still reach into it. */
const MARGIN = 200

/** Draws symbols, regions and heights above all other marks of the map. */
export const mapObjects: FramePainter = {
  name: 'symbols and heights',
  paint({ W, H }) {
    const { marks, regions, symbols } = shownObjects()
    const isSelected = (record: object) => S.selObj?.ref === record
    const isNear = ({ at }: Thing) => {
      const [x, y] = demToScreen(...at)
      return x > -MARGIN && y > -MARGIN && x < W + MARGIN && y < H + MARGIN
    }
    showThings(part<SVGGElement>('gObjects'), [
      ...marks.map((mark) => markThing(mark, isSelected(mark))).filter(isNear),
      ...regions.map((region) => regionThing(region, isSelected(region))),
      ...symbols.map((symbol) => symbolThing(symbol, isSelected(symbol))).filter(isNear),
    ])
  },
}

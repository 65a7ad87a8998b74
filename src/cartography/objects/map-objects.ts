import { part } from '../../core/state/easel'
import { curLayer, isLayerShown } from '../../core/state/layers'
import type { Annotation, ElevMark, MapSymbol } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import type { Frame, FramePainter } from '../../mapview/view/frame'
import { demToScreen, viewAffine } from '../../mapview/view/view'
import { carry } from '../../terrain/grid/affine'
import { symTypeName } from '../symbols/symbol-library'
import { annotationFrame } from './annotation'
import { markThing } from './elev-mark'
import { isRegion, type Region, regionThing } from './region'
import { symbolThing } from './symbol'
import { showThings, type Thing } from './things'

/** What the user has set on a layer, as far as the legend doesn't hide it, each lowest first. */
interface MapObjects {
  /** Drawn shapes and words. */
  drawn: Annotation[]
  marks: ElevMark[]
  regions: Region[]
  symbols: MapSymbol[]
}

const NONE: MapObjects = { drawn: [], marks: [], regions: [], symbols: [] }

/** What the legend lets be seen on a layer. */
export function objectsOf(layer: Layer): MapObjects {
  const { sub, symOff } = layer
  const symbols = layer.symbols.filter((symbol) => symOff?.[symTypeName(symbol)] !== false)
  return {
    drawn: sub.anno === false ? [] : layer.annotations,
    marks: sub.emk === false ? [] : layer.elevMarks,
    regions: symbols.filter(isRegion),
    symbols: symbols.filter(({ poly }) => !poly),
  }
}

/** Whether the map shows what is set on a layer. The cartography view does so for a hidden current one. */
export function showsObjects(layer: Layer): boolean {
  const isOn = isLayerShown(layer) || (S.mapMode && layer === curLayer())
  return isOn && !!viewAffine(layer)
}

/** What can be taken hold of: the things on the current layer, as far as they are shown. */
export function objectsInReach(): MapObjects {
  const layer = curLayer()
  return layer && showsObjects(layer) ? objectsOf(layer) : NONE
}

/** Pixels beyond the edge of the map within which something may still reach into it. */
const MARGIN = 200

function thingsOn(layer: Layer, { W, H }: Frame): Thing[] {
  const to = showsObjects(layer) && viewAffine(layer)
  if (!to) return []
  const { drawn, marks, regions, symbols } = objectsOf(layer)
  const isSelected = (record: object) => S.selObj?.ref === record
  const inView = (thing: Thing) => ({ ...thing, at: carry(to, thing.at) })
  const isNear = ({ at }: Thing) => {
    const [x, y] = demToScreen(...at)
    return x > -MARGIN && y > -MARGIN && x < W + MARGIN && y < H + MARGIN
  }
  return [
    ...marks.map((mark) => inView(markThing(mark, isSelected(mark)))).filter(isNear),
    ...regions.map((region) => inView(regionThing(region, isSelected(region), to))),
    ...symbols.map((symbol) => inView(symbolThing(symbol, isSelected(symbol)))).filter(isNear),
    ...drawn.filter(isSelected).map((one) => inView(annotationFrame(one, to))),
  ]
}

/** Draws symbols, regions and heights above all other marks of the map. */
export const mapObjects: FramePainter = {
  name: 'symbols and heights',
  paint(frame) {
    const things = S.layers.flatMap((layer) => thingsOn(layer, frame))
    showThings(part<SVGGElement>('gObjects'), things)
  },
}

import styleSvg from 'lucide-static/icons/palette.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { on } from '../../core/joints/announce'
import { curLayer } from '../../core/state/layers'
import type { ElevMark, MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import type { MenuEntry } from '../../core/windows/menu'
import { toast } from '../../core/windows/messages'
import { type ContourLabel, hitCtLabel } from '../../mapview/contours/contour-labels'
import type { HitTest } from '../../mapview/hand/hit-tests'
import { evPos } from '../../mapview/hand/pointer'
import { removeSelected, selectOnMap } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { refusesTools } from '../../terrain/layer/locked'
import { isOnAnnotation } from './annotation'
import { isOnMark } from './elev-mark'
import { objectsInReach } from './map-objects'
import { hitSymbol3d } from './marks-3d'
import { dragAnnotation, dragMark, dragSymbol, hold } from './moves'
import { showSymbolRename } from './name-box'
import { isOnRegion } from './region'
import { isOnSymbol } from './symbol'
import { openSymPop } from './symbol-popover'

/** The entry that takes the selected thing away. */
export const deleteEntry = (label = '删除该对象'): MenuEntry => ({
  label,
  icon: deleteSvg,
  hint: 'Delete',
  danger: true,
  run: removeSelected,
})

/** Takes a record out of a list of the current layer. False when the layer is locked. */
function takeOut<T>(list: T[] | undefined, ref: unknown): boolean {
  if (refusesTools()) return false
  const index = list?.indexOf(ref as T) ?? -1
  if (index < 0) return true
  pushUndo()
  list!.splice(index, 1)
  toast('已删除该对象')
  return true
}

const symbolHits: HitTest = {
  kind: 'sym',
  hit(sx, sy) {
    const ref = objectsInReach().symbols.findLast((symbol) => isOnSymbol(symbol, sx, sy))
    return ref && { kind: 'sym', ref }
  },
  hit3d: hitSymbol3d,
  press: (hit, at) =>
    hold(hit, at, dragSymbol, () => showSymbolRename(hit.ref as MapSymbol, at.sx, at.sy)),
  edit(hit, event) {
    selectOnMap(hit)
    showSymbolRename(hit.ref as MapSymbol, ...evPos(event))
  },
  menu: ({ ref }, { clientX, clientY }) => [
    {
      label: '符号样式…',
      icon: styleSvg,
      hint: '大小 / 配色',
      run: () => openSymPop(ref as MapSymbol, clientX, clientY),
    },
    deleteEntry(),
  ],
  remove: ({ ref }) => takeOut(curLayer()?.symbols, ref),
}

/** Symbols that fill a region. */
const regionHits: HitTest = {
  ...symbolHits,
  hit(sx, sy) {
    const ref = objectsInReach().regions.findLast((region) => isOnRegion(region, sx, sy))
    return ref && { kind: 'sym', ref }
  },
}

const markHits: HitTest = {
  kind: 'elev',
  hit(sx, sy) {
    const ref = objectsInReach().marks.findLast((mark: ElevMark) => isOnMark(mark, sx, sy))
    return ref && { kind: 'elev', ref }
  },
  press: (hit, at) => hold(hit, at, dragMark),
  menu: () => [deleteEntry()],
  remove: ({ ref }) => takeOut(curLayer()?.elevMarks, ref),
}

/** Words, lines and shapes that are drawn on the map. */
const annotationHits: HitTest = {
  kind: 'anno',
  hit(sx, sy) {
    const ref = objectsInReach().drawn.findLast((one) => isOnAnnotation(one, sx, sy))
    return ref && { kind: 'anno', ref }
  },
  press: (hit, at) => hold(hit, at, dragAnnotation),
  menu: () => [deleteEntry()],
  remove: ({ ref }) => takeOut(curLayer()?.annotations, ref),
}

/** The numbers on contour lines. They follow the lines, so only "sel" takes hold of them. */
const labelHits: HitTest = {
  kind: 'ctlab',
  hit: hitCtLabel,
  press: (hit, at) => S.tool === 'sel' && hold(hit, at),
  menu: () => [deleteEntry()],
  remove({ ref }) {
    const layer = curLayer()
    if (!layer || refusesTools()) return false
    pushUndo()
    layer.labHidden = { ...layer.labHidden, [(ref as ContourLabel).key]: true }
    toast('已删除该等高线注记')
  },
}

export const objectHits = [symbolHits, markHits, annotationHits, labelHits]

/** What covers a stretch of the map lies below all that stands in it. */
export const areaHits = [regionHits]

/** These things are of the current layer: when another becomes current, they are no longer selected. */
export function startSelection() {
  let owner = curLayer()
  on('selection', () => {
    owner = curLayer()
  })
  on('layers', () => {
    const isOwn = objectHits.some(({ kind }) => kind === S.selObj?.kind)
    if (isOwn && owner !== curLayer()) selectOnMap()
  })
}

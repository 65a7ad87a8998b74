import styleSvg from 'lucide-static/icons/palette.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import { on } from '../../core/joints/announce'
import { curLayer } from '../../core/state/layers'
import type { ElevMark, MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import type { MenuEntry } from '../../core/windows/menu'
import { toast } from '../../core/windows/messages'
import { type ContourLabel, hitCtLabel } from '../../mapview/contours/contour-labels'
import type { HitTest, MapHit } from '../../mapview/hand/hit-tests'
import { evPos } from '../../mapview/hand/pointer'
import { removeSelected, selectOnMap } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { refusesTools } from '../../terrain/layer/locked'
import { isOnMark } from './elev-mark'
import { objectsInReach } from './map-objects'
import { hitSymbol3d } from './marks-3d'
import { dragMark, dragSymbol, hold } from './moves'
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

function hitSymbol(sx: number, sy: number): MapHit | undefined {
  const { symbols, regions } = objectsInReach()
  const ref =
    symbols.findLast((symbol) => isOnSymbol(symbol, sx, sy)) ??
    regions.findLast((region) => isOnRegion(region, sx, sy))
  return ref && { kind: 'sym', ref }
}

/** Symbols and regions. A symbol lies above the region that it stands in. */
const symbolHits: HitTest = {
  kind: 'sym',
  hit: hitSymbol,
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

export const objectHits = [symbolHits, markHits, labelHits]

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

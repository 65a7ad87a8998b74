/*
 * Ties the panel of the selected thing to the selection, in both directions. Each 'selection'
 * announcement fills the name field and the hint from S.selObj, and input in the field goes back
 * to the same record as an undoable edit. Both ways ask named() and layerOf(), so they agree on
 * whose name it is and which layer the edit belongs to.
 */
import { fmtInt } from '../../core/basics/numbers'
import { isBeingTyped } from '../../core/input/typing'
import { on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import type { ElevMark, MapSymbol, Route } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { clearAllSel, removeSelected } from '../../mapview/hand/tools'
import { editInSeries } from '../../mapview/undo/edit-series'
import { requestView } from '../../mapview/view/frame'

type Selected = NonNullable<typeof S.selObj>

/** What can be done with each kind of thing on the map. */
const HINTS: Record<string, (selected: Selected) => string> = {
  sym({ ref }) {
    const { poly } = ref as MapSymbol
    return poly
      ? `面状符号（${poly.length} 个顶点）：拖动整体移动，可改名；右键或 Delete 删除。`
      : '拖动可移动；改名称即时生效；单击图上符号也能直接改名；右键或 Delete 删除。'
  },
  route: ({ ref }) =>
    `这是路线批注（${(ref as Route).pts.length} 个点）：可改名，二维/三维都会显示；右键或 Delete 删除。`,
  ctlab: ({ ref }) =>
    `这是自动生成的等高线注记（${fmtInt((ref as ElevMark).e)} m）。可以删除；位置由等高线决定，不能拖动。`,
  flabel: () => '这是要素标注，位置由要素决定；右键或 Delete 删除。',
  elev: () => '高程标注：拖动可移动位置，数值取所在等高线的高程。',
}

/** The selected thing, when it has a name of its own. */
function named(): { name: string } | undefined {
  // For a ctlab, flabel or elev the answer is undefined, which disables the field and leaves the
  // input handler nothing to rename.
  const { selObj } = S
  return selObj && ['sym', 'route'].includes(selObj.kind)
    ? (selObj.ref as { name: string })
    : undefined
}

/** Routes may lie on other layers than the current one. */
const layerOf = () => (S.selObj?.layer as Layer | undefined) ?? curLayer()

/**
 * Without a selection it returns at once and leaves field and hint as they were. A field that is
 * being typed in isn't written to, since that would disturb the typing.
 */
function syncObjBox() {
  const { selObj } = S
  if (!selObj) return
  const field = $<HTMLInputElement>('objName')
  const owner = named()
  field.disabled = !owner || !!layerOf()?.locked
  if (!isBeingTyped(field)) field.value = owner?.name ?? ''
  setText($('objHint'), HINTS[selObj.kind]?.(selObj) ?? '')
  // Symbols are named on the map itself.
  $('objBox').classList.toggle('stays', selObj.kind === 'route')
}

export function startObjectBox() {
  $('objName').addEventListener('input', ({ target }) => {
    // The owner is looked up when the edit runs; the check on the next line makes the assertion
    // hold.
    const rename = () => Object.assign(named()!, { name: (target as HTMLInputElement).value })
    if (named()) editInSeries(rename, layerOf())
    requestView()
  })
  $('objDel').addEventListener('click', removeSelected)
  $('objDeselect').addEventListener('click', () => clearAllSel())
  on('selection', syncObjBox)
}

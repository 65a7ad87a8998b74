import { announce } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { curLayer, layerG } from '../../core/state/layers'
import type { Annotation, AnnotationType, Cell } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tolConfirm } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { refusesTools } from '../../terrain/layer/locked'
import { type MapTool, pointTool } from '../hand/pointer'
import { clearAllSel } from '../hand/tools'
import { buildVectorAnno } from '../marks/annotations'
import { afterEditableChange, pushUndo } from '../undo/history'
import { draw2d, requestView } from '../view/frame'

/** A shape in the colour and width that the annotation panel shows, as large on screen as it says. */
export function newAnnotation(type: AnnotationType, pts: Cell[]): Annotation {
  const color = $<HTMLInputElement>('annoColor').value
  const w = Number($<HTMLInputElement>('annoWidth').value)
  return { type, pts, color, w, scale: 1 / S.view.k }
}

/** Puts a shape on a layer, in the cells of that, as one undo step. Nobody draws to see nothing of it. */
export function addAnnotation(annotation: Annotation, layer = curLayer()) {
  pushUndo(layer)
  if (!layer) return
  layer.annotations.push(annotation)
  if (layer.sub.anno === false) {
    layer.sub = { ...layer.sub, anno: true }
    announce('layers')
  }
  buildVectorAnno(layer)
  requestView()
}

/** Whether one of the points lies closer to `place` than `distance`. */
function minDist(points: Cell[], place: Cell, distance: number): boolean {
  return points.some((point) => Math.hypot(point.x - place.x, point.y - place.y) < distance)
}

/** Pixels that a point of a stroke keeps from all others. */
const STROKE_STEP = 0.8

/** Pixels that a shape must be longer than. */
const SHAPE_LEAST = 4

/** Starts a shape at a place of the current layer. `dragAnnotation` goes on with it. */
export function beginAnnotation(type: AnnotationType, { x, y }: Cell) {
  const pts = [{ x, y }]
  if (type !== 'draw') pts.push({ x, y })
  S.pending = newAnnotation(type, pts)
  S.fastDraw = type === 'draw'
}

/** The pointer has moved to another place: a stroke grows, a shape gets its second point. */
export function dragAnnotation({ x, y }: Cell) {
  const { pending, view } = S
  if (!pending) return
  if (pending.type !== 'draw') pending.pts[1] = { x, y }
  else if (!minDist(pending.pts, { x, y }, STROKE_STEP / view.k)) pending.pts.push({ x, y })
  requestView()
}

export function dropAnnotation() {
  S.pending = undefined
  S.fastDraw = false
}

/** Puts the shape on the layer as one undo step. False when it was too short and is dropped. */
export function endAnnotation(): boolean {
  const { pending, view } = S
  dropAnnotation()
  if (!pending) return false
  const [from, to] = pending.pts
  const isLong =
    pending.type === 'draw' ? !!to : !minDist([from], to, (SHAPE_LEAST + 1e-6) / view.k)
  if (isLong) addAnnotation(pending)
  return isLong
}

/** A tool that draws a shape from the press to the release. */
export function shapeTool(type: AnnotationType): MapTool {
  return (press) => {
    beginAnnotation(type, press)
    return { move: dragAnnotation, end: endAnnotation, drop: dropAnnotation }
  }
}

/** Pixels around an annotation where the eraser still hits it. */
const ERASER_REACH = 7

/** The box that an annotation takes in its layer's cells; that of a text holds its letters. */
function boundsOf({ type, pts }: Annotation, drawn?: Element) {
  const xs = pts.map((point) => point.x)
  const ys = pts.map((point) => point.y)
  if (type === 'text' && drawn instanceof SVGGraphicsElement) {
    const { x, y, width, height } = drawn.getBBox()
    xs.push(x, x + width)
    ys.push(y, y + height)
  }
  return { x0: Math.min(...xs), y0: Math.min(...ys), x1: Math.max(...xs), y1: Math.max(...ys) }
}

/** Removes the topmost annotation at a place. */
export const eraseTool = pointTool(({ x, y }) => {
  const layer = curLayer()
  const drawn = layerG(layer, 'anno')?.children
  const reach = ERASER_REACH / S.view.k
  const index = (layer?.annotations ?? []).findLastIndex((annotation, i) => {
    const { x0, y0, x1, y1 } = boundsOf(annotation, drawn?.[i])
    return x >= x0 - reach && x <= x1 + reach && y >= y0 - reach && y <= y1 + reach
  })
  if (!layer || index < 0) return
  pushUndo()
  layer.annotations.splice(index, 1)
  buildVectorAnno()
  draw2d()
  toast('已删除 1 个标注')
})

/** Removes the annotations of the current layer. */
export function clearAnnotations() {
  const layer = curLayer()
  if (!layer?.annotations.length || refusesTools()) return
  pushUndo()
  layer.annotations = []
  S.pending = S.routePend = S.symArea = undefined
  clearAllSel()
  afterEditableChange(layer)
  toast('已清空标注')
}

/** Removes all that was drawn and placed on the current layer, after a question. */
export async function clearAllDrawn() {
  const layer = curLayer()
  if (!layer) return
  const lists = [layer.annotations, layer.symbols, layer.elevMarks, layer.routes ?? []]
  const count = lists.reduce((sum, list) => sum + list.length, 0)
  if (!count) return toast('图上还没有可清除的内容', 1800)
  if (refusesTools()) return
  const question =
    `一键清除将删除当前图层全部标注、符号、高程标注与路线（共 ${count} 项）。\n` +
    '清除后可用「撤销」恢复。继续？'
  if (!(await tolConfirm(question))) return
  pushUndo(layer)
  Object.assign(layer, { annotations: [], symbols: [], elevMarks: [], routes: [] })
  clearAllSel()
  afterEditableChange(layer)
  toast(`已清除 ${count} 项内容（可撤销恢复）`, 2600)
}

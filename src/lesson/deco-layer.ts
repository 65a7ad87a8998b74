import './deco-layer.css'
import { on } from '../core/announce'
import { $, clearEl, mk } from '../core/element'
import { operation } from '../core/operation'
import { attempt, onNextFrame } from '../mapview/frame'
import { boxOf } from './deco-box'
import { DECO_DRAW, DECO_OVERLAY, type DrawObject, type PageObject } from './objects'
import { canvasWH } from './page-scale'
import { LESSON, slideDeco } from './state'

/** The text that is open in the editor, which stands in its place. */
let edited: PageObject | undefined

export const isInEditor = (object: PageObject) => object === edited

/** Leaves out an object while an editor shows it. */
export function showAsEdited(object?: PageObject) {
  edited = object
  renderDecoLayer()
}

/** Draws an object into a group on a page of W × H page pixels. Types without a drawing stay out. */
export const drawDecoItem: DrawObject = (group, object, W, H, selected) => {
  const { x, y, w, h, turn } = boxOf(object, W, H)
  if (turn) group.setAttribute('transform', `rotate(${turn % 360} ${x + w / 2} ${y + h / 2})`)
  const draw = DECO_DRAW[object.type] as DrawObject | undefined
  draw?.(group, object, W, H, selected)
  for (const element of group.querySelectorAll('*')) element.setAttribute('data-deco', object.id)
}

function isShown({ hidden, hideInTeach }: PageObject): boolean {
  return !hidden && !(hideInTeach && LESSON.mode === 'teach')
}

function drawObjects(root: SVGGElement, W: number, H: number) {
  for (const object of LESSON.mode ? slideDeco() : []) {
    if (!isShown(object) || isInEditor(object)) continue
    const group = mk('g', { 'data-obj': object.id }, root)
    const isSelected = LESSON.mode === 'prep' && object === LESSON.sel
    attempt(`object "${object.type}"`, () => drawDecoItem(group, object, W, H, isSelected))
  }
}

/** Draws the objects of the page being edited at once. */
export const renderDecoLayer = operation(() => {
  const layer = $('decoSvg')
  const [W, H] = canvasWH()
  clearEl(layer)
  const root = mk('g', {}, layer)
  drawObjects(root, W, H)
  for (const paint of DECO_OVERLAY) attempt('page overlay', () => paint(root, W, H))
})

/** Draws them with the next display frame, however often it is called. */
export const decoRedraw = onNextFrame(renderDecoLayer)

/** Edits are recorded before they are made, so the next frame shows them without being asked. */
export function startDecoLayer() {
  for (const fact of ['page', 'mode', 'selection', 'history', 'frame size'] as const) {
    on(fact, decoRedraw)
  }
}

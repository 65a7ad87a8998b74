import { on } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { arrange, clearEl, mk, setAttr } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { attempt, onNextFrame } from '../../mapview/view/frame'
import { copyOf } from '../records/copies'
import { aboveObjects, type DrawObject, kindOf, type PageObject } from '../records/objects'
import { canvasWH } from '../records/page-scale'
import { LESSON, slideObjects } from '../records/state'
import { boxOf, isShown } from './object-box'

/** The text that is open in the editor, which stands in its place. */
let edited: PageObject | undefined

export const isInEditor = (object: PageObject) => object === edited

/** Leaves out an object while an editor shows it. */
export function showAsEdited(object?: PageObject) {
  edited = object
  renderObjects()
}

/**
 * Draws an object into its group, on a page of W × H page pixels. Its turn has a group of its own,
 * so that the outer one can be animated. Types without a drawing stay out.
 */
export const drawObject: DrawObject = (group, object, W, H) => {
  const { x, y, w, h, turn } = boxOf(object, W, H)
  const turned = mk('g', {}, group)
  if (turn) turned.setAttribute('transform', `rotate(${turn % 360} ${x + w / 2} ${y + h / 2})`)
  attempt(`object "${object.type}"`, () => kindOf(object)?.draw(turned, object, W, H))
  for (const element of group.querySelectorAll('*')) element.setAttribute('data-deco', object.id)
}

/** An object as it was drawn. The drawing stays until the record is another one. */
interface Drawing {
  /** Its record, but for the place. */
  record: unknown
  x: number
  y: number
  /** Holds all of it, and is cut where a window lies above. */
  group: SVGGElement
  /** Moves the drawing to where the object is now. */
  shift: SVGGElement
}

type Drawings = Map<string, Drawing>

/** What stands on the layers of easels, by the ids of the objects. */
const drawingsOn = new WeakMap<Element, Drawings>()

/** Whether an object has moved so far that its drawing may lack what has come onto the page. */
const isFar = (object: PageObject, { x, y }: Drawing) =>
  Math.abs(object.x - x) > 1 || Math.abs(object.y - y) > 1

/** The drawing of an object: what stands there, as long as only its place has changed. */
function drawingOf(object: PageObject, drawings: Drawings, W: number, H: number): Drawing {
  const { x, y, ...rest } = object
  const before = drawings.get(object.id)
  drawings.delete(object.id)
  const record = copyOf(rest, before?.record)
  if (before && record === before.record && !isFar(object, before)) return before
  // A layer that nobody sees has a document of its own, in which no photo is loaded.
  const group = part('decoObjects').ownerDocument.adoptNode(mk('g'))
  const shift = mk('g', {}, group)
  drawObject(mk('g', { 'data-obj': object.id }, shift), object, W, H)
  return { record, x, y, group, shift }
}

/** The objects that are drawn now, each in a group of `decoObjects`, lowest first. */
export const drawnObjects = (): PageObject[] =>
  (LESSON.mode ? slideObjects() : []).filter((object) => isShown(object) && !isInEditor(object))

function drawObjects(W: number, H: number) {
  const layer = part('decoObjects')
  const before: Drawings = drawingsOn.get(layer) ?? new Map()
  const drawn: Drawings = new Map()
  const groups = drawnObjects().map((object) => {
    const drawing = drawingOf(object, before, W, H)
    const [dx, dy] = [(object.x - drawing.x) * W, (object.y - drawing.y) * H]
    setAttr(drawing.shift, 'transform', dx || dy ? `translate(${dx} ${dy})` : null)
    drawn.set(object.id, drawing)
    return drawing.group
  })
  drawingsOn.set(layer, drawn)
  arrange(layer, groups)
}

/** Draws the objects of the page being edited, and what lies above them, on the easel of now. */
export function drawPageObjects() {
  const [W, H] = canvasWH()
  drawObjects(W, H)
  const above = part<SVGGElement>('decoAbove')
  clearEl(above)
  for (const paint of aboveObjects) attempt('page overlay', () => paint(above, W, H))
}

/** Draws the objects of the page being edited at once. What hasn't changed stays as it is. */
export const renderObjects = operation(drawPageObjects)

/** Draws them with the next display frame, however often it is called. */
export const redrawObjects = onNextFrame(renderObjects)

/** Every edit is shown without being asked. */
export function startObjects() {
  for (const fact of ['page', 'mode', 'selection', 'edit', 'frame size'] as const) {
    on(fact, redrawObjects)
  }
}

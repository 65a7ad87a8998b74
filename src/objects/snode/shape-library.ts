import frameSvg from 'lucide-static/icons/square-dashed.svg?raw'
import roundSvg from 'lucide-static/icons/squircle.svg?raw'
import { toast } from '../../core/windows/messages'
import { insertObjects } from '../../lesson/page/edit-objects'
import { kindOf, newObjectId, type PageObject, type ShapeKind } from '../../lesson/records/objects'
import { shapeKinds } from '../shape/shape'
import { type ShapeFields, type ShapeName, turnInto } from '../shape/turn-shape'
import type { SnodeKind } from './outlines'
import { snodeKinds } from './snode'

/** A shape that can be inserted, and that others can become. */
interface LibraryShape extends ShapeName {
  fields: ShapeFields
  /** What a new one has, and one that is made of another hasn't. */
  look?: { fill?: string; fillAlpha: number }
}

const shape = (kind: ShapeKind, fields: Partial<ShapeFields> = {}): LibraryShape => ({
  ...shapeKinds[kind],
  fields: { type: 'shape', kind, ...fields },
  look: { fillAlpha: 0.12 },
})

const snode = (kind: SnodeKind): LibraryShape => ({
  ...snodeKinds[kind],
  fields: { type: 'snode', kind },
})

/** By their keys, in the order of the gallery. */
export const shapeLibrary: Record<string, LibraryShape> = {
  rect: shape('rect', { radius: 6 }),
  round: { ...shape('rect', { radius: 14 }), label: '圆角矩形', icon: roundSvg },
  ellipse: shape('ellipse'),
  line: shape('line'),
  arrow: shape('arrow'),
  tri: shape('tri'),
  star: shape('star'),
  bracket: { ...shape('rect', { radius: 0, dash: true }), label: '强调框', icon: frameSvg },
  diamond: snode('diamond'),
  pentagon: snode('pentagon'),
  bubble: snode('bubble'),
  bracket2: { ...snode('bracket'), look: { fill: 'none', fillAlpha: 0 } },
  cross: snode('cross'),
}

/** Adds a shape of the library to the middle of the page, selects and answers it. */
export function insertShape(key: string): PageObject | undefined {
  if (!Object.hasOwn(shapeLibrary, key)) return undefined
  const { label, fields, look } = shapeLibrary[key]
  const place = { x: 0.34, y: 0.3, w: 0.15, h: 0.267 }
  const object = { id: newObjectId(), ...place, ...fields } as PageObject
  Object.assign(object, kindOf(object)?.presets, look, fields)
  insertObjects(object)
  toast(`已插入${label}：拖四角改大小，上方可改填充与轮廓`, 3000)
  return object
}

/** Makes this shape of all selected ones. False when they were that already. */
export function changeShape(key: string): boolean {
  return Object.hasOwn(shapeLibrary, key) && turnInto(shapeLibrary[key].fields)
}

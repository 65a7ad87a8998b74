import type { MenuEntry } from '../../core/windows/menu'
import { editedObjects } from '../../lesson/page/selection'
import { kindOf, type PageObject, withPresets } from '../../lesson/records/objects'
import { pushUndo } from '../../mapview/undo/history'

/** What a kind of shape is called and shown with in menus and in the gallery. */
export interface ShapeName {
  label: string
  /** Raw text of an icon of the icon package. */
  icon: string
}

/** What makes it this shape, besides place and look. */
export interface ShapeFields {
  type: 'shape' | 'snode'
  kind: string
  radius?: number
  dash?: boolean
}

const isShape = ({ type }: PageObject) => type === 'shape' || type === 'snode'

/** A shape with all of its look, also what the presets of its type say. */
const wholeLook = (shape: PageObject) =>
  withPresets<object, object>(shape, kindOf(shape)?.presets ?? {})

const hasAll = (shape: object, fields: object) =>
  Object.entries(fields).every(([name, value]) => shape[name as keyof typeof shape] === value)

/**
 * Makes other shapes of those that are selected, as one step. Place, size and look stay, whichever
 * type they had; only these fields change. False when they were so already.
 */
export function turnInto(fields: ShapeFields): boolean {
  const changed = editedObjects().filter(
    (object) => isShape(object) && !hasAll(wholeLook(object), fields),
  )
  if (!changed.length) return false
  pushUndo()
  for (const shape of changed) Object.assign(shape, wholeLook(shape), fields)
  return true
}

/** What the menu of a shape offers: the kinds of its type that it can become. */
export const kindEntries = (
  type: ShapeFields['type'],
  kinds: Record<string, ShapeName>,
  now: string,
): MenuEntry[] =>
  Object.entries(kinds).map(([kind, name]) => ({
    ...name,
    on: kind === now,
    run: () => turnInto({ type, kind }),
  }))

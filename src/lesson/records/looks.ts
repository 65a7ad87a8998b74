import type { PageObject } from './objects'

type Fields = Record<string, unknown>

/**
 * How an object is looked at, such as the view of a map inside it. All undo steps share the record: so
 * what they put back is looked at as it was last.
 */
class Look {
  fields: Fields = {}
}

const looks = new WeakMap<PageObject, Look>()

/** An object as undo steps keep it: the fields of these names stand apart. */
export function keepObject(object: PageObject, names: readonly string[]): Fields {
  const look = looks.get(object) ?? new Look()
  looks.set(object, look)
  look.fields = {}
  const edited: Fields = { look }
  for (const [name, value] of Object.entries(object)) {
    const record = names.includes(name) ? look.fields : edited
    record[name] = value
  }
  if (Array.isArray(edited.deco)) edited.deco = edited.deco.map((inner) => keepObject(inner, names))
  return edited
}

/** Makes an object of such a record again. */
export function objectFrom({ look, deco, ...edited }: Fields): PageObject {
  const inner = Array.isArray(deco) && { deco: deco.map(objectFrom) }
  const object = { ...edited, ...inner, ...(look as Look).fields } as unknown as PageObject
  looks.set(object, look as Look)
  return object
}

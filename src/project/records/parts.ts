/** A long list of a record, as JSON. */
export class Json {
  readonly text: string

  constructor(text: string) {
    this.text = text
  }
}

/**
 * What a workspace has of samples, pictures, films and fetched features: most of its weight, and it
 * seldom changes.
 */
export type Heavy = Float32Array | string | Json

/** Stands in a record for a heavy part that lies beside it. */
export interface Stand {
  $part: string
}

/**
 * Letters from which on a text is heavy. Pictures of pages are, too: the record stays small enough to be
 * written while the document ends.
 */
export const HEAVY_TEXT = 4000

export const isHeavy = (value: unknown): value is Float32Array | string =>
  value instanceof Float32Array || (typeof value === 'string' && value.length > HEAVY_TEXT)

export const isStand = (value: object): value is Stand =>
  '$part' in value && Object.keys(value).length === 1

/** Tells the parts of this run from those of others. */
const RUN = Date.now().toString(36) + Math.random().toString(36).slice(2, 8)
let count = 0

/** Samples and lists never change once they are made, and a text is the same wherever it stands. */
const others = new WeakMap<object, string>()
let texts = new Map<string, string>()

/** The part that this value is from now on. */
export function rememberPart(name: string, value: Heavy) {
  if (typeof value === 'string') texts.set(value, name)
  else others.set(value, name)
}

function nameOf(value: Heavy): string {
  const known = typeof value === 'string' ? texts.get(value) : others.get(value)
  if (known) return known
  const name = `${RUN} ${++count}`
  rememberPart(name, value)
  return name
}

/** The heavy parts of one record by their names. */
export class Parts extends Map<string, Heavy> {
  /** Takes a value out of the record. */
  take(value: Heavy): Stand {
    const name = nameOf(value)
    this.set(name, value)
    return { $part: name }
  }
}

/** Only these texts are still in use; the others may go. */
export function forgetOtherTexts(parts: Parts) {
  texts = new Map()
  for (const [name, value] of parts) if (typeof value === 'string') texts.set(value, name)
}

/** A part as the whole record holds it. */
export const inPlace = (part: Heavy | undefined): unknown =>
  part instanceof Json ? JSON.parse(part.text) : part

/** The record with other values in place of what stands for its parts. */
export function putTogether<T>(record: T, part: (name: string) => unknown): T {
  if (typeof record !== 'object' || !record || ArrayBuffer.isView(record)) return record
  if (isStand(record)) return part(record.$part) as T
  if (Array.isArray(record)) return record.map((item) => putTogether(item, part)) as T
  const fields = Object.entries(record).map(([name, field]) => [name, putTogether(field, part)])
  return Object.fromEntries(fields)
}

/** The names of the parts that stand in a record. */
export function partsIn(record: unknown): string[] {
  const names = new Set<string>()
  putTogether(record, (name) => names.add(name))
  return [...names]
}

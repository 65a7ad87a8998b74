/** What a workspace has of samples and pictures: most of its weight, and it seldom changes. */
export type Heavy = Float32Array | string

/** Stands in a record for a heavy part that is kept elsewhere. */
interface Stand {
  $part: string
}

/** Letters from which on a text is heavy. */
const HEAVY_TEXT = 50_000

const isHeavy = (value: unknown): value is Heavy =>
  value instanceof Float32Array || (typeof value === 'string' && value.length > HEAVY_TEXT)

const isRecord = (value: unknown): value is object => typeof value === 'object' && !!value

const isStand = (value: object): value is Stand =>
  '$part' in value && Object.keys(value).length === 1

function change(value: unknown, replace: (value: unknown) => unknown): unknown {
  const other = replace(value)
  if (other !== value || !isRecord(value) || value instanceof Float32Array) return other
  if (Array.isArray(value)) return value.map((item) => change(item, replace))
  const fields = Object.entries(value).map(([name, field]) => [name, change(field, replace)])
  return Object.fromEntries(fields)
}

/** A copy of the record without its heavy parts, which go to `parts` under the names given to them. */
export function takeApart(
  record: object,
  parts: Map<string, Heavy>,
  nameOf: (heavy: Heavy) => string,
) {
  return change(record, (value) => {
    if (!isHeavy(value)) return value
    const part = nameOf(value)
    parts.set(part, value)
    return { $part: part }
  })
}

/** The record with its heavy parts in place. */
export function putTogether<T>(record: T, parts: Map<string, Heavy>): T {
  return change(record, (value) =>
    isRecord(value) && isStand(value) ? parts.get(value.$part) : value,
  ) as T
}

import { isHeavy, type Parts } from './parts'

/**
 * A copy of records and lists that later changes don't reach. Fields without a value are left out, as
 * in a file. What is heavy goes to `parts`; without them texts are shared, so that a page full of
 * photos costs nothing.
 */
export function plainCopy<T>(value: T, parts?: Parts): T {
  if (parts && isHeavy(value)) return parts.take(value) as T
  if (typeof value !== 'object' || !value) return value
  if (Array.isArray(value)) return Array.from(value, (item) => plainCopy(item, parts)) as T
  // A lesson full of drawings has some hundred thousand records: no lists are made for each.
  const copy: Record<string, unknown> = {}
  for (const [name, field] of Object.entries(value)) {
    if (field !== undefined) copy[name] = plainCopy(field, parts)
  }
  return copy as T
}

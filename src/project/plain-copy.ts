/**
 * A copy of records and lists that later changes don't reach. Texts are shared, so that a page full
 * of photos costs nothing. Fields without a value are left out, as in a file.
 */
export function plainCopy<T>(value: T): T {
  if (typeof value !== 'object' || !value) return value
  if (Array.isArray(value)) return Array.from(value, plainCopy) as T
  const fields = Object.entries(value).filter(([, field]) => field !== undefined)
  return Object.fromEntries(fields.map(([name, field]) => [name, plainCopy(field)])) as T
}

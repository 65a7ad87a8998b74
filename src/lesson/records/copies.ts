type Fields = Record<string, unknown>

function isPlain(value: unknown): value is Fields {
  if (typeof value !== 'object' || !value) return false
  return Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype
}

/** What is reckoned again can differ in its last digits: that is no change. */
const isSame = (one: unknown, other: unknown) =>
  one === other ||
  (typeof one === 'number' && typeof other === 'number' && Math.abs(one - other) < 1e-9)

/**
 * Copies records and lists. Texts, such as pictures, and heavy data are shared, and so is every part
 * that is still as it was in `before`: a step costs what was changed.
 */
export function copyOf(value: unknown, before?: unknown): unknown {
  if (!isPlain(value)) return value
  const old: Fields = isPlain(before) ? before : {}
  const keys = Object.keys(value)
  const begin = () => (Array.isArray(value) ? [] : {}) as Fields
  // Most parts are as they were: nothing is made for them.
  let copy = old === before && keys.length === Object.keys(old).length ? undefined : begin()
  for (const [place, key] of keys.entries()) {
    const part = key === 'env' ? value[key] : copyOf(value[key], old[key])
    if (!copy && !isSame(part, old[key])) {
      copy = begin()
      for (const earlier of keys.slice(0, place)) copy[earlier] = old[earlier]
    }
    if (copy) copy[key] = part
  }
  return copy ?? old
}

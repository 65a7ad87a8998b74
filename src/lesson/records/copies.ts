type Fields = Record<string, unknown>

function isPlain(value: unknown): value is Fields {
  if (typeof value !== 'object' || !value) return false
  return Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype
}

/**
 * Copies records and lists. Texts, such as pictures, and heavy data are shared, and so is every part
 * that is still as it was in `before`: a step costs what was changed.
 */
export function copyOf(value: unknown, before?: unknown): unknown {
  if (!isPlain(value)) return value
  const old = isPlain(before) ? before : undefined
  const copy = (Array.isArray(value) ? [] : {}) as Fields
  const keys = Object.keys(value)
  let isSame = !!old && keys.length === Object.keys(old).length
  for (const key of keys) {
    copy[key] = key === 'env' ? value[key] : copyOf(value[key], old?.[key])
    isSame &&= copy[key] === old![key]
  }
  return isSame ? old : copy
}

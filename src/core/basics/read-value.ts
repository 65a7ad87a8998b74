/**
 * Takes a value from a file. Nothing when it can't be used: what holds it then is as if it had never
 * been there.
 */
export type Read<T = unknown> = (value: unknown) => T | undefined

export const text: Read<string> = (value) => (typeof value === 'string' ? value : undefined)
export const flag: Read<boolean> = (value) => (typeof value === 'boolean' ? value : undefined)
/** Files have `null` for what was no number. */
export const number: Read<number> = (value) =>
  Number.isFinite(value) ? (value as number) : undefined
export const whole: Read<number> = (value) =>
  Number.isInteger(value) ? (value as number) : undefined

/** Two numbers, such as the place of a corner. */
export const pair: Read<[number, number]> = (value) => {
  const [x, y] = Array.isArray(value) ? value.map(number) : []
  return x === undefined || y === undefined ? undefined : [x, y]
}

export const oneOf =
  (...values: unknown[]): Read =>
  (value) =>
    values.includes(value) ? value : undefined

const COLOR = /^(|#[\da-f]{3,8}|[a-z]+|(rgb|hsl)a?\([\d\s.,%/+-]*\))$/i

/** A colour, and nothing that would have the browser fetch an address. */
export const color: Read<string> = (value) => text(value)?.match(COLOR)?.[0]

/** A number that says how much is drawn or computed: nothing has an end by 1e12. */
export const atMost =
  (highest: number): Read<number> =>
  (value) =>
    number(value) === undefined ? undefined : Math.min(value as number, highest)

export const withDefault =
  <T>(read: Read<T>, preset: T | (() => T)): Read<T> =>
  (value) =>
    read(value) ?? (preset instanceof Function ? preset() : preset)

export const name = withDefault(text, '')

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && !!value && !Array.isArray(value)

/** A list without the items that can't be used. */
export const listOf =
  (read: Read): Read<unknown[]> =>
  (value) =>
    Array.isArray(value) ? value.map(read).filter((item) => item !== undefined) : undefined

/** A record of any names without the fields that can't be used. */
export const recordOf =
  (read: (value: unknown, name: string) => unknown): Read<Fields> =>
  (value) => {
    if (!isRecord(value)) return undefined
    const fields = Object.entries(value).map(([name, field]) => [name, read(field, name)])
    return Object.fromEntries(fields.filter(([, field]) => field !== undefined))
  }

/** Fields of controls and page objects that hold a colour, by their names. */
export const isColor = (name: string) => /color$|^(bg|fill|stroke|hilite)$/i.test(name)

/** What controls of the panels hold, by their ids: texts and ticks. */
export const controls = recordOf((value, name) =>
  isColor(name) ? color(value) : (text(value) ?? flag(value)),
)

export const flags = recordOf(flag)

/**
 * A record that is only of use with all that it needs; of the others, those that can't be used are
 * left out. Fields that aren't named stay as they are.
 */
export const record =
  <T = Fields>(needed: Record<string, Read>, others: Record<string, Read> = {}): Read<T> =>
  (value) => {
    if (!isRecord(value)) return undefined
    const result: Fields = { ...value }
    for (const [name, read] of Object.entries({ ...needed, ...others })) {
      result[name] = read(value[name])
      if (result[name] !== undefined) continue
      if (name in needed) return undefined
      delete result[name]
    }
    return result as T
  }

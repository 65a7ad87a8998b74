import {
  color,
  flag,
  listOf,
  number,
  pair,
  record,
  text,
  withDefault,
} from '../../core/basics/read-value'
import type { LandClass, LandUse, Parcel } from '../../core/state/records'
import { presetClasses } from './classes'

/** What of the land use outlives the program, and what undo steps keep. */
export type LandRecord = Pick<LandUse, 'types' | 'items'>

const FORMAT = 4

const landClass = record<LandClass>(
  { id: text, name: text, color, on: withDefault(flag, true) },
  { desc: text },
)
const parcel = record<Parcel>({
  id: text,
  t: withDefault(text, ''),
  p: listOf(pair),
  name: withDefault(text, ''),
})
const whole = record<LandRecord & { v?: number }>(
  { types: listOf(landClass), items: withDefault(listOf(parcel), []) },
  { v: number },
)

/** Older records named the classes by their places in the list, and had no others. */
function withPresets({ types, items }: LandRecord): LandRecord {
  const presets = presetClasses()
  const presetOf = (id: string) => presets[types.findIndex((type) => type.id === id)] ?? presets[0]
  return { types: presets, items: items.map((item) => ({ ...item, t: presetOf(item.t).id })) }
}

/** Reads a stored record; nothing when there is none that can be read. */
export function readLand(stored: string | null): LandRecord | undefined {
  try {
    const found = whole(JSON.parse(stored ?? ''))
    if (!found?.types.length) return undefined
    const { v, types, items } = found
    return v === FORMAT ? { types, items } : withPresets(found)
  } catch {
    return undefined
  }
}

export const landText = ({ types, items }: LandRecord) =>
  JSON.stringify({ v: FORMAT, types, items })

/** Makes the changes that lead from one list to another in a third. */
export function merge<T extends { id: string }>(list: T[], before: T[], after: T[]): T[] {
  const texts = new Map(before.map((item) => [item.id, JSON.stringify(item)]))
  const stays = new Set(after.map(({ id }) => id))
  const changed = new Map(
    after
      .filter((item) => texts.get(item.id) !== JSON.stringify(item))
      .map((item) => [item.id, item]),
  )
  const kept = list
    .filter(({ id }) => stays.has(id) || !texts.has(id))
    .map((item) => changed.get(item.id) ?? item)
  const known = new Set(list.map(({ id }) => id))
  return [...kept, ...[...changed.values()].filter(({ id }) => !known.has(id))]
}

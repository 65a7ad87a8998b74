import { arrange } from '../../core/element'

const shown = new WeakMap<Element, Map<string, HTMLElement>>()

/**
 * Shows a list of records. What stands for one that hasn't changed stays, with its picture and the
 * focus.
 */
export function fillList<T>(list: Element, records: T[], make: (record: T) => HTMLElement) {
  const before = shown.get(list)
  const now = new Map<string, HTMLElement>()
  for (const record of records) {
    const key = JSON.stringify(record)
    now.set(key, before?.get(key) ?? make(record))
  }
  shown.set(list, now)
  arrange(list, [...now.values()])
}

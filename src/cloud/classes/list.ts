import { arrange } from '../../core/markup/element'

interface Shown {
  /** The record as it was then. */
  text: string
  element: HTMLElement
}

const shown = new WeakMap<Element, Map<number, Shown>>()

const controls = (element: HTMLElement) => [
  ...element.querySelectorAll<HTMLElement>('button, input'),
]

/**
 * Shows a list of records. What stands for one that hasn't changed stays, with its picture; the focus
 * stays also in one that has.
 */
export function fillList<T extends { id: number }>(
  list: Element,
  records: T[],
  make: (record: T) => HTMLElement,
) {
  const before = shown.get(list)
  const now = new Map<number, Shown>()
  const focused = document.activeElement as HTMLElement
  let next: HTMLElement | undefined
  for (const record of records) {
    const text = JSON.stringify(record)
    const old = before?.get(record.id)
    const one = old?.text === text ? old : { text, element: make(record) }
    now.set(record.id, one)
    if (old && old !== one && old.element.contains(focused)) {
      next = controls(one.element)[controls(old.element).indexOf(focused)]
    }
  }
  shown.set(list, now)
  arrange(
    list,
    [...now.values()].map(({ element }) => element),
  )
  next?.focus({ preventScroll: true })
}

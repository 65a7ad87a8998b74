import type { KeyHandler } from './input'

/** Something open that Escape closes: a dialog, a menu, a window, an editor. */
interface OpenThing {
  element: Element
  close: () => void
  /** The next press elsewhere takes it away, too: it goes before all that stays. */
  isBrief?: boolean
}

let open: OpenThing[] = []

/** The highest stacking level that the style sheet gives an element or a box around it. */
function levelOf(element: Element): number {
  let highest = 0
  for (let box: Element | null = element; box; box = box.parentElement) {
    highest = Math.max(highest, Number.parseInt(getComputedStyle(box).zIndex, 10) || 0)
  }
  return highest
}

/** Lets Escape close `element` while it is open. Call the answer when it closes in another way. */
export function closesOnEscape(element: Element, close: () => void, isBrief = false): () => void {
  const thing = { element, close, isBrief }
  open = [...open.filter((other) => other.element !== element), thing]
  return () => {
    open = open.filter((other) => other !== thing)
  }
}

/**
 * A small box; else the newest one while it has the keys, as an editor below windows; else the newest of the
 * highest level.
 */
function topmost(): OpenThing | undefined {
  const brief = open.find(({ isBrief }) => isBrief)
  const newest = open.at(-1)
  if (brief) return brief
  if (newest?.element.contains(document.activeElement)) return newest
  let top: OpenThing | undefined
  for (const thing of open) {
    if (!top || levelOf(thing.element) >= levelOf(top.element)) top = thing
  }
  return top
}

/** Closes the topmost open thing. False when nothing is open. */
export function closeTopmost(): boolean {
  open = open.filter(({ element }) => element.isConnected)
  const top = topmost()
  if (!top) return false
  open = open.filter((thing) => thing !== top)
  top.close()
  return true
}

/** The first who hears a key. */
export const escapeKey: KeyHandler = {
  inFields: true,
  key: (event) => event.key === 'Escape' && closeTopmost(),
}

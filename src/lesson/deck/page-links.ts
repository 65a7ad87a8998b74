import type { PageObject } from '../records/objects'
import { allObjects, LESSON, type Page } from '../records/state'

/** The page of the deck that a link leads to, counted from 1; nothing for an address. */
export function pageInLink(link = ''): number | undefined {
  const digits = /^\s*#(\d+)\s*$/.exec(link)?.[1]
  return digits === undefined ? undefined : Number(digits)
}

/**
 * Lets links lead to the same pages as they did in an earlier state of the deck. Those to a page that is gone
 * lead to page 0, which there never is. What comes from another lesson keeps its numbers.
 */
export function followPages(objects: readonly PageObject[], before: readonly Page[]) {
  const { slides } = LESSON
  if (!before.some((page) => slides.includes(page))) return
  for (const object of objects) {
    const number = pageInLink(object.link)
    const page = number && before[number - 1]
    const now = page && slides.indexOf(page) + 1
    if (page && now !== number) object.link = `#${now}`
  }
}

/** Changes which pages the deck has, and in what order. The links on those that stay follow. */
export function changePages(change: (slides: Page[]) => void) {
  const before = [...LESSON.slides]
  change(LESSON.slides)
  const staying = LESSON.slides.filter((page) => before.includes(page))
  followPages(allObjects(staying.flatMap(({ deco }) => deco)), before)
}

/** A linked object by its page of the deck and its id: an undo puts other records in its place. */
export type Linked = readonly [page: Page, id: string]

/** All objects that lead to a page. */
export const linkedTo = (page: Page): Linked[] =>
  LESSON.slides.flatMap((other) =>
    allObjects(other.deco)
      .filter(({ link }) => LESSON.slides[(pageInLink(link) ?? 0) - 1] === page)
      .map(({ id }) => [other, id] as const),
  )

/** Lets them lead to a page that has come back, unless they have got another link by now. */
export function linkAgain(linked: readonly Linked[], page: Page) {
  const number = LESSON.slides.indexOf(page) + 1
  for (const [other, id] of linked) {
    const object = allObjects(other.deco).find((one) => one.id === id)
    if (object && pageInLink(object.link) === 0) object.link = `#${number}`
  }
}

import { isInClass } from '../../core/state/mode'
import { S } from '../../core/state/state'
import { renderSlideList } from '../deck/pages'
import { isPageView, shownPage } from '../page/page-state'
import { hasTerrain } from '../pictures/closed-page'
import { type Sight, sightOf } from '../pictures/page-sight'
import { isPicturing } from '../pictures/picture-pages'
import { LESSON, OUTDATED, type Page, type PageState, slideOf } from '../records/state'
import { drawCards } from './slide-list'

/** The version of this way of taking pictures. */
const THUMB_VER = 2

/** The newest picture that was begun of each page: an older one that ends later is dropped. */
const newest = new WeakMap<PageState, object>()

/** What each page of the deck showed when that was begun. */
const sights = new WeakMap<PageState, Sight>()

const isOfDeck = (page: PageState): page is Page => LESSON.slides.includes(page as Page)

/** Keeps what `take` answers as the picture of a page. It calls `begin` when the picture is of now. */
export async function keepPicture(
  page: PageState,
  take: (begin: () => void) => Promise<HTMLCanvasElement>,
) {
  const run = {}
  const begin = () => {
    newest.set(page, run)
    if (isOfDeck(page)) sights.set(page, sightOf(page))
  }
  // What can't be pictured is tried again when it has changed.
  begin()
  const picture = await take(begin)
  // Whoever shows pages for their pictures puts their records back.
  if (isPicturing()) return void sights.delete(page)
  if (newest.get(page) !== run) return
  page.thumb = picture.toDataURL('image/jpeg', 0.62)
  page.thumbV = THUMB_VER
  if (isOnStage(page)) renderSlideList()
  // By the picture of a closed page no other one looks different.
  else drawCards()
}

/** The pictures that a lesson brings along count as right until their pages change. */
export function trustPictures() {
  for (const page of LESSON.slides) {
    const isTrusted = page.thumb && page.thumbV !== OUTDATED && !sights.has(page)
    if (isTrusted) sights.set(page, sightOf(page))
  }
}

/** Whether a page looks different from its picture. */
function isOld(page: Page): boolean {
  const before = sights.get(page)
  return !before || sightOf(page, before) !== before
}

const isOnStage = (page: PageState) => page === shownPage() && isPageView(S.shown)

/** The picture of the current page, unless the page has changed since. A class changes it for a while. */
export function pictureOfNow(): string | undefined {
  const page = slideOf()
  const isOutdated = page && isOnStage(page) && !isInClass() && isOld(page)
  return isOutdated ? undefined : page?.thumb
}

/** Closed pages that are still to be pictured since all were compared with their pictures. */
let old: Page[] = []

/** Marks the closed pages that look different from their pictures. */
function findOld() {
  old = LESSON.slides.filter((page) => !isOnStage(page) && isOld(page))
  for (const page of old) page.thumbV = OUTDATED
}

/** Something was edited: the pages are to be compared again. */
export function forgetOld() {
  old = []
}

/** Takes the nearest to the current page out of the old ones. */
function takeNearest(): Page | undefined {
  const { slides, cur } = LESSON
  const distance = (page: Page) => Math.abs(slides.indexOf(page) - cur)
  const [next, ...rest] = old
    .filter((page) => isOfDeck(page) && !isOnStage(page) && hasTerrain(page))
    .sort((a, b) => distance(a) - distance(b))
  old = rest
  return next
}

/** The closed page to be pictured next. */
export function nextOld(): Page | undefined {
  if (!old.length) findOld()
  return takeNearest()
}

import { $ } from '../core/element'
import { S } from '../core/state'
import { basemapImages } from '../mapview/basemap'
import { pagePicture } from './page-picture'
import { isPageView, shownPage } from './page-state'
import { renderSlideList } from './pages'
import { isPicturing } from './picture-pages'
import { LESSON, type PageState } from './state'

/** Pixels across, and the version of this way of taking them. */
const THUMB_W = 300
const THUMB_VER = 2

/** The newest picture that was begun of each page: an older one that ends later is dropped. */
const newest = new WeakMap<PageState, object>()

/** Cards have pictures of what is edited. In class the page isn't whole. */
const isPictured = () => LESSON.mode === 'prep' && !isPicturing()

/** Takes a picture of the page on the stage for its card. */
export async function lessonCaptureThumb() {
  const page = shownPage()
  forget()
  if (!page || !isPictured() || !isPageView(S.shown)) return
  const run = {}
  newest.set(page, run)
  const picture = await pagePicture(THUMB_W)
  if (newest.get(page) !== run) return
  page.thumb = picture.toDataURL('image/jpeg', 0.62)
  page.thumbV = THUMB_VER
  renderSlideList()
}

const take = () =>
  lessonCaptureThumb().catch((error) => console.error('The page picture was not taken', error))

/** A picture is taken when the page has been still for so long, in ms. */
const STILL = 400
/** Tiles of the basemap that are late are waited for so many times. */
const MOST_WAITS = 6

let due: ReturnType<typeof setTimeout> | undefined
let waits = 0
let isHeld = false

function forget() {
  clearTimeout(due)
  due = undefined
}

const isMapLoading = () => basemapImages().some((tile) => !tile.complete)

function takeWhenReady() {
  if (!isHeld && !(isMapLoading() && waits++ < MOST_WAITS)) return take()
  due = setTimeout(takeWhenReady, STILL)
}

/** Asks for a picture of the page, which looks different now. */
function scheduleThumb() {
  if (!isPictured()) return
  forget()
  waits = 0
  due = setTimeout(takeWhenReady, STILL)
}

/** The layer for whatever draws a part of the page. */
export function thenPicture<A extends unknown[], R>(below: (...args: A) => R) {
  return (...args: A): R => {
    const result = below(...args)
    scheduleThumb()
    return result
  }
}

/** A page that was only leafed past, for less than this in ms, keeps what picture it has. */
const LEAFED = 700

let shownSince = 0

/** The layer for whatever turns the page: the one left has a picture of its last state. */
export function beforeTurn<A extends unknown[], R>(below: (...args: A) => R) {
  return (...args: A): R => {
    const page = shownPage()
    const isSeen = performance.now() - shownSince > LEAFED
    if (due && isSeen && !isMapLoading()) take()
    const result = below(...args)
    if (shownPage() !== page) shownSince = performance.now()
    return result
  }
}

/** Pictures wait for the release of a press, and late tiles ask for a new one. */
export function startThumbs() {
  const held = (is: boolean) => () => {
    isHeld = is
  }
  window.addEventListener('pointerdown', held(true), true)
  for (const end of ['pointerup', 'pointercancel']) window.addEventListener(end, held(false), true)
  $('bmLayer').addEventListener('load', scheduleThumb, true)
}

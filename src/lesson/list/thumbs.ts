import { deb } from '../../core/basics/timing'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { isBusy } from '../../core/work/busy'
import { basemapImages } from '../../mapview/basemap/basemap'
import { isPageView, lessonCaptureState, shownPage } from '../page/page-state'
import { closedPicture } from '../pictures/closed-page'
import { THUMB_W } from '../pictures/light-photos'
import { pagePicture } from '../pictures/page-picture'
import { isPicturing } from '../pictures/picture-pages'
import { activePage, LESSON } from '../records/state'
import { forgetOld, keepPicture, nextOld, trustPictures } from './card-pictures'

/** Cards have pictures of what is edited. In class the page isn't whole. */
const isPictured = () => LESSON.mode === 'prep' && !isPicturing()

/** Takes a picture of the page on the stage for its card. */
export async function lessonCaptureThumb() {
  const page = shownPage()
  forget()
  // Undo has the next page in the deck before it is on the stage; the one left is pictured when it is closed.
  if (!page || page !== activePage() || !isPictured() || !isPageView(S.shown)) return
  lessonCaptureState()
  await keepPicture(page, () => pagePicture(THUMB_W))
}

const fail = (error: unknown) => console.error('The page picture was not taken', error)

const take = () => lessonCaptureThumb().catch(fail)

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

/** Ms between the pictures of closed pages, in which the program answers. */
const BETWEEN = 200

/** Takes new pictures of closed pages that have changed, one after the other, while nothing is done. */
const renewClosed = deb(async () => {
  if (!isPictured()) return
  // A large lesson is stored first: with many photos, its pictures take longer than that.
  if (isHeld || due || isBusy()) return renewClosed()
  const page = nextOld()
  if (!page) return
  const take = (begin: () => void) => closedPicture(page, THUMB_W, begin)
  await keepPicture(page, take).catch(fail)
  renewClosed()
}, BETWEEN)

/** The wrapper by which each card shows its page, whatever has changed that. */
export const thenRenewal = (below: () => void) => () => {
  below()
  trustPictures()
  forgetOld()
  renewClosed()
}

/** The wrapper for whatever draws a part of the page. */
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

/** The wrapper for whatever turns the page: the one left has a picture of its last state. */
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

import { clamp } from '../../core/basics/numbers'
import { announce } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { $, setText } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { dropTip, toast } from '../../core/windows/messages'
import { clearAllSel, setView } from '../../mapview/hand/tools'
import { clearHistory, pushUndo } from '../../mapview/undo/history'
import {
  addFirstPage,
  applyPageState,
  lessonCaptureState,
  newSlideObj,
  showEnv,
} from '../page/page-state'
import { keepPrepared } from '../page/prepared'
import { applySlideBg, slideBgOf } from '../records/backgrounds'
import { copyObject, envClone } from '../records/environments'
import { newId } from '../records/objects'
import {
  allObjects,
  type Env,
  LESSON,
  OUTDATED,
  type Page,
  type PageState,
  type SubPage,
  slideOf,
} from '../records/state'
import { changePages, followPages } from './page-links'

/*
 * `LESSON` is the deck, and this file changes it, through `changePages`, so that links follow their pages.
 * Each page owns a list of layers, and `S.layers` is the list of the page shown: a page turn exchanges
 * references and computes nothing. `stepOf` says what a step of the teacher does now.
 */

/** Writes the number of the current page and of all pages wherever they are shown. */
function updatePageTagsForSlide() {
  const all = Math.max(1, LESSON.slides.length)
  const at = LESSON.cur + 1
  const tags = { ptPageNo: `${at}`, ptPageAll: `${all}`, teachPage: `${at} / ${all}` }
  for (const [id, text] of Object.entries(tags)) setText($(id), text)
}

/** A name that nobody typed says where the page stands, and follows it. */
function nameByPlace(page: Page, index: number) {
  const place = /^第\s*(\d+)\s*页$/.exec(page.title)?.[1]
  const isWrong = place && Number(place) !== index + 1
  if (!page.title || isWrong) page.title = `第 ${index + 1} 页`
}

/** Brings the list of pages in step with the deck. The slide list draws itself on top of this. */
export const renderSlideList = operation(() => {
  LESSON.slides.forEach(nameByPlace)
  updatePageTagsForSlide()
})

/**
 * Shows a page of the deck. Every change of the current page goes through here. The page left keeps
 * its map as it was; a page inside a page that is open is closed.
 */
export const lessonApply = operation((index: number) => {
  const page = LESSON.slides[index]
  if (!page) return
  LESSON.cur = index
  LESSON.sub = undefined
  clearAllSel()
  // It spoke of what stood on the page left.
  dropTip()
  applyPageState(page)
  renderSlideList()
  announce('page')
  redraw()
})

/** Opens a page inside the current one for editing; `lessonApply` closes it. */
export const lessonEnterSub = operation((page: SubPage) => {
  LESSON.sub = page
  clearAllSel()
  applyPageState(page)
  announce('page')
  redraw()
})

/** What a step of so many pages, on or back, does now; nothing when none is left that way. */
export const stepOf = operation((steps: number): (() => void) | undefined => {
  const index = clamp(LESSON.cur + steps, 0, LESSON.slides.length - 1)
  const isOther = index !== LESSON.cur && index in LESSON.slides
  return isOther ? () => lessonApply(index) : undefined
})

export const lessonGo = (steps: number) => stepOf(steps)?.()

const COPY = ' 副本'

/** A copy of a page, not yet in the deck, with objects and layers of its own. */
export function copySlide(page: Page): Page {
  lessonCaptureState()
  const { env, deco, title, ...rest } = page
  return {
    ...structuredClone(rest),
    id: newId('s'),
    title: title.endsWith(COPY) ? title : title + COPY,
    // It is another page of the deck, and the original may have changed since its picture.
    thumbV: OUTDATED,
    deco: deco.map(copyObject),
    env: env && envClone(env),
  }
}

/** A new page looks like the one it was made from: a map over the same ground, or a blank sheet. */
function nextSlide(): Page {
  const { bg, bgManual, type } = slideOf() ?? {}
  return { ...newSlideObj(), ...(bgManual && !type && { bg, bgManual }) }
}

/**
 * Puts a new page into the deck at this index and shows it. Its links are numbered by the deck of now, or by
 * the one that `numbered` answers.
 */
export function insertSlide<P extends Page>(
  make: () => P,
  index: number,
  numbered?: (page: P) => readonly Page[],
): P {
  pushUndo()
  // A page inside a page keeps its map to itself.
  if (LESSON.sub) lessonApply(LESSON.cur)
  const page = make()
  const pages = numbered?.(page) ?? [...LESSON.slides]
  changePages((slides) => void slides.splice(index, 0, page))
  followPages(allObjects(page.deco), pages)
  // The page on the stage stays the current one until it is left: its last picture is still taken.
  if (index <= LESSON.cur) LESSON.cur++
  lessonApply(index)
  return page
}

/** Adds a page, or a copy of the current one, at the end or at this index, and shows it. */
export function addSlide(dup?: boolean, at?: number) {
  const current = slideOf()
  const make = () => (dup && current ? copySlide(current) : nextSlide())
  insertSlide(make, at ?? LESSON.slides.length)
}

/** Moves a page to another index. The page shown stays the same. */
export function moveSlide(from: number, to: number) {
  const { slides } = LESSON
  const current = slideOf()
  if (!current || !slides[from] || !slides[to] || from === to) return
  pushUndo()
  changePages(() => void slides.splice(to, 0, ...slides.splice(from, 1)))
  LESSON.cur = slides.indexOf(current)
  renderSlideList()
  announce('page')
}

/** Takes a page out of the deck; the one before it follows. False for the last page of a deck. */
export function removeSlide(index = LESSON.cur): boolean {
  if (LESSON.slides.length < 2) return false
  pushUndo()
  changePages((slides) => void slides.splice(index, 1))
  const isBehind = index <= LESSON.cur
  lessonApply(Math.max(0, LESSON.cur - (isBehind ? 1 : 0)))
  return true
}

/** Turns a map page into a blank one, or back. The teacher's choice stays, whatever is loaded. */
export function toggleSlideBg(page: PageState) {
  pushUndo()
  const isBlank = slideBgOf(page) === 'map'
  page.bg = isBlank ? 'blank' : 'map'
  page.bgManual = isBlank ? 1 : 0
  applySlideBg()
  renderSlideList()
  announce('page')
  redraw()
  const told = isBlank
    ? '这一页改成空白页：只放文字、图片和页中页'
    : '这一页改成交互页面：可以载入底图了'
  toast(told, 2800)
}

/**
 * Replaces the whole workspace after a project was read or wiped, and shows one of its pages, which
 * takes the layers over. Without pages they belong to the map workspace. No undo leads back.
 */
export function openDeck(slides: Page[], cur: number, env: Env) {
  LESSON.slides = slides
  LESSON.cur = clamp(cur, 0, Math.max(0, slides.length - 1))
  LESSON.sub = undefined
  if (S.shown === 'atlas') setView('2d')
  showEnv(env)
  if (LESSON.mode && !slides.length) addFirstPage()
  const page = slideOf()
  if (page) page.env = env
  lessonApply(LESSON.cur)
  clearHistory()
  if (LESSON.mode === 'teach') keepPrepared()
  if (page) return
  renderSlideList()
  redraw()
}

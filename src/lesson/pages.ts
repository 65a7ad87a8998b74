import { announce } from '../core/announce'
import { $, setText } from '../core/element'
import { clamp } from '../core/numbers'
import { operation } from '../core/operation'
import { redraw } from '../core/redraw'
import { pushUndo } from '../mapview/history'
import { commitTextInput } from '../mapview/text-input'
import { clearAllSel } from '../mapview/tools'
import { decoCloneSafe, envClone } from './environments'
import { newId } from './objects'
import { applyPageState, lessonCaptureState, newSlideObj } from './page-state'
import { LESSON, type Page, slideOf } from './state'

/** Writes the number of the current page and of all pages wherever they are shown. */
export function updatePageTagsForSlide() {
  const all = LESSON.slides.length
  const at = Math.min(LESSON.cur + 1, all)
  for (const [id, text] of [
    ['ptPageNo', `${at}`],
    ['ptPageAll', `${all}`],
    ['teachPage', `${at} / ${all}`],
  ]) {
    if ($(id)) setText($(id), text)
  }
}

/** Brings the list of pages in step with the deck. The slide list draws itself on top of this. */
export const renderSlideList = operation(() => updatePageTagsForSlide())

/**
 * Shows a page of the deck: every change of the current page goes through here. Whoever removes the
 * current page calls it with the one to show instead.
 */
export const lessonApply = operation((index: number) => {
  commitTextInput()
  const page = LESSON.slides[index]
  if (!page) return
  lessonCaptureState()
  LESSON.sub = undefined
  LESSON.cur = index
  clearAllSel()
  applyPageState(page)
  renderSlideList()
  announce('page')
  redraw()
})

/** Turns so many pages on or back, up to the ends of the deck. */
export const lessonGo = operation((steps: number) => {
  const index = clamp(LESSON.cur + steps, 0, LESSON.slides.length - 1)
  if (index !== LESSON.cur) lessonApply(index)
})

function duplicate(page: Page): Page {
  const { env, deco, ...rest } = page
  return {
    ...structuredClone(rest),
    id: newId('s'),
    title: `${page.title} 副本`,
    deco: deco.map(decoCloneSafe),
    env: envClone(env),
  }
}

/** Adds a page at the end, or a copy of the current one, and shows it. */
export const addSlide = operation((dup?: boolean) => {
  pushUndo()
  lessonCaptureState()
  const current = slideOf()
  LESSON.slides.push(dup && current ? duplicate(current) : newSlideObj())
  lessonApply(LESSON.slides.length - 1)
})

/** Replaces the whole deck, after a project was read or wiped, and shows one of its pages. */
export function openDeck(slides: Page[], cur: number) {
  LESSON.slides = slides
  lessonApply(clamp(cur, 0, slides.length - 1))
}

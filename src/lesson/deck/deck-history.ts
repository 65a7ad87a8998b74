import { announce } from '../../core/joints/announce'
import type { Layer } from '../../core/state/state'
import { commitTextInput } from '../../mapview/tools/text-input'
import { editInSeries, endSeries } from '../../mapview/undo/edit-series'
import { offerRedo, pushUndoRaw, settleEdit, stepNow } from '../../mapview/undo/history'
import { type HistoryPart, type MapSnapshot, snapMap } from '../../mapview/undo/undo-map'
import { shownPage } from '../page/page-state'
import { selectObjects } from '../page/selection'
import { copyOf } from '../records/copies'
import { keepObject, objectFrom } from '../records/looks'
import type { PageObject } from '../records/objects'
import { allObjects, LESSON, type Lesson, type Page, type SubPage, slideOf } from '../records/state'
import { pageClip } from './page-clipboard'
import { lessonApply, lessonEnterSub, renderSlideList } from './pages'

type Fields = Record<string, unknown>

/** How a page is shown or was rehearsed is no edit, and its layers are in the map's part of the step. */
const SEEN = ['view', 'view3d', 'finished', 'cam3d', 'params']
const LOOKS = [...SEEN, 'thumb', 'thumbV', '__thumbAt']
const NO_EDIT = [...LOOKS, 'env', 'layout', 'rehearseSec']

/** The deck at one moment. */
interface Deck {
  slides: Page[]
  /** Title, objects and all else that is edited on each page. */
  fields: Map<Page, Fields>
  /** Backgrounds that nobody chose: they follow the map by themselves, which is no edit. */
  backgrounds: Map<Page, Page['bg']>
  /** Page number and footer of all pages: a record that is replaced whole. */
  footer: Lesson['footerCfg']
  /** The page being edited, and the id of the page inside it that was open. */
  page?: Page
  sub?: string
}

/** What was last kept of each page. */
const latest = new WeakMap<Page, Fields>()

const isChosen = ({ bgManual }: Page) => bgManual !== undefined

/** The edited fields of a page now: `before` itself when they are still the same. */
function fieldsOf(page: Page, before = latest.get(page)): Fields {
  const isEdit = (key: string) => !NO_EDIT.includes(key) && (key !== 'bg' || isChosen(page))
  const edited = Object.entries(page).filter(([key]) => isEdit(key))
  const deco = page.deco.map((object) => keepObject(object, NO_EDIT))
  const fields = copyOf({ ...Object.fromEntries(edited), deco }, before) as Fields
  latest.set(page, fields)
  return fields
}

function takeDeck(): Deck {
  const slides = [...LESSON.slides]
  // Where the next edit is looked for first.
  const byPlace = new Set([...slides.slice(LESSON.cur), ...slides])
  const fields = new Map([...byPlace].map((page) => [page, fieldsOf(page)]))
  const followers = slides.filter((page) => !isChosen(page))
  const backgrounds = new Map(followers.map((page) => [page, page.bg]))
  const footer = LESSON.footerCfg
  return { slides, fields, backgrounds, footer, page: slideOf(), sub: LESSON.sub?.id }
}

/** Whether a page was edited since these fields were kept. */
const isEdited = ([page, fields]: [Page, Fields]) => fieldsOf(page, fields) !== fields

/** Gives a page or an object these fields in place of its own. How it is looked at stays. */
export function exchange(owner: object, fields: object) {
  const record = owner as Fields
  for (const key of Object.keys(record)) {
    if (!NO_EDIT.includes(key) && !(key in fields)) delete record[key]
  }
  Object.assign(record, fields)
}

function putFields(page: Page, fields: Fields) {
  exchange(page, copyOf(fields) as Fields)
  page.deco = (page.deco as unknown as Fields[]).map(objectFrom)
}

function goTo(page: Page | undefined, sub?: string) {
  if (!page) return
  LESSON.cur = LESSON.slides.indexOf(page)
  const isInner = (object: { id: string; type: string }): object is SubPage =>
    object.type === 'page' && object.id === sub
  const inner = page.deco.find(isInner)
  if (shownPage() === (inner ?? page)) return
  lessonApply(LESSON.cur)
  if (inner) lessonEnterSub(inner)
}

const isOtherOrder = (slides: Page[]) =>
  slides.length !== LESSON.slides.length || slides.some((page, i) => page !== LESSON.slides[i])

/** Whether the deck is another one. A step without pages is older than the lesson. */
function isDeckEdited({ slides, fields, footer }: Deck): boolean {
  if (!slides.length) return false
  const isOtherFooter = copyOf(LESSON.footerCfg, footer) !== footer
  return isOtherFooter || isOtherOrder(slides) || [...fields].some(isEdited)
}

function putDeck(deck: Deck) {
  const { slides, fields, backgrounds, footer, page, sub } = deck
  const isSame = !isDeckEdited(deck)
  for (const [other, kept] of [...fields].filter(isEdited)) putFields(other, kept)
  for (const [other, bg] of backgrounds) other.bg = bg
  if (isSame) return
  const returned = slides.find((other) => !LESSON.slides.includes(other))
  LESSON.slides = [...slides]
  LESSON.footerCfg = footer
  selectObjects([])
  if (returned && returned !== page) goTo(returned)
  else goTo(page, sub)
  renderSlideList()
  announce('page')
}

/** The layers of these pages and of the pages inside them. */
export function layersOf(pages: Pick<Page, 'deco' | 'env'>[]): Layer[] {
  const inner = allObjects(pages.flatMap(({ deco }) => deco)).filter(({ type }) => type === 'page')
  return [...pages, ...(inner as SubPage[])].flatMap(({ env }) => env?.layers ?? [])
}

/** Every undo step keeps the deck beside the map, so that one history serves both. */
export const deckPart: HistoryPart = {
  take: takeDeck,
  isEdited: (deck) => isDeckEdited(deck as Deck),
  put: (deck) => putDeck(deck as Deck),
  // A page that was cut can still be pasted.
  layers: (deck) =>
    layersOf(
      (deck as Deck | undefined)?.slides ?? [
        ...LESSON.slides,
        ...(pageClip.page ? [pageClip.page] : []),
      ],
    ),
  visit(deck) {
    const { page, sub } = deck as Deck
    if (page && LESSON.slides.includes(page)) goTo(page, sub)
    return isDeckEdited(deck as Deck)
  },
}

/**
 * The state before a drag or another change of page objects that takes a while. Hand it to
 * `recordDeckEdit` when the change is over.
 */
export function deckBefore(): MapSnapshot {
  settleEdit()
  return snapMap()
}

/** Records a whole gesture as one undo step. False when it changed nothing. */
export function recordDeckEdit(before: MapSnapshot): boolean {
  if (!isDeckEdited(before.parts.get(deckPart) as Deck)) return false
  pushUndoRaw(before)
  return true
}

/**
 * Keeps an edit that was given up for redo: `make` makes it and answers the way back. False when it would
 * have changed nothing.
 */
export function keepForRedo(make: () => () => void): boolean {
  const before = deckBefore()
  const takeBack = make()
  const isEdit = isDeckEdited(before.parts.get(deckPart) as Deck)
  const made = stepNow()
  takeBack()
  if (isEdit) offerRedo(made)
  return isEdit
}

/** The objects that a control changes now, as they were before it was moved. */
let starts = new Map<PageObject, PageObject>()

/**
 * Changes objects by a control that is being moved: a series of edits. Each of them finds the objects as
 * they were before the first, so that what is pulled there and back leaves nothing behind.
 */
export function changeWhileMoved(objects: readonly PageObject[], change: () => void) {
  editInSeries((isFirst) => {
    if (isFirst) starts = new Map(objects.map((object) => [object, { ...object }]))
    for (const [object, start] of starts) exchange(object, start)
    change()
  })
}

/** The layer for undo and changes of mode: what is being typed and edited ends before them. */
export function afterEdits<A extends unknown[], R>(below: (...args: A) => R) {
  return (...args: A): R => {
    commitTextInput()
    settleEdit()
    return below(...args)
  }
}

/** The same for a change of page, which may be part of an edit that has just begun. */
export function afterTyping<A extends unknown[], R>(below: (...args: A) => R) {
  return (...args: A): R => {
    commitTextInput()
    endSeries()
    return below(...args)
  }
}

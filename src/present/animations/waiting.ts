import { announce, on } from '../../core/joints/announce'
import { renderObjects } from '../../lesson/page/draw-objects'
import { isShown } from '../../lesson/page/object-box'
import type { PageObject } from '../../lesson/records/objects'
import { LESSON, type Page, slideObjects } from '../../lesson/records/state'
import { isAnimated } from './effects'
import { type Entrance, entrancesOf, lengthOf, playEntrance } from './entrances'

/** What has been asked to appear since the page was turned to, by the ids of the objects. */
const asked = new Set<string>()

/** Of these, what appears by itself in a moment. */
const coming = new Map<string, ReturnType<typeof setTimeout>>()

/** The object that is taken as if it had appeared. */
let supposed: PageObject | undefined

const isWaiting = (object: PageObject) =>
  LESSON.mode === 'teach' &&
  isAnimated(object) &&
  object !== supposed &&
  (!asked.has(object.id) || coming.has(object.id))

/** The wrapper by which nothing is there before it has appeared. */
export const onceAppeared = (below: (object: PageObject) => boolean) => (object: PageObject) =>
  !isWaiting(object) && below(object)

/** Whether an object will be seen when it has appeared. */
function isSeenLater(object: PageObject): boolean {
  supposed = object
  const isSeen = isShown(object)
  supposed = undefined
  return isSeen
}

const isSeenIn = (press: Entrance[]) => press.some(({ object }) => isSeenLater(object))

/** How long what the last press shows takes to appear, in ms. */
let lasting = 0

/**
 * How long the step that the teacher is at takes when the page has so much time, in ms. There is one for each
 * press that shows something, and one on. What appears is seen to its end; the rest is divided evenly.
 */
export function stepLength(time: number): number {
  const presses = entrancesOf(slideObjects()).filter(isSeenIn)
  const appearing = presses.reduce((sum, press) => sum + lengthOf(press), 0)
  return lasting + Math.max(0, time - appearing) / (presses.length + 1)
}

function appear(entrances: Entrance[]) {
  for (const { object } of entrances) coming.delete(object.id)
  renderObjects()
  for (const { object } of entrances) playEntrance({ object, at: 0 })
}

/** A press doesn't wait for what the last one still brings: that is there at once. */
function endChain() {
  for (const timer of coming.values()) clearTimeout(timer)
  coming.clear()
}

/** What waits for the next press; one that would show nothing is skipped. */
function nextEntrances(): (() => void) | undefined {
  const waiting = slideObjects().filter(({ id }) => !asked.has(id))
  const presses = entrancesOf(waiting)
  const next = presses.findIndex(isSeenIn)
  if (next < 0) return undefined
  return () => {
    endChain()
    lasting = lengthOf(presses[next])
    for (const { object } of presses.slice(0, next + 1).flat()) asked.add(object.id)
    const later = presses[next].filter(({ at }) => at > 0)
    for (const entrance of later) {
      coming.set(
        entrance.object.id,
        setTimeout(() => appear([entrance]), entrance.at),
      )
    }
    appear(presses[next].filter(({ at }) => !at))
    announce('steps')
  }
}

/** The wrapper by which a step on first lets appear what waits on the page. */
export const afterEntrances =
  (below: (steps: number) => (() => void) | undefined) => (steps: number) =>
    (LESSON.mode === 'teach' && steps > 0 && nextEntrances()) || below(steps)

/** Has everything on the page wait again. */
function waitAnew() {
  endChain()
  asked.clear()
  lasting = 0
}

/** The page that was turned to last: objects of a copied page have the same ids. */
let page: Page | undefined

/** The wrapper by which everything waits on the page that is turned to, before it is drawn. */
export const waitOnTurn = (below: (index: number) => void) => (index: number) => {
  const next = LESSON.slides[index] ?? page
  if (next !== page) waitAnew()
  page = next
  below(index)
}

/** These names stand on `window`, for whoever shows a lesson from outside. */
export const animationHooks = {
  __animPending: (id: string) =>
    slideObjects().some((object) => object.id === id && isWaiting(object)),
  __animArmPage() {
    waitAnew()
    renderObjects()
  },
  __animPlayNext() {
    const play = LESSON.mode === 'teach' ? nextEntrances() : undefined
    play?.()
    return !!play
  },
  __animClearPending() {
    waitAnew()
    for (const { id } of slideObjects()) asked.add(id)
    renderObjects()
  },
}

export function startWaiting() {
  on('mode', waitAnew)
}

import { deb } from '../basics/timing'
import { announce } from '../joints/announce'
import { $ } from '../markup/element'
import { onStage } from '../state/easel'
import { type Area, elementsOnPage } from './in-sight'

/** The bars that nothing may lie on. */
const bars = new Set<HTMLElement>()

/** Where they are on the page. Measured when something has changed: frames of the map ask for it. */
let places: Area[] = []

function measure() {
  const now = elementsOnPage(...bars)
  if (JSON.stringify(now) === JSON.stringify(places)) return
  places = now
  announce('bars')
}

const sizes = new ResizeObserver(measure)
/** A bar that is pulled over the page has a new place when it rests. */
const pulls = new MutationObserver(deb(measure, 100))

/** Keeps everything off a small bar over the page, as long as it is shown. */
export function keepBarFree(bar: HTMLElement) {
  bars.add(bar)
  for (const box of [$('stage'), $('pageWrap'), bar]) sizes.observe(box)
  pulls.observe(bar, { attributeFilter: ['style'] })
}

/** Pictures of pages have none. */
export const barPlaces = () => (onStage() ? places : [])

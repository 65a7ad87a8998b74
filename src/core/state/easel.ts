import { announceAfter } from '../joints/announce'
import { $ } from '../markup/element'
import { S, type State } from './state'

/** What one map is drawn on: the stage, or a window on a page. `changed` asks for another drawing. */
export interface Easel {
  /** The elements that the map is drawn into, under the ids that they have on the stage. */
  parts: Map<string, Element>
  changed(): void
  /** It shows a whole page, with what belongs to it on the stage: a window has no room for that. */
  isWhole?: boolean
  /** Name of the page when nobody sees it. Messages tell it. */
  unseen?: string
}

/** The part of the state that says what a map shows. */
export type MapState = Pick<
  State,
  'layers' | 'cur' | 'curPage' | 'pageCur' | 'views' | 'shown' | 'cam3d' | 'mapHidden' | '_W' | '_H'
>

/** What goes on on the stage only, at rest. */
const AT_REST = { selObj: null, fastPan: false, fastDraw: false }

/** The easel that is being drawn; none while it is the stage. */
let easel: Easel | undefined
/** Width of the stage while another easel is drawn. */
let widthBelow = 0

/** Whether the map on the stage is meant, not one in a window. */
export const onStage = () => !easel

/** Whether what is drawn is a page as the stage shows it. */
export const isWholePage = () => !easel || !!easel.isWhole

/** In place of an easel, for work on a page that isn't shown: it is drawn when it comes. */
export const outOfSight = (name: string): Easel => ({
  parts: new Map(),
  changed() {},
  unseen: name,
})

/** Name of the page out of sight that is worked on now. */
export const unseenPage = () => easel?.unseen

/** An element that the map is drawn into; painters use it in place of `$`. */
export function part<E extends Element = HTMLElement>(id: string): E {
  return (easel ? easel.parts.get(id) : $(id)) as Element as E
}

/** Width of the stage, also while another map is drawn: letters and marks grow by it. */
export const stageWidth = () => (easel ? widthBelow : S._W) || $('cv2d').clientWidth

/**
 * Runs `draw` as if this state were that of the stage. All of it happens in this one call; the
 * stage is afterwards as it was, and then hears what was announced.
 */
export function drawOn(on: Easel, map: Partial<MapState>, draw: () => void) {
  const [easelBefore, widthBefore] = [easel, widthBelow]
  const own = { ...map, ...AT_REST }
  const keys = Object.keys(own) as (keyof typeof own)[]
  const before = Object.fromEntries(keys.map((key) => [key, S[key]]))
  announceAfter(() => {
    widthBelow = stageWidth()
    easel = on
    Object.assign(S, own)
    try {
      draw()
    } finally {
      Object.assign(S, before)
      easel = easelBefore
      widthBelow = widthBefore
    }
  })
}

/** The wrapper for whatever draws the stage: called for another easel, it asks for that one again. */
export function elsewhere(below: () => void) {
  return () => (easel ? easel.changed() : below())
}

/**
 * For what comes late, such as a tile: what asks for another drawing of the map that is drawn now.
 * On the stage that is `redraw`.
 */
export function redrawLater(redraw: () => void): () => void {
  return easel ? easel.changed : redraw
}

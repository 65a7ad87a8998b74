import { announceAfter } from '../joints/announce'
import { $ } from '../markup/element'
import { S, type State } from './state'

/** What one map is drawn on: the stage, or a window on a page. `changed` asks for another drawing. */
export interface Sheet {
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

/** The sheet that is being drawn; none while it is the stage. */
let sheet: Sheet | undefined
/** Width of the stage while another sheet is drawn. */
let widthBelow = 0

/** Whether the map on the stage is meant, not one in a window. */
export const onStage = () => !sheet

/** Whether what is drawn is a page as the stage shows it. */
export const isWholePage = () => !sheet || !!sheet.isWhole

/** In place of a sheet, for work on a page that isn't shown: it is drawn when it comes. */
export const outOfSight = (name: string): Sheet => ({
  parts: new Map(),
  changed() {},
  unseen: name,
})

/** Name of the page out of sight that is worked on now. */
export const unseenPage = () => sheet?.unseen

/** An element that the map is drawn into; painters use it in place of `$`. */
export function part<E extends Element = HTMLElement>(id: string): E {
  return (sheet ? sheet.parts.get(id) : $(id)) as Element as E
}

/** Width of the stage, also while another map is drawn: letters and marks grow by it. */
export const stageWidth = () => (sheet ? widthBelow : S._W) || $('cv2d').clientWidth

/**
 * Runs `draw` as if this state were that of the stage. All of it happens in this one call; the
 * stage is afterwards as it was, and then hears what was announced.
 */
export function drawOn(on: Sheet, map: Partial<MapState>, draw: () => void) {
  const [sheetBefore, widthBefore] = [sheet, widthBelow]
  const own = { ...map, ...AT_REST }
  const keys = Object.keys(own) as (keyof typeof own)[]
  const before = Object.fromEntries(keys.map((key) => [key, S[key]]))
  announceAfter(() => {
    widthBelow = stageWidth()
    sheet = on
    Object.assign(S, own)
    try {
      draw()
    } finally {
      Object.assign(S, before)
      sheet = sheetBefore
      widthBelow = widthBefore
    }
  })
}

/** The layer for whatever draws the stage: called for another sheet, it asks for that one again. */
export function elsewhere(below: () => void) {
  return () => (sheet ? sheet.changed() : below())
}

/**
 * For what comes late, such as a tile: what asks for another drawing of the map that is drawn now.
 * On the stage that is `redraw`.
 */
export function redrawLater(redraw: () => void): () => void {
  return sheet ? sheet.changed : redraw
}

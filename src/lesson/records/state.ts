import type { ControlValues } from '../../core/markup/controls'
import type { GridPlace, View } from '../../core/state/records'
import type { Camera, Layer } from '../../core/state/state'
import type { ObjectBase, PageObject } from './objects'

/** The map layers of a page. That of the page being edited holds `S.layers` itself. */
export interface Env {
  layers: Layer[]
  /** Index of the current layer; -1 without layers. */
  cur: number
  /** The cells that the page's view is in; `null` for Mercator metres, absent when not known. */
  ground?: GridPlace | null
}

/** A page of map and objects: one of the deck, or one inside a page. */
export interface PageState {
  title: string
  /** Drawn in this order, the last on top. */
  deco: PageObject[]
  /** A blank page hides the map. Pages of old projects lack it and show the map. */
  bg?: 'blank' | 'map'
  /** The teacher chose the background: 1 for blank, 0 for map. */
  bgManual?: 0 | 1
  view?: View
  view3d?: boolean
  /** Seen as a finished map, with a sheet around it. Lessons of older programs lack it. */
  finished?: boolean
  cam3d?: Camera
  /** Pages of old projects lack it and take copies of the layers shown when they are first entered. */
  env?: Env
  /** In files: the settings of the map. Only pages that wait for layers keep them until then. */
  params?: ControlValues
  /** Picture of the page as a data address, the version of what took it, and when, in ms. */
  thumb?: string
  thumbV?: number
  __thumbAt?: number
}

/** In place of the version: something came to the page since its picture was taken. */
export const OUTDATED = 0

/** A page of the deck. */
export interface Page extends PageState {
  id: string
  /** Left out while teaching. */
  hidden?: boolean
  showNum?: boolean
  numOff?: boolean
  transition?: string
  /** Seconds after which a class that plays by itself goes on; 0 or absent: it waits. */
  autoSec?: number
  /** Seconds that it took in the last rehearsal. */
  rehearseSec?: number
  layout?: string
  /** Set on pages that show a model in place of map and objects. */
  type?: 'model'
  model?: unknown
}

/** A page inside a page: an object with a map and objects of its own. */
export interface SubPage extends ObjectBase, PageState {
  type: 'page'
}

declare module './objects' {
  interface ObjectTypes {
    page: SubPage
  }
}

export interface Lesson {
  /** Preparing, teaching, or neither: home page or map workspace. */
  mode: '' | 'prep' | 'teach'
  slides: Page[]
  /** Index of the current page. Only the functions of `pages.ts` and an undo change it. */
  cur: number
  /** The open page inside a page, which is then the one being edited. */
  sub?: SubPage
  /** The stage shows pages only for their pictures, in print and handouts. */
  isPictured?: boolean
  /** The map workspace is open: a map without a lesson. */
  mapEntry: boolean
  /** Footer of all pages. */
  footerCfg?: { on?: boolean; pos?: string; text?: string }
  showRuler?: boolean
  showGuides?: boolean
  showGrid?: boolean
}

export const LESSON: Lesson = { mode: '', slides: [], cur: 0, mapEntry: false }

/** The current page of the deck, also while a page inside it is open. */
export function slideOf(): Page | undefined {
  return LESSON.slides[LESSON.cur]
}

/** The page being edited: objects, map, background and undo belong to it. */
export function activePage(): Page | SubPage | undefined {
  return LESSON.sub ?? slideOf()
}

/** All objects of the lesson, also those of pages inside pages. */
export function allObjects(objects = LESSON.slides.flatMap(({ deco }) => deco)): PageObject[] {
  return objects.flatMap((object) =>
    object.type === 'page' ? [object, ...allObjects(object.deco)] : [object],
  )
}

/** The objects of the page being edited. Without a page the list belongs to nothing. */
export function slideObjects(): PageObject[] {
  return activePage()?.deco ?? []
}

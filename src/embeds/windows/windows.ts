import { pause } from '../../core/basics/timing'
import { $, arrange, h } from '../../core/markup/element'
import { onStage } from '../../core/state/easel'
import { drawnObjects } from '../../lesson/page/draw-objects'
import { boxOf, isFixed, type ObjectBox } from '../../lesson/page/object-box'
import type { ObjectTypes, PageObject } from '../../lesson/records/objects'
import { pageScale } from '../../lesson/records/page-scale'
import { activePage, type PageState } from '../../lesson/records/state'
import { attempt } from '../../mapview/view/frame'
import { cutDrawings } from './cut-outs'

/*
 * Windows on a page, such as pages inside the page and models, are objects like any other. `windowKinds`
 * names what makes the content of a type; it stands below the drawings, and these are cut where a window
 * above covers them. How a window is looked at is no edit: undo leaves it alone
 * (`lesson/records/looks.ts`).
 */

type Pen = CanvasRenderingContext2D

/** What a window on the page shows. */
export interface Content<O = PageObject> {
  /** Fills the window. */
  element: HTMLElement
  /** Brings it in step with its object, W × H screen pixels large; heard at every redraw of the page. */
  update(object: O, W: number, H: number): void
  /**
   * Draws it over a whole picture of the window, with `scale` pixels to each of the page. The picture
   * shows what the window shows at the call, however long it takes.
   */
  picture(pen: Pen, scale: number): Promise<void>
  /** Settles when it shows all that it will; false when a part can't be had. */
  comes?(): Promise<boolean>
  /** The window is gone. */
  close?(): void
  /**
   * Runs what moves a map as if the one in the window stood on the stage. Absent while there is none
   * to move.
   */
  readonly moveMap?: ((move: () => void) => void) | undefined
}

/**
 * The types of objects that are windows, and what makes their content. Those that lack what it takes
 * have none: they are as they are drawn. `start.ts` fills it.
 */
export const windowKinds: {
  [T in keyof ObjectTypes]?: (object: ObjectTypes[T]) => Content<ObjectTypes[T]> | undefined
} = {}

interface PageWindow {
  object: PageObject
  content: Content
  /** Has the place and turn of the object. What is in it can be animated. */
  place: HTMLElement
}

/** The windows on the page, by the ids of their objects, lowest first. */
let windows = new Map<string, PageWindow>()

/** The page that they are on: objects of a copied page have the same ids. */
let page: PageState | undefined

function openWindow(object: PageObject): PageWindow | undefined {
  const make = windowKinds[object.type] as ((object: PageObject) => Content | undefined) | undefined
  const content = make?.(object)
  if (!content) return undefined
  const inside = h('div', { 'data-obj': object.id }, content.element)
  return { object, content, place: h('div', { class: 'page-window' }, inside) }
}

/** Moves a window without any drawing. */
function put({ style }: HTMLElement, { x, y, w, h, turn }: ObjectBox, scale: number) {
  const [left, top] = [x * scale, y * scale].map((at) => at.toFixed(1))
  const transform = `translate(${left}px,${top}px) rotate(${turn % 360}deg)`
  const size = { width: `${(w * scale).toFixed(1)}px`, height: `${(h * scale).toFixed(1)}px` }
  for (const [name, value] of Object.entries({ transform, ...size })) {
    if (style.getPropertyValue(name) !== value) style.setProperty(name, value)
  }
}

function closeWindow(window: PageWindow) {
  window.place.remove()
  attempt('end of a window', () => window.content.close?.())
}

function updateWindow(window: PageWindow, object: PageObject, scale: number) {
  const box = boxOf(object)
  window.object = object
  put(window.place, box, scale)
  window.place.classList.toggle('fixed', isFixed(object))
  window.content.update(object, box.w * scale, box.h * scale)
}

/** Opens, moves and closes windows as the objects of the page say. */
function syncWindows() {
  const objects = drawnObjects()
  const before = page === activePage() ? windows : new Map<string, PageWindow>()
  const now = new Map<string, PageWindow>()
  // Asked once: after each change the browser would lay out the page for it.
  const scale = pageScale()
  for (const object of objects) {
    attempt(`window "${object.type}"`, () => {
      const kept = before.get(object.id)
      const window = kept?.object.type === object.type ? kept : openWindow(object)
      if (!window) return
      updateWindow(window, object, scale)
      now.set(object.id, window)
    })
  }
  const shown = [...now.values()]
  for (const window of windows.values()) if (!shown.includes(window)) closeWindow(window)
  windows = now
  page = activePage()
  arrange(
    $('liveLayer'),
    shown.map(({ place }) => place),
  )
  cutDrawings(
    objects,
    shown.map(({ object }) => object),
  )
}

/** What the window of an object shows, if it has one. */
export const contentOf = (object?: PageObject) => object && windows.get(object.id)?.content

/** The wrapper by which windows follow the objects of the page. */
export const thenWindows = (below: () => void) => () => {
  below()
  syncWindows()
}

/** Opens the windows of a page that is drawn for its picture only. */
function openElsewhere(): PageWindow[] {
  const objects = drawnObjects()
  const opened = objects.flatMap((object) => openWindow(object) ?? [])
  const scale = pageScale()
  for (const window of opened) updateWindow(window, window.object, scale)
  cutDrawings(
    objects,
    opened.map(({ object }) => object),
  )
  return opened
}

/** So long is waited for what such a window shows, in ms. */
const LONGEST = 5000

async function drawElsewhere(content: Content, pen: Pen, scale: number) {
  try {
    await Promise.race([content.comes?.(), pause(LONGEST)])
    await content.picture(pen, scale)
  } finally {
    content.close?.()
  }
}

/** A window as it is now, in a picture with `scale` pixels to each of the page. */
function pictureOf({ object, content }: PageWindow, scale: number) {
  const box = boxOf(object)
  const [width, height] = [box.w * scale, box.h * scale].map(Math.round)
  const picture = h('canvas', { width, height })
  const pen = picture.getContext('2d')!
  const done = onStage() ? content.picture(pen, scale) : drawElsewhere(content, pen, scale)
  // Whoever waits for it hears of a failure, also when that comes before.
  done.catch(() => {})
  return { box, picture, done }
}

/** The wrapper by which a page is only complete with its windows. */
export const withTheirMaps = (below: () => Promise<boolean>) => async () => {
  if (!onStage()) return below()
  const contents = [...windows.values()].map(({ content }) => content)
  const came = await Promise.all([below(), ...contents.map((content) => content.comes?.() ?? true)])
  return came.every(Boolean)
}

/** The wrapper by which pictures of the page show its windows. */
export const withWindows = (below: (scale: number) => (pen: Pen) => Promise<void>) => {
  return (scale: number) => {
    const drawRest = below(scale)
    const shown = onStage() ? [...windows.values()] : openElsewhere()
    const pictures = shown.map((window) => pictureOf(window, scale))
    return async (pen: Pen) => {
      await drawRest(pen)
      for (const { box, picture, done } of pictures) {
        await done
        pen.save()
        pen.translate((box.x + box.w / 2) * scale, (box.y + box.h / 2) * scale)
        pen.rotate((box.turn * Math.PI) / 180)
        pen.drawImage(picture, -picture.width / 2, -picture.height / 2)
        pen.restore()
      }
    }
  }
}

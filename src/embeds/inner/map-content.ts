import { deb } from '../../core/basics/timing'
import { on } from '../../core/joints/announce'
import { clearEl, h, mk, setAttr } from '../../core/markup/element'
import { drawObject } from '../../lesson/page/draw-objects'
import { isVisible } from '../../lesson/page/object-box'
import { drawPageOn, fittedWidth } from '../../lesson/page/page-map'
import { drawMap, MAP_GROUND } from '../../lesson/pictures/page-picture'
import { slideBgOf } from '../../lesson/records/backgrounds'
import { copyOf } from '../../lesson/records/copies'
import type { PageObject } from '../../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../../lesson/records/page-scale'
import { LESSON, type PageState } from '../../lesson/records/state'
import { drawEasel, newEasel } from '../../mapview/pictures/easels'
import { draw3dTo } from '../../mapview/pictures/export-png'
import { copyVectors, drawVectors } from '../../mapview/pictures/vector-picture'
import { onNextFrame } from '../../mapview/view/frame'

/** A map in a window, with the objects of its page above it. */
interface MapContent {
  element: HTMLElement
  /** Shows a page, W × H pixels large. What it shows already isn't drawn again. */
  show(page: PageState, W: number, H: number): void
  /** Draws the map anew with the next display frame. */
  redraw(): void
  /** Whether it shows a map, not a blank page. */
  hasMap(): boolean
  moveMap(move: () => void): void
  /** Settles when all tiles have come; false when one can't be had. */
  comes(): Promise<boolean>
  picture(pen: CanvasRenderingContext2D): Promise<void>
  close(): void
}

/** Objects that are nothing without their map, which would be a map in the map of a window. */
const isMap = ({ type }: PageObject) => type === 'page' || type === 'live'

/** Draws the objects of a page in the place that the page has in a window of this size. */
function drawObjects(svg: SVGSVGElement, { deco }: PageState, W: number, H: number) {
  const scale = fittedWidth(W, H) / PAGE_W
  const [width, height] = [W / scale, H / scale]
  setAttr(svg, 'viewBox', [(PAGE_W - width) / 2, (PAGE_H - height) / 2, width, height].join(' '))
  clearEl(svg)
  const page = mk('svg', { width: PAGE_W, height: PAGE_H }, svg)
  for (const object of deco) {
    if (isVisible(object, deco) && !isMap(object))
      drawObject(mk('g', {}, page), object, PAGE_W, PAGE_H)
  }
  // There is no window in a window: pictures, too, show what stands in for a model.
  for (const card of page.querySelectorAll('.instead-of-window')) card.removeAttribute('data-ui')
}

/** What waits to be drawn. */
const due = new Set<() => void>()
/** A display frame draws maps for so many ms; others wait for the next one, so that pages turn at once. */
const ROOM = 12

const drawDue = onNextFrame(() => {
  const start = performance.now()
  for (const draw of due) {
    due.delete(draw)
    draw()
    if (performance.now() - start > ROOM) break
  }
  if (due.size) drawDue()
})

/** All that are on the page. */
const contents = new Set<MapContent>()

export function mapContent(): MapContent {
  let page: PageState | undefined
  let [W, H] = [0, 0]
  /** What the map and the objects were drawn from. */
  let [ofMap, ofObjects]: [unknown[], unknown] = [[], undefined]
  const redraw = () => {
    due.add(draw)
    drawDue()
  }
  const easel = newEasel(redraw)
  const relief = easel.parts.get('cv3d') as HTMLCanvasElement
  const objects = mk('svg', { class: 'inner-objects' })
  const element = h('div', { class: 'map-content' }, ...easel.layers, objects)

  const sources = ({ env, view, cam3d, view3d, bg }: PageState) => [
    ...[env, view, cam3d, view3d, bg, W, H],
  ]
  /** What has to be drawn for it is asked for by whatever moves the map. */
  const moveMap = (move: () => void) => {
    if (!page) return
    drawPageOn(easel, page, W, H, move)
    ofMap = sources(page)
  }
  function draw() {
    if (!page) return
    element.classList.toggle('blank', !content.hasMap())
    ofMap = sources(page)
    if (content.hasMap()) moveMap(() => drawEasel(W, H))
  }
  /** Draws at once what waits. */
  const finish = () => {
    if (due.delete(draw)) draw()
  }

  const content: MapContent = {
    element,
    redraw,
    hasMap: () => slideBgOf(page) === 'map',
    moveMap,
    show(shown, width, height) {
      ;[page, W, H] = [shown, width, height]
      const now = sources(page)
      if (now.some((source, n) => source !== ofMap[n])) redraw()
      const drawn = copyOf([page.deco, LESSON.mode, LESSON.isPictured, W, H], ofObjects)
      if (drawn !== ofObjects) drawObjects(objects, page, W, H)
      ofObjects = drawn
    },
    close() {
      due.delete(draw)
      contents.delete(content)
    },
    async comes() {
      finish()
      const tiles = [...element.querySelectorAll('img')].map((tile) => tile.decode())
      return (await Promise.allSettled(tiles)).every(({ status }) => status === 'fulfilled')
    },
    async picture(pen) {
      finish()
      const { width, height } = pen.canvas
      const scale = width / W
      let map: Element[] = []
      const isMap = content.hasMap()
      pen.fillStyle = isMap ? MAP_GROUND : '#fff'
      pen.fillRect(0, 0, width, height)
      if (isMap && !relief.hidden && relief.width >= width)
        pen.drawImage(relief, 0, 0, width, height)
      else if (isMap && !relief.hidden) moveMap(() => draw3dTo(pen, W, H, scale, false))
      else if (isMap) {
        moveMap(() => {
          map = drawMap(pen, W, H, scale)
        })
      }
      const above = copyVectors(objects)
      for (const layer of map) await drawVectors(pen, layer, scale)
      await drawVectors(pen, above, (scale * fittedWidth(W, H)) / PAGE_W)
    },
  }
  contents.add(content)
  return content
}

/** Draws all maps in windows anew: what the panels say holds for them, too. */
export function redrawAll() {
  for (const content of contents) content.redraw()
}

export function startMapContents() {
  const later = deb(redrawAll, 200)
  for (const type of ['input', 'change'] as const) {
    document.addEventListener(type, ({ target }) => {
      if (target instanceof Element && target.closest('.data-section')) later()
    })
  }
  for (const fact of ['basemap', 'terrain'] as const) on(fact, later)
}

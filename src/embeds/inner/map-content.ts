import './map-content.css'
import { clearEl, h, mk, setAttr } from '../../core/element'
import { slideBgOf } from '../../lesson/backgrounds'
import { copyOf } from '../../lesson/copies'
import { isVisible } from '../../lesson/deco-box'
import { drawDecoItem } from '../../lesson/deco-layer'
import { drawPageOn, fittedWidth } from '../../lesson/page-map'
import { drawMap } from '../../lesson/page-picture'
import { PAGE_H, PAGE_W } from '../../lesson/page-scale'
import { LESSON, type PageState } from '../../lesson/state'
import { draw3dTo } from '../../mapview/export-png'
import { onNextFrame } from '../../mapview/frame'
import { drawSheet, newSheet } from '../../mapview/sheets'
import { copyVectors, drawVectors } from '../../mapview/vector-picture'

/** A map in a window, with the objects of its page above it. */
export interface MapContent {
  element: HTMLElement
  /** Shows a page, W × H pixels large. What it shows already isn't drawn again. */
  show(page: PageState, W: number, H: number): void
  /** Draws the map anew with the next display frame. */
  redraw(): void
  /** Draws at once what waits for the next display frame, if anything. */
  finish(): void
  moveMap(move: () => void): void
  picture(pen: CanvasRenderingContext2D): Promise<void>
}

/** Objects of a page inside a page that would need a window of their own. */
const isWindow = ({ type }: { type: string }) => type === 'page' || type === 'live'

/** Draws the objects of a page in the place that the page has in a window of this size. */
function drawObjects(svg: SVGSVGElement, { deco }: PageState, W: number, H: number) {
  const scale = fittedWidth(W, H) / PAGE_W
  const [width, height] = [W / scale, H / scale]
  setAttr(svg, 'viewBox', [(PAGE_W - width) / 2, (PAGE_H - height) / 2, width, height].join(' '))
  clearEl(svg)
  const page = mk('svg', { width: PAGE_W, height: PAGE_H }, svg)
  for (const object of deco) {
    if (isVisible(object) && !isWindow(object))
      drawDecoItem(mk('g', {}, page), object, PAGE_W, PAGE_H)
  }
}

export function mapContent(): MapContent {
  let page: PageState | undefined
  let [W, H] = [0, 0]
  /** What the map and the objects were drawn from. */
  let [ofMap, ofObjects]: [unknown[], unknown] = [[], undefined]
  let isDue = false

  const redraw = () => {
    isDue = true
    soon()
  }
  const sheet = newSheet(redraw)
  const model = sheet.parts.get('cv3d') as HTMLCanvasElement
  const objects = mk('svg', { class: 'inner-objects' })
  const element = h('div', { class: 'map-content' }, ...sheet.layers, objects)

  const sources = ({ env, view, cam3d, view3d, bg }: PageState) => [
    ...[env, view, cam3d, view3d, bg, W, H],
  ]
  const moveMap = (move: () => void) => {
    if (page) drawPageOn(sheet, page, W, H, move)
  }
  function finish() {
    if (!isDue || !page) return
    isDue = false
    const isBlank = slideBgOf(page) === 'blank'
    element.classList.toggle('blank', isBlank)
    if (!isBlank) moveMap(() => drawSheet(W, H))
    ofMap = sources(page)
  }
  const soon = onNextFrame(finish)

  return {
    element,
    redraw,
    finish,
    moveMap,
    show(shown, width, height) {
      ;[page, W, H] = [shown, width, height]
      const now = sources(page)
      if (now.some((source, n) => source !== ofMap[n])) redraw()
      const drawn = copyOf([page.deco, LESSON.mode, W, H], ofObjects)
      if (drawn !== ofObjects) drawObjects(objects, page, W, H)
      ofObjects = drawn
    },
    async picture(pen) {
      finish()
      const { width, height } = pen.canvas
      pen.fillStyle = '#fff'
      pen.fillRect(0, 0, width, height)
      const scale = width / W
      let map: Element[] = []
      const isMap = !element.classList.contains('blank')
      if (isMap && !model.hidden && model.width >= width) pen.drawImage(model, 0, 0, width, height)
      else if (isMap && !model.hidden) moveMap(() => draw3dTo(pen, W, H, scale, false))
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
}

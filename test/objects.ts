import { makeInnerPage } from '../src/embeds/inner/inner-page'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { newObjectId, type ObjectTypes, type PageObject } from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { onPage } from './workbench'

/** One of each type. */
export const OBJECTS: { [Type in keyof ObjectTypes]: () => object } = {
  text: () => ({ text: '山', bg: '#ffffff', bgAlpha: 1 }),
  shape: () => ({ fill: '#ffffff' }),
  img: () => ({ src: 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=' }),
  chart: () => ({ values: [1, 2], bg: '#ffffff' }),
  table: () => ({ rows: 2, cols: 2 }),
  snode: () => ({ kind: 'bubble' }),
  media: () => ({ src: 'data:,' }),
  page: () => makeInnerPage(1),
  live: () => ({}),
  model: () => ({ name: '模型' }),
}

/** Page pixels: where the middle of an object lies, and how large it is, unless it says otherwise. */
export const MIDDLE = [400, 240]
export const [WIDTH, HEIGHT] = [240, 120]

/** Puts an object on the page and draws it. */
export function put(type: keyof ObjectTypes, look: object): PageObject {
  const place = {
    x: (MIDDLE[0] - WIDTH / 2) / 960,
    y: (MIDDLE[1] - HEIGHT / 2) / 540,
    w: WIDTH / 960,
    h: HEIGHT / 540,
  }
  const object = { ...OBJECTS[type](), id: newObjectId(), type, ...place, ...look } as PageObject
  slideObjects().push(object)
  renderObjects()
  return object
}

/** The parts of the page that show an object: its drawing, and its window. */
export const partsOf = <E extends Element = SVGElement>({ id }: PageObject, parts = '') => [
  ...document.querySelectorAll<E>(`#pageWrap [data-obj="${id}"] ${parts}`),
]

/** A place of the page that lies so far from the middle of something that is turned, along its own sides. */
export function fromMiddle([x, y]: number[], across: number, down: number, degrees: number) {
  const angle = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return onPage(x + across * cos - down * sin, y + across * sin + down * cos)
}

/** The middle of something on the screen. */
export function middleOf(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x: x + width / 2, y: y + height / 2 }
}

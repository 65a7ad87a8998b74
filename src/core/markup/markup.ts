import { h, NS, type Properties } from './element'

/**
 * The one place that parses markup. It takes constants of the program itself; text from users,
 * files and services goes into text nodes through `h` and `mk` instead. Outside drawings are the
 * exception: `parseDrawing` and `parseDrawingFile` copy only what is passive.
 */

/** Parses without a document for each piece. */
const template = document.createElement('template')

/** The elements of a constant piece of HTML. */
export function parseHtml(constant: string): DocumentFragment {
  // biome-ignore lint/plugin: this is the door that the rule leads to
  template.innerHTML = constant
  return document.importNode(template.content, true)
}

function parseIcon(constant: string): Node {
  const drawing = parseHtml(constant).querySelector('svg')!
  drawing.setAttribute('class', 'icon')
  drawing.setAttribute('aria-hidden', 'true')
  return drawing
}

/** The program starts with some hundred icons, half of them more than once. */
const icons = new Map<string, Node>()

/** An icon of the icon package: `icon(undoSvg)`, with `undoSvg` imported as raw text. */
export function icon(constant: string): SVGSVGElement {
  let drawing = icons.get(constant)
  if (!drawing) icons.set(constant, (drawing = parseIcon(constant)))
  return drawing.cloneNode(true) as SVGSVGElement
}

/** A button that shows an icon. Its title is also its name for screen readers. */
export function iconButton(title: string, constant: string, properties: Properties = {}) {
  const own = { type: 'button', class: 'icon-btn', title, 'aria-label': title }
  return h('button', { ...own, ...properties }, icon(constant))
}

const SHAPES = 'g path circle ellipse rect line polyline polygon text tspan svg symbol'.split(' ')
const GEOMETRY =
  'd points x y x1 y1 x2 y2 cx cy r rx ry dx dy width height viewBox transform preserveAspectRatio'
const PAINT =
  'color fill fill-opacity fill-rule stroke stroke-width stroke-opacity stroke-linecap ' +
  'stroke-linejoin stroke-miterlimit stroke-dasharray stroke-dashoffset opacity display ' +
  'visibility font-family font-size font-weight font-style text-anchor letter-spacing'
const PASSIVE = new Set(`${GEOMETRY} ${PAINT} data-name`.split(' '))

function copyAttribute(to: Element, name: string, value: string) {
  if (PASSIVE.has(name) && !/url\s*\(|\\/i.test(value)) to.setAttribute(name, value.trim())
}

function passiveCopy(from: Element): SVGElement | null {
  if (!SHAPES.includes(from.localName)) return null
  const to = document.createElementNS(NS, from.localName) as SVGElement
  for (const { name, value } of from.attributes) copyAttribute(to, name, value)
  for (const declaration of (from.getAttribute('style') ?? '').split(';')) {
    const [name, value] = declaration.split(':')
    if (value) copyAttribute(to, name.trim(), value)
  }
  if (from.id) to.dataset.id = from.id
  for (const child of from.childNodes) {
    if (child instanceof Text) to.append(child.data)
    const copy = child instanceof Element && passiveCopy(child)
    if (copy) to.append(copy)
  }
  return to
}

/**
 * A drawing of shapes and texts as a new group. Only known elements and attributes are copied, so
 * that no script, link, style sheet or outside resource comes along; ids become `data-id`.
 */
export function parseDrawing(fragment: string): SVGGElement {
  const markup = `<svg><g>${fragment}</g></svg>`
  // biome-ignore lint/plugin: this is the door that the rule leads to
  const parsed = new DOMParser().parseFromString(markup, 'text/html')
  return passiveCopy(parsed.querySelector('g')!) as SVGGElement
}

/** A drawing's file as it is, to look into. It does nothing there: no element of it may enter the page. */
export const parseInert = (text: string): XMLDocument =>
  // biome-ignore lint/plugin: this is the door that the rule leads to
  new DOMParser().parseFromString(text, 'image/svg+xml')

/** The root of a drawing's file, copied as `parseDrawing` does. Throws when it is not a drawing. */
export function parseDrawingFile(text: string): SVGSVGElement {
  const parsed = parseInert(text)
  const root = parsed.documentElement
  const isDrawing = root.localName === 'svg' && !parsed.querySelector('parsererror')
  if (!isDrawing) throw new Error('SVG 解析失败')
  return passiveCopy(root) as SVGSVGElement
}

/** What nobody sees, and what web pages draw of a formula beside the formula itself. */
const NO_TEXT = 'style, script, annotation, :has(math) ~ [aria-hidden=true]'

/**
 * The elements of HTML from other programs, without what is no text of theirs. They do nothing there: take texts and
 * numbers out of them, never an element.
 */
export function parseOutside(html: string): HTMLElement {
  // biome-ignore lint/plugin: this is the door that the rule leads to
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const other of body.querySelectorAll(NO_TEXT)) other.remove()
  return body
}

/**
 * The one place that parses markup. It takes constants of the program itself; text from users,
 * files and services goes into text nodes through `h` and `mk` instead.
 */

/** The vector element in a drawing of our own, such as an icon of the icon package. */
export function parseSvg(constant: string): SVGSVGElement {
  // biome-ignore lint/plugin: this is the door that the rule leads to
  const parsed = new DOMParser().parseFromString(constant, 'image/svg+xml')
  return document.importNode(parsed.documentElement, true) as unknown as SVGSVGElement
}

/** The elements of a constant piece of HTML. */
export function parseHtml(constant: string): DocumentFragment {
  // biome-ignore lint/plugin: this is the door that the rule leads to
  const parsed = new DOMParser().parseFromString(constant, 'text/html')
  const fragment = document.createDocumentFragment()
  fragment.append(...parsed.body.childNodes)
  return fragment
}

/** An icon of the icon package: `icon(undoSvg)`, with `undoSvg` imported as raw text. */
export function icon(constant: string): SVGSVGElement {
  const drawing = parseSvg(constant)
  drawing.setAttribute('class', 'icon')
  drawing.setAttribute('aria-hidden', 'true')
  return drawing
}

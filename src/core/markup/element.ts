/** The element with this id. `undefined` only where the markup lacks it. */
export function $<E extends HTMLElement = HTMLElement>(id: string): E {
  return document.getElementById(id) as E
}

type Child = Node | string | number | null | undefined | false
type Listener = (event: never) => void
export type Properties = Record<string, string | number | boolean | Listener | null | undefined>

function fill(element: Element, properties: Properties, children: Child[]) {
  for (const [name, value] of Object.entries(properties)) {
    if (value === null || value === undefined || value === false) continue
    if (typeof value === 'function') {
      element.addEventListener(name.replace(/^on/, ''), value as unknown as EventListener)
    } else element.setAttribute(name, value === true ? '' : String(value))
  }
  for (const child of children) {
    if (child === null || child === undefined || child === false) continue
    element.append(typeof child === 'object' ? child : String(child))
  }
}

/**
 * Makes an HTML element: `h('button', { class: 'btn', onclick: save }, '保存')`. Functions become
 * listeners, everything else an attribute; strings become text, never markup.
 */
export function h<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Properties = {},
  ...children: Child[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag)
  fill(element, properties, children)
  return element
}

export const NS = 'http://www.w3.org/2000/svg'

/** Makes a vector element with these attributes and appends it to `parent` when given. */
export function mk<K extends keyof SVGElementTagNameMap>(
  tag: K,
  attributes: Record<string, string | number> = {},
  parent?: Element | null,
): SVGElementTagNameMap[K] {
  const element = document.createElementNS(NS, tag)
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value))
  parent?.append(element)
  return element
}

export function clearEl(element: Element) {
  element.replaceChildren()
}

/** Writes an attribute only when it differs; `null` removes it. */
export function setAttr(element: Element, name: string, value: string | number | null) {
  if (value === null) {
    if (element.hasAttribute(name)) element.removeAttribute(name)
  } else if (element.getAttribute(name) !== String(value)) element.setAttribute(name, String(value))
}

/** Writes an element's text only when it differs. */
export function setText(element: Element, text: string) {
  if (element.textContent !== text) element.textContent = text
}

/** Moves an item within its list or into it. Where the browser can, pages in it aren't loaded anew. */
function moveBefore(list: Element, item: Element, next: Element | null) {
  if ('moveBefore' in list && item.parentNode === list && list.isConnected) {
    ;(list.moveBefore as Element['insertBefore']).call(list, item, next)
  } else list.insertBefore(item, next)
}

/** Puts the items of a list in order, as far as they aren't. One that moves keeps the focus. */
export function arrange(list: Element, items: Element[]) {
  const focused = document.activeElement
  for (const item of [...list.children]) if (!items.includes(item)) item.remove()
  items.forEach((item, index) => {
    if (list.children[index] !== item) moveBefore(list, item, list.children[index] ?? null)
  })
  // A page in a frame would hear that it lost the focus and got it back.
  if (focused === document.activeElement) return
  if (focused instanceof HTMLElement && list.contains(focused)) focused.focus()
}

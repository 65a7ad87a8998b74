import { parseDrawing } from '../../core/markup/markup'
import type { MapSymbol } from '../../core/state/records'
import { SYM_LIB_DEFAULT } from './built-in'
import type { AreaItem, SymbolCategory, SymbolItem } from './item'

/** The built-in categories, those imported in this run, and those that opened projects brought along. */
export const SYM_LIB: SymbolCategory[] = SYM_LIB_DEFAULT.map(({ cat, items }) => ({
  cat,
  items: [...items],
}))

/** From id to item; of items with the same id the later one. */
const SYM_MAP: Record<string, SymbolItem> = Object.create(null)

export function symRebuildIndex() {
  for (const id of Object.keys(SYM_MAP)) delete SYM_MAP[id]
  for (const { items } of SYM_LIB) for (const item of items) SYM_MAP[item.id] = item
}

symRebuildIndex()

export function symGet(id: string | null | undefined): SymbolItem | null {
  return SYM_MAP[id ?? ''] ?? null
}

export function symAddCategory(items: SymbolItem[], cat: string): SymbolCategory {
  const category = { cat, items }
  SYM_LIB.push(category)
  symRebuildIndex()
  return category
}

/** The imported ones among these symbols, in their categories: projects keep them. */
export function importedSymbols(used: Set<string>): SymbolCategory[] {
  return SYM_LIB.slice(SYM_LIB_DEFAULT.length)
    .map(({ cat, items }) => ({ cat, items: items.filter(({ id }) => used.has(id)) }))
    .filter(({ items }) => items.length)
}

/** Adds the symbols of a project that the library lacks. */
export function addSymbols(categories: SymbolCategory[]) {
  for (const { cat, items } of categories) {
    const missing = items.filter(({ id }) => !symGet(id))
    if (missing.length) symAddCategory(missing, cat)
  }
}

/**
 * The type that legends list, count and hide a placed symbol by: its name in the library, whatever
 * the user calls this one.
 */
export function symTypeName({ sym, name }: MapSymbol): string {
  return symGet(sym)?.name || name.trim() || sym.replace(/^sym_/, '') || '符号'
}

function areaIcon({ fill, stroke, mark }: AreaItem): string {
  return (
    `<rect x="2" y="4" width="20" height="16" rx="2.5" fill="${fill}" ` +
    `stroke="${stroke}" stroke-width="1.1"/>` +
    `<g transform="translate(2,4) scale(2)" opacity="0.92">${mark}</g>`
  )
}

/** Markup of the item's icon, to stand inside a vector element of 24 × 24. */
const symIconSvg = (item: SymbolItem) => (item.area ? areaIcon(item) : item.svg)

const drawings = new WeakMap<SymbolItem, SVGGElement>()

/** The item's icon as a new group in a box of 24 × 24, in the library's own colours. */
export function symDrawing(item: SymbolItem): SVGGElement {
  let drawing = drawings.get(item)
  if (!drawing) drawings.set(item, (drawing = parseDrawing(symIconSvg(item))))
  return drawing.cloneNode(true) as SVGGElement
}

const KEEPS_COLOUR = new Set(['none', '#fff', '#ffffff', 'currentColor', ''])

/** Gives a point symbol's drawing the colour of the placed symbol; white parts stay white. */
export function symRecolour(drawing: SVGGElement, colour: string) {
  drawing.setAttribute('color', colour)
  for (const shape of drawing.querySelectorAll(
    'path, circle, rect, polygon, ellipse, polyline, text',
  )) {
    for (const paint of ['fill', 'stroke']) {
      if (!KEEPS_COLOUR.has(shape.getAttribute(paint) ?? '')) shape.setAttribute(paint, colour)
    }
  }
}

/*
 * Fills a page with the symbols of the library, a heading and a section for each category, to be
 * compared by eye. `card` puts one symbol's pictures above its name and id, and `picture` draws it
 * anew for each size and colour.
 */
import type { SymbolItem } from '../src/cartography/symbols/item'
import { SYM_LIB, symDrawing, symRecolour } from '../src/cartography/symbols/symbol-library'
import { h, mk } from '../src/core/markup/element'

const SIZES = [16, 24, 48]
/**
 * Null leaves a symbol in its own colours.
 */
const COLOURS = [null, '#d92b2b', '#1a6fd4']

function picture(item: SymbolItem, size: number, colour: string | null): SVGSVGElement {
  const box = mk('svg', { viewBox: '0 0 24 24', width: size, height: size })
  const drawing = symDrawing(item)
  if (colour && !item.area) symRecolour(drawing, colour)
  box.append(drawing)
  return box
}

function card(item: SymbolItem): HTMLElement {
  // Area symbols keep their own colours and get one row of three sizes; others get three rows,
  // nine pictures in all.
  const rows = (item.area ? [null] : COLOURS).map((colour) =>
    h('div', {}, ...SIZES.map((size) => picture(item, size, colour))),
  )
  return h('figure', {}, ...rows, h('figcaption', {}, item.name, h('small', {}, item.id)))
}

const STYLE = `
  body { font: 13px system-ui, sans-serif; margin: 16px; color: #2b3440 }
  section { display: flex; flex-wrap: wrap; gap: 8px }
  figure { margin: 0; padding: 8px; border: 1px solid #dde3ea; border-radius: 6px }
  figure div { display: flex; align-items: center; gap: 8px }
  h2 { font-size: 15px; margin: 14px 0 6px }
  small { color: #8a95a3; margin-left: 6px }`

/** Every symbol at three sizes, in its own colours and in those of placed symbols. */
document.head.append(h('style', {}, STYLE))
for (const { cat, items } of SYM_LIB) {
  document.body.append(h('h2', {}, cat), h('section', {}, ...items.map(card)))
}

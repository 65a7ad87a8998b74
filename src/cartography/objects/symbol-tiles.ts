import { h, mk } from '../../core/markup/element'
import type { SymbolCategory, SymbolItem } from '../symbols/item'
import { SYM_LIB, symDrawing, symGet } from '../symbols/symbol-library'

/** What a mark can be: the library with the classic pin first. A region only takes ground covers. */
export function kindsOfMark(isRegion = false): SymbolCategory[] {
  const isOffered = ({ id, area }: SymbolItem) => (isRegion ? !!area : id !== 'pin')
  const categories = SYM_LIB.map(({ cat, items }) => ({ cat, items: items.filter(isOffered) }))
  const pin = symGet('pin')
  return isRegion || !pin ? categories : [{ cat: '地图钉', items: [pin] }, ...categories]
}

function symbolIcon(item: SymbolItem): SVGSVGElement {
  const icon = mk('svg', { viewBox: '0 0 24 24', width: 24, height: 24, color: '#d92b2b' })
  icon.append(symDrawing(item))
  return icon
}

/** A button that shows a symbol. */
export function symbolTile(item: SymbolItem, title: string, onclick: () => void) {
  const properties = { type: 'button', class: 'sym-item', title, 'data-sym': item.id, onclick }
  return h('button', properties, symbolIcon(item), h('span', {}, item.name))
}

/** Marks the tile of one symbol. Answers it. */
export function markTile(list: Element, sym: string): HTMLElement | undefined {
  let marked: HTMLElement | undefined
  for (const tile of list.querySelectorAll<HTMLElement>('[data-sym]')) {
    const isOn = tile.dataset.sym === sym
    tile.classList.toggle('on', isOn)
    if (isOn) marked = tile
  }
  return marked
}

/** Fills a list with the symbols that are searched for, by their names or those of their category. */
export function showTiles(
  list: Element,
  categories: SymbolCategory[],
  search: string,
  makeTile: (item: SymbolItem) => HTMLElement,
) {
  const words = search.trim().toLowerCase()
  const tiles = categories.flatMap(({ cat, items }) => {
    const found = items.filter(({ id, name }) =>
      `${name} ${id} ${cat}`.toLowerCase().includes(words),
    )
    return found.length ? [h('div', { class: 'sym-cat' }, cat), ...found.map(makeTile)] : []
  })
  if (!tiles.length) tiles.push(h('div', { class: 'empty-note' }, '没有匹配的符号'))
  list.replaceChildren(...tiles)
}

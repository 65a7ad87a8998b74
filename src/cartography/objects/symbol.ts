import { mk } from '../../core/markup/element'
import type { MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { FONT, halo } from '../../mapview/marks/style'
import type { SymbolItem } from '../symbols/item'
import { symDrawing, symGet, symRecolour } from '../symbols/symbol-library'
import { EDGE, SELECTED, seenFrom, type Thing } from './things'

export const PLAIN_SIZE = 30
const NAME_SIZE = 11.5

const isPin = ({ sym }: MapSymbol) => sym.startsWith('pin')

/** How far above its place a symbol has its middle, in its pixels: a pin stands with its tip there. */
export const riseOf = (symbol: MapSymbol, size = symbol.size ?? PLAIN_SIZE) =>
  isPin(symbol) ? 0.392 * size : 0

/** Whether the map names the symbol or region. */
export function isNamed({ name, showName }: MapSymbol): boolean {
  return !!name && showName !== false && S.settings.symLabel
}

/** About how wide a line is: letters take a little more than half of what characters take. */
function widthOf(text: string, size: number): number {
  const units = Array.from(text, (letter) => (letter > '\u2e7f' ? 1.02 : 0.62))
  return units.reduce((sum, unit) => sum + unit, 0) * size
}

/** Where the name of a symbol lies about its middle: a pin's above it, others below. */
function nameBox(symbol: MapSymbol) {
  const { name, size = PLAIN_SIZE } = symbol
  const width = widthOf(name, NAME_SIZE) + (isPin(symbol) ? 12 : 0)
  const height = isPin(symbol) ? 1.75 * NAME_SIZE : 1.3 * NAME_SIZE
  const top = isPin(symbol) ? -size / 2 - height - 3 : 0.6 * size + 12 - NAME_SIZE
  return { x: -width / 2, y: top, width, height }
}

/** Writes a name with the middle of its base line at a place. */
export function writeName(
  group: SVGGElement,
  name: string,
  x: number,
  y: number,
  fill = '#1a2432',
) {
  const look = { 'font-family': FONT, 'font-size': NAME_SIZE, 'font-weight': 600, fill }
  const place = { x: x.toFixed(1), y: y.toFixed(1), 'text-anchor': 'middle' }
  const edge = fill === '#1a2432' ? halo(3.4) : {}
  mk('text', { ...place, ...look, ...edge }, group).textContent = name
}

function drawName(group: SVGGElement, symbol: MapSymbol) {
  const { y, height, ...across } = nameBox(symbol)
  if (!isPin(symbol)) return writeName(group, symbol.name, 0, y + NAME_SIZE)
  const look = { rx: 3, fill: 'rgba(255,255,255,.96)', stroke: '#d92b2b', 'stroke-width': 1.3 }
  mk('rect', { y, height, ...across, ...look }, group)
  writeName(group, symbol.name, 0, y + 0.7 * height, '#b3251f')
}

/** What lies under a ground cover that stands at a point, so that it can be made out. */
const BACKING = { x: 2, y: 4, width: 20, height: 16, rx: 2.5, fill: 'rgba(255,255,255,.55)' }

function drawItem(group: SVGGElement, item: SymbolItem, size: number, color?: string) {
  const drawing = symDrawing(item)
  if (item.area) drawing.prepend(mk('rect', { ...BACKING, ...EDGE }))
  else if (color) symRecolour(drawing, color)
  drawing.setAttribute('transform', `scale(${size / 24}) translate(-12 -12)`)
  group.append(drawing)
}

/** A point symbol on the map, with its name. */
export function symbolThing(symbol: MapSymbol, isSelected: boolean): Thing {
  const { sym, name, size = PLAIN_SIZE, color, x = 0, y = 0 } = symbol
  const item = symGet(sym)
  const isShown = isNamed(symbol)
  return {
    record: symbol,
    at: [x, y],
    look: JSON.stringify([sym, !!item, size, color, isSelected, isShown && name]),
    draw(host) {
      const group = mk('g', { transform: `translate(0 ${-riseOf(symbol)})` }, host)
      if (item) drawItem(group, item, size, color)
      else {
        const look = { fill: 'rgba(255,255,255,.92)', stroke: '#2b3440', 'stroke-width': 1.1 }
        mk('circle', { r: size / 2, ...look }, group)
      }
      if (isSelected) mk('circle', { r: 0.7 * size, ...SELECTED }, group)
      if (isShown) drawName(group, symbol)
    },
  }
}

/** Whether a stage pixel lies on a point symbol or its name. */
export function isOnSymbol(symbol: MapSymbol, sx: number, sy: number): boolean {
  const { size = PLAIN_SIZE } = symbol
  const [dx, down] = seenFrom(symbol, sx, sy)
  const dy = down + riseOf(symbol)
  if (Math.hypot(dx, dy) <= 0.62 * size) return true
  if (!isNamed(symbol)) return false
  const box = nameBox(symbol)
  return dx >= box.x && dx <= box.x + box.width && dy >= box.y && dy <= box.y + box.height
}

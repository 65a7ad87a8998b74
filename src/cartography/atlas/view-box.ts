import { clamp, fmtInt } from '../../core/basics/numbers'
import { $, setAttr, setText } from '../../core/markup/element'
import type { Box4 } from './country'
import { V } from './state'

/** The room that the map has on screen. */
function mapSize(): { width: number; height: number } {
  const { clientWidth: width, clientHeight: height } = $('atlasMap')
  return { width, height }
}

/** Screen pixels of a kilometre. */
function screenScale([, , width, height]: Box4): number {
  const room = mapSize()
  return Math.min(room.width / width, room.height / height) || 1
}

/** Screen pixels that a design pixel has at least: names on a small screen can still be read. */
const READABLE = 0.8

/**
 * Kilometres of a design pixel, in which all type and lines are measured: a thousandth of the part
 * shown, somewhat more on a small screen.
 */
export function designPixel(): number {
  const part = V.cur![2] / 1000
  return clamp(READABLE / screenScale(V.cur!), part, 1.35 * part)
}

/** Pixels in a metre of a screen, as browsers reckon them: 96 to the inch. */
const PIXELS_PER_METRE = 96 / 0.0254

/** What a metre on screen stands for, in 万 metres: two figures are as true as a screen is. */
function scaleInWords(view: Box4): string {
  const metres = (1000 / screenScale(view)) * PIXELS_PER_METRE
  return `1 : ${fmtInt(Number((metres / 1e4).toPrecision(2)))} 万`
}

/** Shows the part of the map that is chosen, with its scale. */
export function applyView() {
  if (!V.cur) return
  setAttr($('atlasSvg'), 'viewBox', V.cur.map((value) => value.toFixed(1)).join(' '))
  const [scale] = $('asZoom').children
  setText(scale, scaleInWords(V.cur))
}

/** Widens a box to the shape of the map on screen. */
export function fitBox([x, y, width, height]: Box4): Box4 {
  const room = mapSize()
  if (!room.width || !room.height) return [x, y, width, height]
  const shape = room.width / room.height
  const wide = Math.max(width, height * shape)
  const high = Math.max(height, width / shape)
  return [x - (wide - width) / 2, y - (high - height) / 2, wide, high]
}

/** Kilometres across: beyond them nothing would be seen. */
const NARROWEST = 200
const WIDEST = 20_000

/** Makes the shown part so many times as large, around a fixed place; else around its middle. */
export function zoomAt(factor: number, at?: DOMPoint) {
  if (!V.cur) return
  const [x, y, width, height] = V.cur
  if (width * factor < NARROWEST || width * factor > WIDEST) return
  const [cx, cy] = at ? [at.x, at.y] : [x + width / 2, y + height / 2]
  V.cur = [cx - (cx - x) * factor, cy - (cy - y) * factor, width * factor, height * factor]
  applyView()
}

/** Moves the map by screen pixels. */
export function panBy(dx: number, dy: number) {
  if (!V.cur) return
  const [x, y, width, height] = V.cur
  const scale = screenScale(V.cur)
  V.cur = [x - dx / scale, y - dy / scale, width, height]
  applyView()
}

/*
 * Draws a still SVG card for a model: a ground, an icon, the name and a note. All sizes follow
 * from the box, so one routine serves a small window and, through `cardPicture`, a whole page.
 */
import boxSvg from 'lucide-static/icons/box.svg?raw'
import { mk, setAttr } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { PAGE_H, PAGE_W } from '../../lesson/records/page-scale'
import { type Model, nameOfModel } from './model'

/** Pictures can't show what is in a frame. They have this in its place. */
export function drawModelCard(
  parent: Element,
  model: Model,
  note: string,
  box: { x: number; y: number; w: number; h: number; radius?: number },
) {
  const { x, y, w, h, radius = 0 } = box
  const ground = { x, y, width: w, height: h, rx: radius, fill: '#eaf2ec' }
  mk('rect', ground, parent)
  // A box of 400 by 300 gives min(72, 120, 102) = 72; a flat one is limited by its height.
  const side = Math.min(72, w * 0.3, h * 0.34)
  const middle = x + w / 2
  const cube = icon(boxSvg)
  const look = { x: middle - side / 2, y: y + h / 2 - side * 1.1, width: side, height: side }
  for (const [name, value] of Object.entries({ ...look, stroke: '#2f5747' })) {
    setAttr(cube, name, value)
  }
  parent.append(cube)
  const write = (text: string, size: number, down: number, fill: string) => {
    const place = { x: middle, y: y + h / 2 + down, 'font-size': size, fill }
    const line = mk('text', { ...place, 'text-anchor': 'middle', 'font-family': FONT }, parent)
    line.textContent = text
  }
  const letters = Math.min(24, side * 0.34)
  const name = nameOfModel(model)
  // Counts each letter as wide as the font size. With w 400 and letters of 24 that is floor(368 /
  // 24) = 15, so a name of 16 keeps 14 and gets the ellipsis.
  const most = Math.max(4, Math.floor((w * 0.92) / letters))
  write(name.length > most ? `${name.slice(0, most - 1)}…` : name, letters, side * 0.4, '#2f5747')
  write(note, letters * 0.66, side * 0.4 + letters * 1.25, '#5e6a61')
}

const FONT = 'PingFang SC, Microsoft YaHei, Noto Sans CJK SC, Noto Sans SC, sans-serif'

/** The whole page of a model, as pictures have it. */
export function cardPicture(model: Model): SVGSVGElement {
  const picture = mk('svg', { viewBox: `0 0 ${PAGE_W} ${PAGE_H}` })
  drawModelCard(picture, model, '模型页 · 授课时可交互', { x: 0, y: 0, w: PAGE_W, h: PAGE_H })
  return picture
}

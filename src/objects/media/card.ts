import { clamp } from '../../core/basics/numbers'
import { mk } from '../../core/markup/element'
import { boxOf, type ObjectBox } from '../../lesson/page/object-box'
import { type DrawObject, OBJECT_FONT, withPresets } from '../../lesson/records/objects'
import { isMissing, kindNames, type MediaObject, presets } from './record'

/** Chinese letters are as wide as two others. */
const widthOf = (text: string) =>
  [...text].reduce((sum, letter) => sum + (letter > '\u2e7f' ? 2 : 1), 0)

/** The last point of a name and what follows, when that is an extension. */
const EXTENSION = /(?<=.)\.[^.]{1,5}$/

/** Shortens the name of a file to so many narrow letters. Its extension stays. */
export function shortName(name: string, most: number): string {
  if (widthOf(name) <= most) return name
  const end = EXTENSION.exec(name)?.[0] ?? ''
  const start = [...name.slice(0, name.length - end.length)]
  while (start.length > 2 && widthOf(start.join('')) + 1 + end.length > most) start.pop()
  return `${start.join('')}…${end}`
}

/** Page pixels that a narrow letter of the label takes. */
const LETTER = 8
const LABEL = { 'font-size': 12, 'font-family': OBJECT_FONT }

function writeLabel(
  group: SVGGElement,
  media: MediaObject,
  room: number,
  look: Record<string, string | number>,
) {
  const { name, kind } = withPresets(media, presets)
  const label = isMissing(media) ? `文件不在了：${name}` : name || kindNames[kind]
  mk('text', { ...LABEL, ...look }, group).textContent = shortName(
    label,
    Math.max(8, Math.floor(room / LETTER)),
  )
}

const GREEN = '#2e8b5e'
/** Heights of the level bars, as shares of the highest. */
const LEVELS = [0.45, 0.8, 0.6, 0.95, 0.5]

/** A light strip with a note, level bars and the name. */
function drawSound(group: SVGGElement, media: MediaObject, { x, y, w, h }: ObjectBox) {
  const [right, middle] = [x + w, y + h / 2]
  const frame = { x, y, width: w, height: h, rx: Math.min(12, h / 2) }
  mk('rect', { ...frame, fill: '#f4faf6', stroke: GREEN, 'stroke-width': 1.6 }, group)
  const r = Math.min(0.34 * h, 18)
  const cx = x + 8 + r
  mk('circle', { cx, cy: middle, r, fill: GREEN }, group)
  const centred = { 'text-anchor': 'middle', 'dominant-baseline': 'central' }
  const note = { x: cx, y: middle, 'font-size': 1.5 * r, fill: '#fff', ...centred }
  mk('text', note, group).textContent = '♪'
  let end = cx + r + 10
  for (const level of LEVELS) {
    if (end > right - 90) break
    const height = level * Math.min(0.5 * h, 22)
    const bar = { x: end, y: middle - height / 2, width: 3, height, rx: 1.5 }
    mk('rect', { ...bar, fill: GREEN, 'fill-opacity': 0.45 }, group)
    end += 6
  }
  const place = { x: right - 10, y: middle, 'text-anchor': 'end', 'dominant-baseline': 'central' }
  writeLabel(group, media, right - 16 - end, { ...place, fill: '#24313c' })
}

/** A dark card with a play button and the name. */
function drawFilm(group: SVGGElement, media: MediaObject, { x, y, w, h }: ObjectBox) {
  const [cx, cy] = [x + w / 2, y + h / 2]
  const r = clamp(0.17 * Math.min(w, h), 12, 44)
  mk('rect', { x, y, width: w, height: h, rx: 8, fill: '#16222c' }, group)
  const button = mk('g', { opacity: isMissing(media) ? 0.35 : 1 }, group)
  mk('circle', { cx, cy, r, fill: '#fff', 'fill-opacity': 0.9 }, button)
  const [back, tip, rise] = [cx - 0.26 * r, cx + 0.46 * r, 0.44 * r]
  const points = `${back},${cy - rise} ${tip},${cy} ${back},${cy + rise}`
  mk('polygon', { points, fill: '#16222c' }, button)
  const outline = { stroke: 'rgba(0,0,0,.45)', 'stroke-width': 2.4, 'paint-order': 'stroke' }
  writeLabel(group, media, w, { x: x + 8, y: y + h - 8, fill: '#fff', ...outline })
}

export const drawMedia: DrawObject<MediaObject> = (group, media, W, H) => {
  const { kind, alpha } = withPresets(media, presets)
  const box = boxOf(media, W, H)
  const size = { w: Math.max(60, box.w), h: Math.max(28, box.h) }
  const card = mk('g', { opacity: alpha }, group)
  const draw = kind === 'audio' ? drawSound : drawFilm
  draw(card, media, { ...box, ...size })
}

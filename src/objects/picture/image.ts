import pictureSvg from 'lucide-static/icons/image.svg?raw'
import { clamp } from '../../core/basics/numbers'
import { type Read, record } from '../../core/basics/read-value'
import { mk } from '../../core/markup/element'
import { isNested, NESTED } from '../../core/markup/nested-drawings'
import { picture } from '../../core/markup/pictures'
import { boxOf, type ObjectBox } from '../../lesson/page/object-box'
import { knownCopy } from '../../lesson/pictures/light-photos'
import {
  type DrawObject,
  type ImageObject,
  type ObjectKind,
  withPresets,
} from '../../lesson/records/objects'
import { reveal } from '../../mapview/reveal'
import { cropOf, leftOver } from './crop'

const presets = {
  alpha: 1,
  radius: 0,
  borderWidth: 0,
  borderColor: '#ffffff',
  borderStyle: 'solid' as NonNullable<ImageObject['borderStyle']>,
  shadow: false,
  lockAspect: true,
  flipX: false,
  flipY: false,
  fBright: 1,
  fContrast: 1,
  fSat: 1,
  fGray: false,
  fSepia: 0,
}

type Look = ImageObject & typeof presets

function filters({ fBright, fContrast, fSat, fGray, fSepia }: Look): string {
  const factors = Object.entries({ brightness: fBright, contrast: fContrast, saturate: fSat })
  const asked = factors
    .filter(([, value]) => value !== 1)
    .map((factor) => `${factor[0]}(${factor[1]})`)
  if (fGray) asked.push('grayscale(1)')
  if (fSepia) asked.push(`sepia(${fSepia})`)
  return asked.join(' ')
}

/** The part of the picture that is shown, of 100 × 100. */
function cropView(image: ImageObject): string {
  const crop = cropOf(image)
  const { across, down } = leftOver(crop)
  return [crop.l, crop.t, across, down].map((share) => (share * 100).toFixed(2)).join(' ')
}

let clips = 0

/**
 * A group that shows only what lies inside the rounded corners of the box. Copies of a page have
 * objects of the same name, and its card may be drawn beside it: the clip has a name of its own.
 */
function rounded(group: SVGGElement, frame: Record<string, number>) {
  if (!frame.rx) return group
  const id = `dcclip-${++clips}`
  mk('rect', frame, mk('clipPath', { id }, group))
  return mk('g', { 'clip-path': `url(#${id})` }, group)
}

function drawPicture(group: SVGGElement, object: Look, { x, y, w, h }: ObjectBox) {
  const view = { x, y, width: w, height: h, viewBox: cropView(object), preserveAspectRatio: 'none' }
  const window = mk('svg', { ...view, overflow: 'hidden', opacity: object.alpha }, group)
  const filter = filters(object)
  if (filter) window.setAttribute('style', `filter:${filter}`)
  const whole = { width: 100, height: 100, preserveAspectRatio: 'none' }
  // A large photo takes long to unpack. The page doesn't wait for it: until then its small copy is seen.
  const copy = knownCopy(object.src)
  if (copy) mk('image', { ...whole, href: copy, 'data-ui': 1 }, window)
  mk('image', { ...whole, href: object.src, decoding: 'async' }, window)
}

/** Mirrors what is drawn in the group about the middle of the box. */
function mirror(group: SVGGElement, { flipX, flipY }: ImageObject, { x, y, w, h }: ObjectBox) {
  if (!flipX && !flipY) return group
  const [cx, cy] = [x + w / 2, y + h / 2]
  const scale = `scale(${flipX ? -1 : 1},${flipY ? -1 : 1})`
  return mk('g', { transform: `translate(${cx},${cy}) ${scale} translate(${-cx},${-cy})` }, group)
}

const drawImage: DrawObject<ImageObject> = (group, object, W, H) => {
  const box = boxOf(object, W, H)
  const look = withPresets(object, presets)
  const { alpha, radius, borderWidth, borderColor, borderStyle } = look
  const rx = clamp(radius, 0, 60)
  const frame = { x: box.x, y: box.y, width: box.w, height: box.h, rx }
  const inner = mirror(group, object, box)
  if (look.shadow) {
    const shade = { fill: 'rgba(16,32,24,.20)', opacity: Math.min(1, alpha * 1.5) }
    mk('rect', { ...frame, x: box.x + 3, y: box.y + 4, ...shade }, inner)
  }
  drawPicture(rounded(inner, frame), look, box)
  if (borderWidth <= 0) return
  const line = { stroke: borderColor, 'stroke-width': borderWidth, opacity: alpha }
  const border = mk('rect', { ...frame, fill: 'none', ...line }, inner)
  if (borderStyle === 'dashed') border.setAttribute('stroke-dasharray', '7 5')
}

/** Stands where a picture was that would hold up the window, and says so. */
const REFUSED = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 240" font-family="sans-serif" text-anchor="middle">
    <rect width="400" height="240" fill="#f3f1ea"/>
    <text x="200" y="112" font-size="20" fill="#1b2a22">这张图片没有显示</text>
    <text x="200" y="144" font-size="14" fill="#5d6f63">${NESTED}</text>
  </svg>`,
)}`

const source: Read<string> = (value) => picture(value) ?? (isNested(String(value)) ? REFUSED : '')

export const imageKind: ObjectKind<ImageObject> = {
  name: () => '图片',
  icon: pictureSvg,
  draw: drawImage,
  presets,
  read: record({ src: source }),
  keepsRatio: (object) => withPresets(object, presets).lockAspect,
  fillsPlace: true,
  open: () => reveal(document.querySelector('.rb-pane[data-pane=imgtool]')!),
}

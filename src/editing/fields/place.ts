import { clamp } from '../../core/basics/numbers'
import { toast } from '../../core/windows/messages'
import { boxOf, putBox } from '../../lesson/page/object-box'
import { kindOf, type PageObject, withPresets } from '../../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../../lesson/records/page-scale'

/** Centimetres of a page pixel on the printed page. */
const CM = 33.867 / PAGE_W

export const cmPerPx = () => CM

/** Width and height of an object in centimetres. */
export function objCm({ w, h }: PageObject): [width: number, height: number] {
  return [w * PAGE_W * CM, h * PAGE_H * CM]
}

/** Sides of an object as fractions of the page's. Below the first nobody could take hold of it. */
const LEAST = 0.04
const MOST = 1.6

/** Whether typed sizes keep the proportions. */
function isRatioKept(object: PageObject): boolean {
  const presets: Partial<PageObject> = { lockAspect: false, ...kindOf(object)?.presets }
  return !!withPresets(object, presets).lockAspect
}

/** Gives an object this width or height, a fraction of the page's. Its upper left corner stays. */
export function setSide(object: PageObject, side: 'w' | 'h', wanted: number) {
  const least = kindOf(object)?.canBeFlat?.(object) ? 0 : LEAST
  if (wanted < least) toast('宽高最小 4%，已按 4% 处理', 2200)
  const other = side === 'w' ? 'h' : 'w'
  const size = clamp(wanted, least, MOST)
  const grown = isRatioKept(object) && object[side] && size ? size / object[side] : 1
  const scale = Math.min(grown, Math.max(1, MOST / (object[other] || 1)))
  object[other] *= scale
  object[side] = scale === grown ? size : object[side] * scale
}

export function setCm(object: PageObject, side: 'w' | 'h', cm: number) {
  if (cm > 0) setSide(object, side, cm / CM / (side === 'w' ? PAGE_W : PAGE_H))
}

/** Turns an object about its middle to so many degrees. Pictures keep their shape at every angle. */
export function turnTo(object: PageObject, degrees: number) {
  const box = boxOf(object)
  object.rot = degrees
  if (kindOf(object)?.fillsPlace) putBox(object, { ...box, turn: degrees })
}

/** The same angle between -180 and 180 degrees. */
export const plainAngle = (degrees: number) => degrees - 360 * Math.ceil((degrees - 180) / 360)

/** Turns it on by so many degrees. */
export function turnBy(object: PageObject, degrees: number) {
  turnTo(object, plainAngle((object.rot ?? 0) + degrees))
}

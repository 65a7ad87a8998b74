import fadeSvg from 'lucide-static/icons/blend.svg?raw'
import wipeSvg from 'lucide-static/icons/chevrons-right.svg?raw'
import flySvg from 'lucide-static/icons/move-up.svg?raw'
import flipSvg from 'lucide-static/icons/rotate-3d.svg?raw'
import zoomSvg from 'lucide-static/icons/scaling.svg?raw'
import type { PageObject } from '../../lesson/records/objects'

/** How an object appears in class. */
export interface Animation {
  /** A key of `EFFECTS`. An object without one is simply there. */
  fx?: string
  /** A key of `STARTS`; `click` when absent. */
  start?: string
  /** Seconds. */
  dur?: number
  /** Names those that appear together, though they are no group. */
  set?: string
}

declare module '../../lesson/records/objects' {
  interface ObjectBase {
    anim?: Animation
  }
}

interface Effect {
  label: string
  /** Raw text of an icon of the icon package. */
  icon: string
  /** From what an object appears, to what it is. */
  frames: [Keyframe, Keyframe]
}

/** Shadows and outlines lie outside the box of an object: it is cut off that far around it. */
const AROUND = '40px'

export const EFFECTS: Record<string, Effect> = {
  fade: { label: '淡入', icon: fadeSvg, frames: [{ opacity: 0 }, {}] },
  fly: { label: '飞入', icon: flySvg, frames: [{ opacity: 0, translate: '0 34px' }, {}] },
  zoom: { label: '缩放', icon: zoomSvg, frames: [{ opacity: 0, scale: 0.78 }, {}] },
  wipe: {
    label: '擦除',
    icon: wipeSvg,
    frames: [
      { clipPath: `inset(-${AROUND} calc(100% + ${AROUND}) -${AROUND} -${AROUND})` },
      { clipPath: `inset(-${AROUND})` },
    ],
  },
  flip: {
    label: '翻转',
    icon: flipSvg,
    frames: [{ opacity: 0, transform: 'perspective(620px) rotateY(75deg)' }, {}],
  },
}

export const STARTS: Record<string, string> = {
  click: '单击时',
  with: '与上一动画同时',
  after: '上一动画之后',
}

/** When an object appears. */
export const startOf = (object?: PageObject) => object?.anim?.start || 'click'

/** Seconds that an effect can take, and what it takes at first. */
export const DURATIONS = [0.3, 0.5, 0.75, 1, 1.5, 2]
export const FIRST_DURATION = 0.5

/** Seconds that it takes when its record doesn't say. */
const UNSAID = 0.6

/** Whether an object appears in class, and isn't there from the beginning. */
export const isAnimated = ({ anim }: PageObject) => !!anim?.fx && anim.fx !== 'none'

/** How long an object takes to appear, in ms. */
export const durationOf = ({ anim }: PageObject) => 1000 * (Number(anim?.dur) || UNSAID)

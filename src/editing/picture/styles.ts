import type { ImageObject } from '../../lesson/records/objects'
import { changeImages } from './edit'

type Look = Partial<ImageObject>

const WHITE = '#ffffff'

/** Colours as they are in the file. */
const ORIGINAL: Look = { fGray: false, fSepia: 0, fBright: 1, fContrast: 1, fSat: 1 }

/** The ready looks of pictures, by the names of their commands. */
export const LOOKS: Record<string, [label: string, look: Look]> = {
  imPlain: ['无样式', { borderWidth: 0, shadow: false, radius: 0 }],
  imShadow: ['浅投影', { shadow: true, borderWidth: 0 }],
  imFrame: ['白框 + 投影', { shadow: true, borderWidth: 6, borderColor: WHITE, radius: 2 }],
  imCard: ['圆角卡片', { shadow: true, borderWidth: 2, borderColor: WHITE, radius: 16 }],
  imNoBorder: ['去掉边框', { borderWidth: 0 }],
  imWarm: ['暖色', { fSat: 1.18, fBright: 1.04, fGray: false, fSepia: 0 }],
  imCool: ['冷色', { fSat: 0.92, fBright: 0.98, fGray: false, fSepia: 0 }],
  imGray: ['黑白', { fGray: true }],
  imOld: ['复古', { fSepia: 0.5, fSat: 0.7, fGray: false, fBright: 1.02, fContrast: 1 }],
  imOriginal: ['恢复原色', ORIGINAL],
  imFxReset: ['全部回 100%', ORIGINAL],
}

export const dress = (look: Look) => changeImages((image) => Object.assign(image, look))

/** Draws the border in this style; a picture that has none gets one. */
export function drawBorder(borderStyle: 'solid' | 'dashed') {
  changeImages((image) => {
    const { borderWidth, borderColor } = image
    Object.assign(image, { borderStyle, borderWidth: borderWidth || 3 })
    image.borderColor = borderColor ?? WHITE
  })
}

import type { ShapeObject, TextObject } from '../../lesson/records/objects'
import { WORDS } from '../../lesson/records/placeholders'

/** An object that waits to be filled, without its id. */
export type Placeholder = Omit<TextObject, 'id'> | Omit<ShapeObject, 'id'>

type Box = [x: number, y: number, w: number, h: number]

/** A text in page fractions, its size in page pixels. */
function text([x, y, w, h]: Box, words: string, size: number, look: Partial<TextObject> = {}) {
  const plain = { color: '#1A2432', align: 'left', bold: false } as const
  return { type: 'text', x, y, w, h, text: words, size, ...plain, ...look } as const
}

const heading = text([0.07, 0.06, 0.86, 0.12], WORDS.title, 30, { bold: true })

const pictureFrame = {
  ...({ type: 'shape', kind: 'rect', x: 0.5, y: 0.1, w: 0.44, h: 0.8 } as const),
  stroke: '#B9C7BF',
  strokeWidth: 1.5,
  dash: true,
  fill: 'none',
  radius: 10,
}

/** What a page can begin with, by the name that it keeps as its `layout`; the lowest objects first. */
export const LAYOUTS: Record<string, { name: string; objects: Placeholder[] }> = {
  title: {
    name: '标题页',
    objects: [
      text([0.1, 0.29, 0.8, 0.16], WORDS.title, 40, { bold: true, align: 'center' }),
      text([0.1, 0.48, 0.8, 0.1], WORDS.subtitle, 20, {
        align: 'center',
        color: '#4B5A52',
      }),
    ],
  },
  content: {
    name: '标题和内容',
    objects: [heading, text([0.07, 0.22, 0.86, 0.66], WORDS.body, 18, { color: '#33413A' })],
  },
  two: {
    name: '两栏',
    objects: [
      heading,
      text([0.07, 0.22, 0.41, 0.66], WORDS.left, 18),
      text([0.52, 0.22, 0.41, 0.66], WORDS.right, 18),
    ],
  },
  only: {
    name: '仅标题',
    objects: [text([0.07, 0.06, 0.86, 0.14], WORDS.title, 32, { bold: true })],
  },
  pic: {
    name: '图片和标题',
    objects: [
      text([0.06, 0.1, 0.38, 0.18], WORDS.title, 28, { bold: true }),
      text([0.06, 0.34, 0.38, 0.5], WORDS.caption, 16, { color: '#4B5A52' }),
      pictureFrame,
      text([0.52, 0.47, 0.4, 0.08], WORDS.picture, 15, { align: 'center', color: '#5D6F63' }),
    ],
  },
  blank: { name: '空白', objects: [] },
}

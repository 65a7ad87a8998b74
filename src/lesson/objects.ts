/** What every page object has. Places and sizes are fractions of the page, 0 to 1. */
export interface ObjectBase {
  /** Unique on its page; `newObjectId` makes it. */
  id: string
  x: number
  y: number
  w: number
  h: number
  /** Degrees clockwise about the middle of the box. */
  rot?: number
  flipX?: boolean
  flipY?: boolean
  /** Neither drawn nor hit, in any mode. */
  hidden?: boolean
  hideInTeach?: boolean
  locked?: boolean
  /** False lets a corner stretch a picture freely. */
  lockAspect?: boolean
  link?: string
  /** Group that the object belongs to. */
  gid?: string
}

/** Lengths are page pixels. Absent fields take the defaults of the drawing. */
export interface TextObject extends ObjectBase {
  type: 'text'
  text?: string
  size?: number
  font?: string
  bold?: boolean
  italic?: boolean
  underline?: boolean
  strike?: boolean
  color?: string
  textAlpha?: number
  align?: 'left' | 'center' | 'right'
  /** Distance of the lines as a multiple of `size`. */
  lineHeight?: number
  letterSpacing?: number
  /** Steps of 14 pixels. */
  indent?: number
  padding?: number
  bg?: string
  bgAlpha?: number
  radius?: number
  borderWidth?: number
  borderColor?: string
  borderStyle?: 'solid' | 'dashed'
  borderAlpha?: number
  list?: 'bullet' | 'number'
  textCase?: 'upper' | 'lower'
  baseline?: 'super' | 'sub'
  hilite?: string
  hiliteAlpha?: number
  outline?: boolean
  outlineColor?: string
  outlineWidth?: number
  textShadow?: boolean
}

export type ShapeKind = 'rect' | 'ellipse' | 'tri' | 'star' | 'line' | 'arrow'

export interface ShapeObject extends ObjectBase {
  type: 'shape'
  kind?: ShapeKind
  stroke?: string
  strokeWidth?: number
  fill?: string
  fillAlpha?: number
  dash?: boolean
  radius?: number
  alpha?: number
}

export interface ImageObject extends ObjectBase {
  type: 'img'
  /** The picture, usually as a data address. */
  src: string
  alpha?: number
  radius?: number
  borderWidth?: number
  borderColor?: string
  borderStyle?: 'solid' | 'dashed'
  shadow?: boolean
  /** Fractions cut away on each side. */
  crop?: { l: number; t: number; r: number; b: number }
  fBright?: number
  fContrast?: number
  fSat?: number
  fGray?: boolean
  fSepia?: number
}

/**
 * The object types by name. A folder that adds one declares it beside its record:
 * `declare module '../lesson/objects' { interface ObjectTypes { table: TableObject } }`.
 */
export interface ObjectTypes {
  text: TextObject
  shape: ShapeObject
  img: ImageObject
}

export type PageObject = ObjectTypes[keyof ObjectTypes]

/** Draws an object into its own group, on a page of W × H page pixels. */
export type DrawObject<O = PageObject> = (
  group: SVGGElement,
  object: O,
  W: number,
  H: number,
  selected: boolean,
) => void

/** What draws each type of object. `start.ts` fills it. */
export const DECO_DRAW: { [T in keyof ObjectTypes]?: DrawObject<ObjectTypes[T]> } = {}

/** What is drawn above the objects of every page, lowest first. `start.ts` fills it. */
export const DECO_OVERLAY: ((group: SVGGElement, W: number, H: number) => void)[] = []

/** Fonts of page texts that name none. */
export const DECO_FONT = '-apple-system, "PingFang SC", "Microsoft YaHei", sans-serif'

/** A name made of the time and chance, so that those of two projects don't meet. */
export function newId(letter: string): string {
  const chance = Math.floor(Math.random() * 36 ** 3)
  return letter + Date.now().toString(36) + chance.toString(36).padStart(3, '0')
}

export const newObjectId = () => newId('d')

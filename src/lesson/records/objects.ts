import type { Read } from '../../core/basics/read-value'
import type { MenuEntry } from '../../core/windows/menu'

/*
 * Page objects lie on a page of 960 × 540 pixels (`page-scale.ts`). A type is one entry in `objectKinds`.
 * Only `selectObjects` selects, groups always whole; whatever is done to the selected objects is one undo
 * step. `isShown` tells drawing and presses what is there. To change objects, write their fields and call
 * `redrawObjects`: what hasn't changed stays as it was drawn.
 */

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
  align?: 'left' | 'center' | 'right' | 'justify'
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
  list?: 'bullet' | 'number' | ''
  textCase?: 'upper' | 'lower' | ''
  baseline?: 'super' | 'sub' | ''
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
 * `declare module './objects' { interface ObjectTypes { table: TableObject } }`.
 */
export interface ObjectTypes {
  text: TextObject
  shape: ShapeObject
  img: ImageObject
}

export type PageObject = ObjectTypes[keyof ObjectTypes]

/**
 * Draws an object on a page of W × H page pixels, by its record alone: it stays until that changes, or
 * the object has moved by a whole page.
 */
export type DrawObject<O = PageObject> = (
  group: SVGGElement,
  object: O,
  W: number,
  H: number,
) => void

/** What the program knows about a type of object. */
export interface ObjectKind<O = PageObject> {
  /** What it is called in lists, menus and messages: "表格 3×4". */
  name(object: O): string
  /** Raw text of an icon of the icon package. */
  icon: string
  draw: DrawObject<O>
  /** What absent fields mean, for drawing and controls. A control edits only what is named here. */
  presets?: Partial<O>
  /** Takes its record from a file. Without it, the record only needs what every object has. */
  read?: Read
  /**
   * Has the first word on a press while preparing, for cells or a map inside. The object is selected
   * by then; unless this answers true, the press moves it.
   */
  press?(object: O, event: PointerEvent): boolean
  /** Screen pixels beside it that take hold of it, too, where no other object is. */
  rim?: number
  /** What a press does in class, unless the object has a link. */
  pressInClass?(object: O): void
  /** What a double press does while preparing: opens its editor. */
  open?(object: O, event: MouseEvent): void
  /**
   * What its menu offers, above what it offers for every object. It opens at a place of the window.
   */
  menu?(object: O, at: { x: number; y: number }): MenuEntry[]
  /** Draws what only editing shows of it: in screen pixels, from its middle. */
  marks?(object: O, frame: SVGGElement, scale: number): void
  /** Page pixels that its text takes from top to bottom, which no edit makes more than its height. */
  heightOf?(object: O): number
  /** Whether its corners keep the proportions. */
  keepsRatio?(object: O): boolean
  /** Whether it is the background of its page: presses pass it by, as they do locked objects. */
  isBackground?(object: O): boolean
  /** Whether it may have no height or no width, as a level line has none. */
  canBeFlat?(object: O): boolean
  /** Turned on its side, it still fills the same place: width and height of its drawing change. */
  fillsPlace?: boolean
}

/** Every type of object. `start.ts` fills it. */
export const objectKinds: { [T in keyof ObjectTypes]?: ObjectKind<ObjectTypes[T]> } = {}

/** What the program knows about an object. Nothing for a type that only another version has. */
export function kindOf<O extends PageObject>({ type }: O): ObjectKind<O> | undefined {
  return Object.hasOwn(objectKinds, type) ? (objectKinds[type] as ObjectKind<O>) : undefined
}

/** What an object is called. */
export const nameOf = (object: PageObject) => kindOf(object)?.name(object) ?? '对象'

/**
 * A record with what its absent fields mean. An empty text, and what is of another type than it has
 * to be, count as absent.
 */
export function withPresets<O extends object, P extends Partial<O>>(object: O, presets: P): O & P {
  const isUsable = (value: unknown, preset: unknown) =>
    typeof value === typeof preset && value !== '' && !Number.isNaN(value)
  const absent = Object.entries(presets).filter(
    ([name, preset]) => !isUsable(object[name as keyof O], preset),
  )
  return { ...object, ...(Object.fromEntries(absent) as P) }
}

/** What is drawn above the objects of every page, lowest first. `start.ts` fills it. */
export const aboveObjects: ((group: SVGGElement, W: number, H: number) => void)[] = []

/** Fonts of page texts that name none. */
export const OBJECT_FONT = '-apple-system, "PingFang SC", "Microsoft YaHei", sans-serif'

const MOST_CHANCES = 36 ** 3
let chance = Math.floor(Math.random() * MOST_CHANCES)

/**
 * A name made of the time and a number that goes on from name to name. It begins anywhere, so that
 * those of two projects don't meet.
 */
export function newId(letter: string): string {
  chance = (chance + 1) % MOST_CHANCES
  return letter + Date.now().toString(36) + chance.toString(36).padStart(3, '0')
}

export const newObjectId = () => newId('d')

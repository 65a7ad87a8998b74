import { OBJECT_FONT, type PageObject } from '../../lesson/records/objects'
import { type Crop, cropTo, isTurned, seenCrop } from '../../objects/picture/crop'
import { editTable } from '../../objects/table/change'
import { type TableObject, tableOf } from '../../objects/table/record'
import { FONTS } from '../../objects/text/fonts'
import { objCm, setCm, setSide, turnTo } from './place'

/*
 * A new field of page objects is a name in the `presets` of its type, a row here unless it is a plain text
 * or tick, and `data-field` where it is edited. A button that gives a field a value is a command made by
 * `fieldCommand`. Other commands for objects change `editedObjects()` by `changeSelected`, which makes it
 * one undo step; what is done to objects as a whole, such as deleting or locking, takes
 * `selectedObjects()`.
 */

/** What an object has, with what its absent fields mean. */
export type Look = Readonly<Record<string, unknown>>

/**
 * How controls show a field of page objects, and what they make of it: `data-field` names the row.
 * `objectKinds` says which types have a field and what its absence means. A field that needs no more
 * than that, such as a text or a tick, has no row.
 */
export interface Field {
  /** Numbers from the first to the second, in steps of the third. */
  range?: readonly [low: number, high: number, step: number]
  /** What the numbers are. With `%` the record holds fractions of 1. */
  unit?: '%' | '°' | 'cm'
  /** The colour that the control shows where the object has none. */
  color?: string
  /** What a list offers: values and their names. */
  choices?: readonly (readonly [value: unknown, label: string])[]
  /** What stands for the record's own field. Nothing for an object that has no such thing. */
  read?(object: PageObject, look: Look): unknown
  /** Changes the object in place of writing its own field. */
  write?(object: PageObject, value: never, look: Look): void
  /** What an object says is its own: the others that are selected keep theirs. */
  isOwn?: true
  /** What a new value needs to be seen, and whatever else goes with it. */
  along?(look: Look, value: never): object
}

const percent = (low = 0, high = 100, step = 1): Field => ({ range: [low, high, step], unit: '%' })

const lines: Field['choices'] = [
  ['solid', '实线'],
  ['dashed', '虚线'],
]

/** How much is cut away on a side, as it is seen. A turned picture can't be cut. */
const cut = (side: keyof Crop): Field => ({
  ...percent(0, 45),
  read: (object) =>
    object.type === 'img' && !isTurned(object) ? seenCrop(object)[side] : undefined,
  write: (object, share: number) => object.type === 'img' && cropTo(object, { [side]: share }),
})

/** The letters of a table. Taking all of it apart at every step of a drag would take too long. */
const fontOf = (table: TableObject) => table.tbStyle?.font ?? tableOf(table).tbStyle.font

/** Swaps two sides as they are seen: on a turned picture the angle is mirrored, too. */
const flip = (name: 'flipX' | 'flipY'): Field => ({
  write(object, isFlipped: boolean) {
    object[name] = isFlipped
    if (object.rot) turnTo(object, -object.rot)
  },
})

/** A border that gets a colour or a style is there. */
const withBorder = ({ borderWidth, type }: Look) =>
  borderWidth ? {} : { borderWidth: type === 'img' ? 2 : 1 }

const isNone = (color: unknown) => !color || color === 'none'

export const fieldTable: Record<string, Field> = {
  // Place and size.
  x: percent(0, 100, 0.1),
  y: percent(0, 100, 0.1),
  w: { ...percent(0, 160, 0.1), write: (object, share: number) => setSide(object, 'w', share) },
  h: { ...percent(0, 160, 0.1), write: (object, share: number) => setSide(object, 'h', share) },
  cmW: {
    range: [0, 60, 0.01],
    unit: 'cm',
    read: (object) => objCm(object)[0],
    write: (object, cm: number) => setCm(object, 'w', cm),
  },
  cmH: {
    range: [0, 60, 0.01],
    unit: 'cm',
    read: (object) => objCm(object)[1],
    write: (object, cm: number) => setCm(object, 'h', cm),
  },
  rot: { range: [-180, 180, 1], unit: '°', write: turnTo },
  flipX: flip('flipX'),
  flipY: flip('flipY'),

  // Texts.
  text: { isOwn: true },
  font: {
    choices: FONTS.map((name) => [name, name]),
    // Texts that name none have the first.
    read: (_object, { font }) => (font === OBJECT_FONT ? FONTS[0] : font),
  },
  size: {
    range: [10, 120, 1],
    read: (object, { size }) => (object.type === 'table' ? fontOf(object) : size),
    write(object, size: number) {
      if (object.type !== 'table') return void Object.assign(object, { size })
      editTable(object, ({ tbStyle }) => void Object.assign(tbStyle, { font: size }))
    },
  },
  color: { color: '#1a2432' },
  textAlpha: percent(),
  lineHeight: { range: [1, 2.6, 0.05] },
  letterSpacing: { range: [-2, 20, 1] },
  indent: { range: [0, 5, 1] },
  padding: { range: [0, 40, 1] },
  hilite: { color: '#fff59d' },
  hiliteAlpha: percent(),
  bg: { color: '#ffffff', along: ({ bgAlpha }) => (bgAlpha ? {} : { bgAlpha: 1 }) },
  bgAlpha: {
    ...percent(),
    along: ({ bg }, share: number) => (share && isNone(bg) ? { bg: '#ffffff' } : {}),
  },

  // Shapes.
  stroke: { color: '#d94f2b' },
  strokeWidth: { range: [0, 20, 1] },
  fill: {
    color: '#f4c7b8',
    along: ({ fill, fillAlpha }) => (isNone(fill) && !fillAlpha ? { fillAlpha: 0.12 } : {}),
  },
  fillAlpha: percent(),
  dash: {
    choices: [
      [false, '实线'],
      [true, '虚线'],
    ],
  },

  // Borders, and what pictures have besides.
  borderColor: { color: '#ffffff', along: withBorder },
  borderWidth: { range: [0, 12, 1] },
  borderStyle: { choices: lines, along: withBorder },
  borderAlpha: percent(),
  radius: { range: [0, 40, 1] },
  alpha: percent(),
  cropL: cut('l'),
  cropR: cut('r'),
  cropT: cut('t'),
  cropB: cut('b'),
  fBright: percent(50, 160),
  fContrast: percent(50, 160),
  fSat: percent(0, 200),
}

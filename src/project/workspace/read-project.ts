import {
  color,
  controls,
  flag,
  flags,
  isColor,
  listOf,
  name,
  number,
  oneOf,
  pair,
  type Read,
  record,
  recordOf,
  text,
  whole,
  withDefault,
} from '../../core/basics/read-value'
import { picture } from '../../core/markup/pictures'
import { SAVED_FIELDS } from '../../core/state/layer-fields'
import { offset, pairs } from '../../core/state/read-drawings'
import { kindOf, newId, newObjectId, type PageObject } from '../../lesson/records/objects'
import type { Snapshot } from '../records/records'
import { b64F32 } from '../records/samples-text'

/**
 * What the fields of a project have to be. Files come from other versions, other programs and broken
 * disks: one unusable annotation must not keep a lesson from being opened, or, worse, from being
 * saved later on.
 */

const withColors = recordOf((value, name) => (isColor(name) ? color(value) : value))

/** Each two numbers are a place, so that none may be missing. */
const coords: Read = (value) => {
  const places = listOf(number)(value)
  return places?.length === (value as unknown[])?.length ? places : undefined
}

/** Labels and switches know the features by their index: none is left out. */
const feature = record({
  kind: name,
  t: withDefault(text, 'line'),
  coords: withDefault(coords, () => []),
})

/**
 * In files they are text, which may come in pieces. What is damaged must not pass for a grid that isn't there.
 */
export const samples: Read = (value) => {
  if (value instanceof Float32Array) return value
  const pieces = Array.isArray(value) ? value : [value]
  if (!pieces.every((piece) => typeof piece === 'string')) return undefined
  try {
    return b64F32(...pieces)
  } catch {
    return new Float32Array()
  }
}

/** None is left out: whoever builds the terrain refuses one that isn't whole. */
const grid = withDefault(
  record(
    {},
    {
      cols: whole,
      rows: whole,
      cellSize: number,
      name: text,
      source: text,
      xll: number,
      yll: number,
      xur: number,
      yur: number,
      moved: recordOf(pair),
      inDegrees: flag,
      isUnscaled: flag,
      data: samples,
    },
  ),
  () => ({}),
)
const grids = recordOf(grid)
const ownGrid: Read = (value) => (value ? grid(value) : undefined)

const extent = record({ xll: number, yll: number, xur: number, yur: number })
const place = record(
  { cols: number, rows: number, x: number, y: number, width: number, height: number },
  { geo: extent, align: offset },
)
const view = record({ x: number, y: number, k: number }, { w: number, init: flag, fitted: flag })

/** Fields of layers that lie in projects in another form stand here, all others in their table. */
const layer = record(
  {},
  {
    ...SAVED_FIELDS,
    id: number,
    ui: controls,
    feat: record({}, { items: listOf(feature), crs: text, key: whole, sameAs: whole }),
    fLabels: listOf(record({ text, pts: pairs }, { kind: text, itemIdx: whole })),
    demKey: text,
    dem: ownGrid,
    ground: record({ view }, { cells: place }),
  },
)

const ground: Read = (value) => (value === null ? null : place(value))
const env = record({ layers: listOf(layer) }, { cur: whole, ground })

/** What pages of the deck and pages inside a page have in common. */
const camera = recordOf(number)
const pageFields = { view, params: controls, cam3d: camera, view3d: flag, thumb: picture }
const deco: Read = (value) => listOf(pageObject)(value) ?? []

const size = withDefault(number, 0)
const anyObject = record({
  id: withDefault(text, newObjectId),
  type: text,
  x: size,
  y: size,
  w: size,
  h: size,
})

const innerPage = record({ title: name, deco }, pageFields)

/** Each type of object knows the fields that its drawing can't do without. */
const pageObject: Read = (value) => {
  const object = anyObject(withColors(value))
  if (object?.type === 'page') return innerPage(object)
  const read = object && kindOf(object as unknown as PageObject)?.read
  return read ? read(object) : object
}

const page = record(
  { id: withDefault(text, () => newId('s')), title: name, deco },
  { ...pageFields, env, decoEnv: listOf(record({ id: text }, { env })) },
)

const footer = record({}, { on: flag, pos: oneOf('br', 'bc', 'tr', 'tl'), text })

const lesson = record(
  { slides: listOf(page) },
  { cur: whole, footer, viewFlags: flags, demPool: grids },
)

const moved = { dx: withDefault(number, 0), dy: withDefault(number, 0) }
const mapFx = record(
  {},
  {
    title: record(moved),
    legend: record(moved),
    credit: record(moved),
    north: record(moved, { style: number, size: number }),
    scale: record(moved, { k: number }),
    texts: recordOf(text),
    titles: recordOf(text),
    rows: recordOf(text),
  },
)

/**
 * The project in a record from outside, without what can't be used; nothing when it is none. The
 * grids are read later, and strictly.
 */
export const readProject = record<Snapshot>(
  { layers: listOf(layer), name, ts: withDefault(number, 0) },
  {
    cur: whole,
    curPage: whole,
    mapFx,
    cam3d: camera,
    ui: controls,
    madeFrom: recordOf(whole),
    // Their places in the list say which canvas page they belong to.
    views: listOf(withDefault(view, () => ({}))),
    pages: listOf(record({}, { name: text })),
    symbols: listOf(record({ cat: text, items: listOf(record({ id: text, name, svg: text })) })),
    lesson,
    demPool: grids,
    id: text,
    thumb: picture,
  },
)

/** Whether a project has anything to show: layers or pages. */
export function isFilled({ layers, lesson }: Snapshot): boolean {
  return layers.length > 0 || !!lesson?.slides.length
}

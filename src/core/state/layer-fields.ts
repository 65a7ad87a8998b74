import { flag, flags, listOf, name, number, type Read, whole } from '../basics/read-value'
import {
  annotation,
  cell,
  elevMark,
  offset,
  route,
  segment,
  sightLine,
  switches,
  symbol,
} from './read-drawings'
import type { Layer, LayerContent } from './state'

/*
 * What becomes of each field of a layer. A new one begins here, with a row in one of the two tables:
 * all that saves, undoes, copies and carries layers reads them.
 */

const no = false
type No = typeof no

type Row = [
  /**
   * What a project may hold of it; anything else stays out. `own` fields lie in projects in another
   * form: `project/records/layer-record.ts` has functions for them.
   */
  projects: Read | 'own' | No,
  /**
   * An `edited` field comes back on the layers that the step changed. A `look` comes back on all layers
   * of the map: it is replaced whole, never changed in place.
   */
  undo: 'edited' | 'look' | No,
  /** What a copied page gets. Only what is never changed in place can be `shared`. */
  copies: 'copied' | 'shared' | No,
  /**
   * It lies in `cells` of the work grid, and is carried along when these are others: all numbers in it
   * that are called after an axis, such as `x` or `by`, and all pairs.
   */
  place: 'cells' | No,
  /** It goes with any `cut` of the terrain, or only when `other` terrain takes its place. */
  goes: 'cut' | 'other' | No,
  /** How a layer is looked at `returns` when a class ends. It is replaced whole, never changed in place. */
  afterClass?: 'returns',
]

/** Fields that belong to the terrain of the layer. `S` has those of the current one. */
// biome-ignore format: a table is read by its columns
const ofTerrain = {
  //                 projects            undo      copies    place    goes
  dem:              ['own',              no,       'shared', no,      'other'],
  work:             [no,                 no,       'shared', no,      'other'],
  contours:         [no,                 no,       'shared', no,      'other'],
  baseCanvas:       [no,                 no,       'shared', no,      'other'],
  _original:        [no,                 no,       'shared', no,      'other'],
  needAutoExag:     [no,                 no,       'copied', no,      'other'],
  needAutoInterval: [no,                 no,       'copied', no,      'other'],

  annotations:      [listOf(annotation), 'edited', 'copied', 'cells', 'other'],
  symbols:          [listOf(symbol),     'edited', 'copied', 'cells', 'other'],
  elevMarks:        [listOf(elevMark),   'edited', 'copied', 'cells', 'other'],
  pending:          [no,                 no,       no,       'cells', 'other'],
  ground:           ['own',              no,       'copied', no,      'other'],

  profile:          [segment,            'edited', no,       'cells', 'cut'],
  profilePend:      [no,                 no,       no,       'cells', 'cut'],
  profileResult:    [no,                 no,       no,       no,      'cut'],
  pfClosed:         [flag,               no,       no,       no,      'cut', 'returns'],
  pfHover:          [no,                 no,       no,       'cells', 'cut'],
  pfX0:             [no,                 no,       'copied', no,      'other'],
  pfX1:             [no,                 no,       'copied', no,      'other'],
  pfYExag:          [no,                 no,       'copied', no,      'other'],
  losLine:          [sightLine,          'edited', no,       'cells', 'cut'],
  losPending:       [no,                 no,       no,       'cells', 'cut'],
  los:              [no,                 no,       no,       no,      'cut'],
  losClosed:        [flag,               no,       no,       no,      'cut', 'returns'],
  observer:         [cell,               'edited', no,       'cells', 'cut'],
  viewshedOn:       [flag,               'edited', no,       no,      'cut'],
  viewshed:         [no,                 no,       no,       no,      'cut'],
  queryPt:          [no,                 no,       no,       'cells', 'cut'],
  boxSel:           [no,                 no,       no,       'cells', 'cut'],
} satisfies Record<keyof LayerContent, Row>

/** All others. */
// biome-ignore format: a table is read by its columns
const ofLayer = {
  //                 projects            undo      copies    place    goes
  id:               ['own',              no,       no,       no,      no],
  name:             [name,               'look',   'copied', no,      no],
  page:             [whole,              'look',   'copied', no,      no],
  visible:          [flag,               'look',   'copied', no,      no, 'returns'],
  opacity:          [number,             'look',   'copied', no,      no, 'returns'],
  locked:           [flag,               'look',   'copied', no,      no],
  expanded:         [flag,               no,       'copied', no,      no],
  sub:              [flags,              'look',   'copied', no,      no, 'returns'],
  settings:         ['own',              no,       'copied', no,      no, 'returns'],
  align:            [offset,             no,       'copied', 'cells', 'other'],
  pinToId:          [number,             no,       'copied', no,      no],

  routes:           [listOf(route),      'edited', 'copied', 'cells', 'other'],
  labHidden:        [flags,              'edited', 'copied', 'cells', 'other'],
  symOff:           [flags,              'edited', 'copied', no,      no],
  _labSig:          [no,                 no,       no,       no,      'other'],

  isFeat:           ['own',              no,       'copied', no,      no],
  feat:             ['own',              no,       'shared', no,      no],
  srcCRS:           ['own',              no,       'copied', no,      no],
  fLabels:          ['own',              'edited', 'copied', no,      no],
  kindOn:           [flags,              'look',   'copied', no,      no, 'returns'],
  itemOn:           [switches,           'look',   'copied', no,      no, 'returns'],
  featClip:         [flag,               'look',   'copied', no,      no, 'returns'],
} satisfies Record<Exclude<keyof Layer, keyof LayerContent>, Row>

type Table = typeof ofTerrain & typeof ofLayer
type Mark = Extract<Row[number], string>

/** The fields with a mark, as a type. */
export type FieldWith<M extends Mark | Read> = {
  [Field in keyof Table]: Extract<Table[Field][number], M> extends never ? never : Field
}[keyof Table]

const rows = Object.entries({ ...ofTerrain, ...ofLayer }) as [keyof Layer, Row][]

/** The fields that have a mark in the table, or several. */
export function fieldsWith<M extends Mark>(mark: M, ...others: Mark[]): FieldWith<M>[] {
  const found = rows.filter(([, row]) => [mark, ...others].every((each) => row.includes(each)))
  return found.map(([field]) => field as FieldWith<M>)
}

/** The fields that `S` has of the current layer. */
export const LAYERED_KEYS = Object.keys(ofTerrain) as (keyof LayerContent)[]

/** What projects may hold of the fields that lie in them as they are. */
export const SAVED_FIELDS = Object.fromEntries(
  rows.flatMap(([field, [read]]) => (read instanceof Function ? [[field, read]] : [])),
) as Record<FieldWith<Read>, Read>

/** Some fields of a record. Their values are the very ones, not copies. */
export function pickFields<T extends object, Field extends keyof T>(
  record: T,
  fields: readonly Field[],
): Pick<T, Field> {
  return Object.fromEntries(fields.map((field) => [field, record[field]])) as Pick<T, Field>
}

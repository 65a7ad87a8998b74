import { type FieldWith, fieldsWith } from '../../core/state/layer-fields'
import { pageCurLayer } from '../../core/state/layers'
import type { Affine, ElevMark, GridPlace, View, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { groundAffine, IDENT_AFF } from './affine'

export function gridPlace(
  { cols, rows, dem, geo }: Pick<WorkGrid, 'cols' | 'rows' | 'dem' | 'geo'>,
  align?: Layer['align'],
): GridPlace {
  return {
    cols,
    rows,
    ...dem.origin,
    width: dem.cols,
    height: dem.rows,
    geo: geo && { ...geo },
    align,
  }
}

/**
 * How the cells of one grid lie in those of another. Parts of the same terrain go by its own cells,
 * so that a corrected georeference moves nothing; other grids go by longitude and latitude.
 */
export function placeAffine(from: GridPlace, to: GridPlace): Affine {
  if (from.grid !== undefined && from.grid === to.grid) {
    const toX = to.width / to.cols
    const toY = to.height / to.rows
    return {
      ox: (from.x - to.x) / toX,
      oy: (from.y - to.y) / toY,
      sx: from.width / from.cols / toX,
      sy: from.height / from.rows / toY,
    }
  }
  if (!from.geo || !to.geo) return IDENT_AFF
  const { ox, oy, sx, sy } = groundAffine(from, to)
  return {
    ox: ox + sx * (from.align?.dx ?? 0) - (to.align?.dx ?? 0),
    oy: oy + sy * (from.align?.dy ?? 0) - (to.align?.dy ?? 0),
    sx,
    sy,
  }
}

function isIdentity({ ox, oy, sx, sy }: Affine): boolean {
  const near = (value: number, other: number) => Math.abs(value - other) < 1e-9
  return near(ox, 0) && near(oy, 0) && near(sx, 1) && near(sy, 1)
}

/** Whether what lies in cells of one grid is at its place in those of the other, too. */
export const hasSameCells = (one: WorkGrid, other: WorkGrid): boolean =>
  isIdentity(placeAffine(gridPlace(one), gridPlace(other)))

/** What lies in cells on a layer, and outlives a change of the grid. */
export type CellContent = Partial<Pick<Layer, FieldWith<'cells'>>>

const IN_CELLS = fieldsWith('cells')

/**
 * Brings places from one grid to another. Between cells and Mercator metres rows lie unevenly: then
 * `row` says where each comes to lie.
 */
export interface Carriage extends Affine {
  row?(y: number): number
}

const across = ({ ox, sx }: Carriage, x: number) => ox + sx * x
const down = ({ oy, sy, row }: Carriage, y: number) => row?.(y) ?? oy + sy * y

/** Names of numbers that tell a place or a distance: `x`, `y0`, `ax`, `dx`, `labelX` … */
const OF_PLACE = /^([a-z]?)([xy])\d*$|([XY])\d*$/

function carryNumber(to: Carriage, name: string, value: number): number {
  const [found, before, small, capital] = OF_PLACE.exec(name) ?? []
  if (!found) return value
  const isAcross = (small ?? capital.toLowerCase()) === 'x'
  if (before === 'd') return value * (isAcross ? to.sx : to.sy)
  return (isAcross ? across : down)(to, value)
}

/**
 * Carries all places in a record or a list, however deep they lie: numbers that are called after an
 * axis, and pairs of numbers. It changes them in place, as a selection keeps pointing to them.
 */
export function carryPlaces(places: unknown, to: Carriage) {
  if (typeof places !== 'object' || !places || isIdentity(to)) return
  if (Array.isArray(places)) {
    if (typeof places[0] !== 'number') for (const place of places) carryPlaces(place, to)
    else [places[0], places[1]] = [across(to, places[0]), down(to, places[1])]
    return
  }
  const record = places as Record<string, unknown>
  for (const name in record) {
    const value = record[name]
    if (typeof value === 'number') record[name] = carryNumber(to, name, value)
    else carryPlaces(value, to)
  }
}

/** Cells along the side of the block that an elevation label's key stands for. */
const LABEL_BLOCK = 6

/** The name of the place of an elevation label: one for each height and block of cells. */
export function labelKey(height: number, x: number, y: number): string {
  return `${height}|${Math.round(x / LABEL_BLOCK)}|${Math.round(y / LABEL_BLOCK)}`
}

/** Height and middle of the block that an elevation label's key names. */
export function labelPlace(key: string): ElevMark {
  const [e, x, y] = key.split('|').map(Number)
  return { e, x: x * LABEL_BLOCK, y: y * LABEL_BLOCK }
}

/** A removed label stays away from every block of the new grid that its old block touches. */
function moveHidden(hidden: Record<string, boolean>, { ox, oy, sx, sy }: Affine) {
  const moved: Record<string, boolean> = {}
  const blocks = (middle: number, offset: number, scale: number) => {
    const edge = (side: number) => offset / LABEL_BLOCK + scale * (middle + side)
    const first = Math.round(edge(-0.5) + 1e-6)
    const last = Math.round(edge(0.5) - 1e-6)
    return Array.from({ length: last - first + 1 }, (_, i) => first + i)
  }
  for (const key of Object.keys(hidden)) {
    const [height, across, down] = key.split('|').map(Number)
    for (const x of blocks(across, ox, sx)) {
      for (const y of blocks(down, oy, sy)) moved[`${height}|${x}|${y}`] = true
    }
  }
  return moved
}

/**
 * Carries content to the cells of another grid. Records are changed in place; give it copies of
 * what others still read.
 */
export function carryContent(content: CellContent, to: Carriage) {
  if (isIdentity(to)) return
  if (content.align) content.align = { ...content.align }
  for (const field of IN_CELLS) carryPlaces(content[field], to)
  for (const shape of [...(content.annotations ?? []), content.pending]) {
    if (shape) shape.scale = (shape.scale ?? 1) * to.sy
  }
  if (content.labHidden) content.labHidden = moveHidden(content.labHidden, to)
}

/**
 * The view that shows the same ground in the cells of another grid. Sizes go by the height of the
 * cells, as those of shapes do.
 */
export function carryView(view: View, to: Carriage): View {
  return { ...view, x: across(to, view.x), y: down(to, view.y), k: view.k / to.sy }
}

/**
 * A layer's terrain moves to another work grid: carries everything that is stored in cells of the
 * old one.
 */
export function regridLayer(layer: Layer, from: GridPlace, to: GridPlace) {
  const affine = placeAffine(from, to)
  if (isIdentity(affine)) return
  carryContent(layer, affine)
  layer._labSig = ''
  const { page = 0 } = layer
  if (pageCurLayer(page) === layer) S.views[page] = carryView(S.views[page], affine)
}

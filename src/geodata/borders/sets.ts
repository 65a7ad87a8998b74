import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { S } from '../../core/state/state'
import { lineToView, stageSize } from '../../mapview/view/view'
import { type Area, geomRings } from '../../terrain/online/online-areas'

/** Borders that were loaded together. They belong to no layer or project, and last for the run. */
export interface BorderSet {
  /** Code of the area. */
  key: string
  label: string
  areas: Area[]
  isShown: boolean
}

/** In the order in which they were loaded; replaced whole. */
export let borderSets: readonly BorderSet[] = []

export function setBorders(sets: readonly BorderSet[]) {
  borderSets = sets
  announce('borders')
  redraw()
}

/** Adds a set, in place of the same one; the others go unless they are to stay. */
export function addBorders(set: BorderSet, keepsOthers: boolean) {
  const others = keepsOthers ? borderSets : []
  const isKnown = others.some(({ key }) => key === set.key)
  const sets = others.map((other) => (other.key === set.key ? set : other))
  setBorders(isKnown ? sets : [...sets, set])
}

/** Shows these areas whole. */
export function fitBorders(areas: Area[]) {
  const box = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity }
  for (const place of areas.flatMap(({ geom }) => geomRings(geom)).flatMap(lineToView)) {
    box.x0 = Math.min(box.x0, place[0])
    box.x1 = Math.max(box.x1, place[0])
    box.y0 = Math.min(box.y0, place[1])
    box.y1 = Math.max(box.y1, place[1])
  }
  const { x0, y0, x1, y1 } = box
  const [W, H] = stageSize()
  const k = 0.82 * Math.min(W / (x1 - x0), H / (y1 - y0))
  if (!(k > 0) || !Number.isFinite(k)) return
  S.view = { ...S.view, x: (x0 + x1) / 2, y: (y0 + y1) / 2, k }
  redraw()
}

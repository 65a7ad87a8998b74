import { mk, setAttr } from '../../core/markup/element'
import { layerG } from '../../core/state/layers'
import type { Affine, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { isGroundSeen } from '../view/ground-key'
import { layOver } from '../view/view'

/** Terrain that hides a part of a lower layer. */
export interface LandAbove {
  work: WorkGrid
  /** How its cells lie in those of the lower layer. */
  to: Affine
}

/** A layer fainter than this lets what lies below be read. */
const FAINT = 0.5

const hides = (layer: Layer) =>
  !!layer.work?.data && !!layer.baseCanvas && isGroundSeen(layer) && layer.opacity >= FAINT

const overlaps = ({ work, to }: LandAbove, { cols, rows }: WorkGrid) =>
  to.ox < cols && to.oy < rows && to.ox + to.sx * work.cols > 0 && to.oy + to.sy * work.rows > 0

function findLandAbove(layer: Layer): LandAbove[] {
  const own = layer.work
  if (!own) return []
  return S.layers.slice(S.layers.indexOf(layer) + 1).flatMap((upper) => {
    const to = hides(upper) && layOver(upper, layer)
    const land = to && { work: upper.work!, to }
    return land && overlaps(land, own) ? land : []
  })
}

const found = new WeakMap<Layer, LandAbove[]>()

/** Finds anew what lies over each layer. It stays until the next frame: no pan or zoom changes it. */
export function layLand() {
  for (const layer of S.layers) found.set(layer, findLandAbove(layer))
}

/** The terrains that lie over a part of a layer. Its lines and numbers would be read as theirs. */
export const landAbove = (layer: Layer): LandAbove[] => found.get(layer) ?? []

/** Changes when other parts of the layer are hidden. */
export const landKey = (lands: LandAbove[]) =>
  lands.map(({ work, to }) => [work.revision, to.ox, to.oy, to.sx, to.sy].join()).join(';')

export const hasHeight = ({ data, cols, rows }: WorkGrid, x: number, y: number) =>
  x >= 0 && y >= 0 && x < cols && y < rows && !Number.isNaN(data![y * cols + x])

/** Whether a place in the cells of the lower layer is hidden. */
export const isHidden = (lands: LandAbove[], x: number, y: number) =>
  lands.some(({ work, to }) =>
    hasHeight(work, Math.floor((x - to.ox) / to.sx), Math.floor((y - to.oy) / to.sy)),
  )

/** So many blocks across and down make an outline: one of every cell would take long to draw. */
const BLOCKS = 40

const outlines = new WeakMap<WorkGrid, { revision: WorkGrid['revision']; path: string }>()

/** The blocks of cells that have heights, in few boxes: rows of blocks that are alike share theirs. */
function outline(work: WorkGrid): string {
  const known = outlines.get(work)
  const { cols, rows, revision } = work
  if (known?.revision === revision) return known.path
  const edge = (size: number, block: number) => Math.round((size * block) / BLOCKS)
  const middle = (size: number, block: number) => Math.floor((size * (block + 0.5)) / BLOCKS)
  const isLand = (x: number, y: number) => hasHeight(work, middle(cols, x), middle(rows, y))
  const runsOf = (y: number) => {
    const runs: number[] = []
    for (let x = 0; x <= BLOCKS; x++) {
      if ((x < BLOCKS && isLand(x, y)) !== (x > 0 && isLand(x - 1, y))) runs.push(edge(cols, x))
    }
    return runs
  }
  let path = ''
  let top = 0
  for (let y = 1; y <= BLOCKS; y++) {
    const runs = runsOf(y - 1)
    if (y < BLOCKS && runs.join() === runsOf(y).join()) continue
    for (let n = 0; n < runs.length; n += 2) {
      path += `M${runs[n]} ${edge(rows, top)}H${runs[n + 1]}V${edge(rows, y)}H${runs[n]}Z`
    }
    top = y
  }
  outlines.set(work, { revision, path })
  return path
}

/** All of the lower layer, in the cells of the upper one. */
function around({ to }: LandAbove, { cols, rows }: WorkGrid): string {
  const x = (at: number) => (at - to.ox) / to.sx
  const y = (at: number) => (at - to.oy) / to.sy
  return `M${x(-1)} ${y(-1)}H${x(cols + 1)}V${y(rows + 1)}H${x(-1)}Z`
}

let clips = 0

/** What the lines of each group were last cut for. */
const cuts = new WeakMap<Element, string>()

/** Ends the lines of a layer where other terrain lies over it. Their group has `units` to a cell. */
export function cutLines(layer: Layer, units: number) {
  const host = layerG(layer)
  const lines = layerG(layer, 'ct')
  if (!host || !lines) return
  const lands = landAbove(layer)
  const key = lands.length ? `${units}|${landKey(lands)}` : ''
  if (key === (cuts.get(lines) ?? '')) return
  cuts.set(lines, key)
  host.querySelector(':scope > defs')?.remove()
  const defs = lands.length ? mk('defs', {}) : undefined
  let below: string | null = null
  for (const land of lands) {
    const { ox, oy, sx, sy } = land.to
    const id = `land_${++clips}`
    const clip = mk('clipPath', { id, ...(below && { 'clip-path': below }) }, defs)
    const d = around(land, layer.work!) + outline(land.work)
    const transform = `matrix(${[sx, 0, 0, sy, ox, oy].map((part) => part * units).join(' ')})`
    mk('path', { d, transform, 'clip-rule': 'evenodd' }, clip)
    below = `url(#${id})`
  }
  if (defs) host.prepend(defs)
  setAttr(lines, 'clip-path', below)
}

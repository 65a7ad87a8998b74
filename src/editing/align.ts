import { toast } from '../core/windows/messages'
import { groupsOf } from '../lesson/page/groups'
import type { ObjectBox } from '../lesson/page/object-box'
import type { PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../lesson/records/page-scale'
import { changeSelected } from './fields/fields'
import { severalSelected } from './group'
import { blockOf, shiftBy } from './moves'

type Frame = Pick<ObjectBox, 'x' | 'y' | 'w' | 'h'>

/** Objects that move together, and the box around them. */
interface Block {
  objects: readonly PageObject[]
  box: Frame
}

const axes = { x: ['x', 'w'], y: ['y', 'h'] } as const

/** Where things come to lie: on which axis, and how far from its beginning to its end. */
const EDGES = {
  left: ['x', 0],
  hcenter: ['x', 0.5],
  right: ['x', 1],
  top: ['y', 0],
  vcenter: ['y', 0.5],
  bottom: ['y', 1],
} as const

const SPREADS = { hdist: 'x', vdist: 'y' } as const

export type Edge = keyof typeof EDGES
export type Alignment = Edge | keyof typeof SPREADS

function moveTo({ objects, box }: Block, axis: 'x' | 'y', at: number) {
  const way = at - box[axis]
  shiftBy(objects, axis === 'x' ? way : 0, axis === 'y' ? way : 0)
}

function lineUp(blocks: readonly Block[], frame: Frame, edge: Edge) {
  const [axis, share] = EDGES[edge]
  const [at, size] = axes[axis]
  for (const block of blocks) {
    moveTo(block, axis, frame[at] + (frame[size] - block.box[size]) * share)
  }
}

/** Leaves the same room between them; the first and the last stay where they are. */
function spread(blocks: readonly Block[], frame: Frame, axis: 'x' | 'y') {
  const [at, size] = axes[axis]
  const taken = blocks.reduce((sum, { box }) => sum + box[size], 0)
  const gap = (frame[size] - taken) / (blocks.length - 1)
  let next = frame[at]
  for (const block of [...blocks].sort((a, b) => a.box[at] - b.box[at])) {
    moveTo(block, axis, next)
    next += block.box[size] + gap
  }
}

/** A group lies as it is beside others; alone, its members are lined up. */
function blocksOf(objects: readonly PageObject[]): Block[] {
  const groups = groupsOf(objects)
  const blocks = groups.length > 1 ? groups : objects.map((object) => [object])
  return blocks.map((members) => ({ objects: members, box: blockOf(members) }))
}

/** Lines up the selected objects with each other, or spreads them evenly. */
export function alignSelected(way: Alignment) {
  const objects = severalSelected()
  if (!objects) return
  const [blocks, frame] = [blocksOf(objects), blockOf(objects)]
  if (way in SPREADS && blocks.length < 3) {
    return toast('分布要三个以上的对象或组合：两头的不动，中间的排匀', 2800)
  }
  changeSelected(() => {
    if (way in SPREADS) spread(blocks, frame, SPREADS[way as keyof typeof SPREADS])
    else lineUp(blocks, frame, way as Edge)
  })
  toast('已对齐', 1200)
}

const PAGE = { x: 0, y: 0, w: PAGE_W, h: PAGE_H }

/** Puts the selected objects to an edge or the middle of the page. */
export const alignToPage = (edge: Edge) =>
  changeSelected((objects) => lineUp(blocksOf(objects), PAGE, edge))

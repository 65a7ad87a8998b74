import { mk, setAttr } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { boxOf, type ObjectBox, turned } from '../../lesson/page/object-box'
import type { PageObject } from '../../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../../lesson/records/page-scale'

/**
 * Windows lie below the drawings of all objects. So that one covers what comes before it in the
 * list, the drawings of those are cut where it lies.
 */

/** All of the page, with what hangs over its edges. */
const EVERYWHERE = `M${-PAGE_W} ${-PAGE_H}H${2 * PAGE_W}V${2 * PAGE_H}H${-PAGE_W}Z`

/** A window as a path, and the reach of it from side to side. */
interface Hole {
  path: string
  left: number
  right: number
  top: number
  bottom: number
}

function holeOf({ x, y, w, h, turn }: ObjectBox): Hole {
  const corners = [
    [-w, -h],
    [w, -h],
    [w, h],
    [-w, h],
  ].map(([across, down]) => {
    const [dx, dy] = turned(across / 2, down / 2, turn)
    return [x + w / 2 + dx, y + h / 2 + dy]
  })
  const [xs, ys] = [0, 1].map((axis) => corners.map((corner) => corner[axis]))
  const path = `M${corners.map((corner) => corner.map((at) => at.toFixed(2)).join(' ')).join('L')}Z`
  return {
    path,
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...ys),
    bottom: Math.max(...ys),
  }
}

/** Page pixels that the frame of a window stands out. */
const FRAME = 4

const isApart = (a: Hole, b: Hole) =>
  a.right + FRAME < b.left ||
  b.right + FRAME < a.left ||
  a.bottom + FRAME < b.top ||
  b.bottom + FRAME < a.top

const nameOf = (index: number) => `windowCut${index}`

/**
 * For each window, lowest first, a cut for what lies below it: it goes around this window and all
 * above it. Holes that overlap would fill each other, so they stand in cuts that are cut themselves.
 */
function cutsOf(boxes: ObjectBox[]): { d: string; next: string | null }[] {
  let holes: Hole[] = []
  let next: string | null = null
  const fromTop = boxes.map(holeOf).reverse()
  const cuts = fromTop.map((hole, fromAbove) => {
    if (!holes.every((other) => isApart(hole, other))) {
      next = `url(#${nameOf(boxes.length - fromAbove)})`
      holes = []
    }
    holes = [...holes, hole]
    return { d: EVERYWHERE + holes.map(({ path }) => path).join(''), next }
  })
  return cuts.reverse()
}

/** What was last drawn on each easel. */
const drawn = new WeakMap<Element, string>()

/** Anew only when a window has moved: every drawing that is cut is painted again then. */
function drawCuts(boxes: ObjectBox[]) {
  const cuts = cutsOf(boxes)
  const now = JSON.stringify(cuts)
  const layer = part('decoCuts')
  if (now === drawn.get(layer)) return
  drawn.set(layer, now)
  const clips = cuts.map(({ d, next }, index) => {
    const clip = mk('clipPath', { id: nameOf(index), ...(next && { 'clip-path': next }) })
    mk('path', { d, 'clip-rule': 'evenodd' }, clip)
    return clip
  })
  layer.replaceChildren(...clips)
}

/** Cuts out of the drawings of these objects, lowest first, what windows above them cover. */
export function cutDrawings(objects: PageObject[], windows: PageObject[]) {
  drawCuts(windows.map((object) => boxOf(object)))
  const groups = part('decoObjects').children
  const holes = windows.map((object) => holeOf(boxOf(object)))
  let below = 0
  for (const [index, object] of objects.entries()) {
    const own = windows[below] === object ? holes[below++] : undefined
    // Windows that don't touch aren't cut: a move of one would paint the frames of all others.
    const isCut = holes.slice(below).some((hole) => !own || !isApart(own, hole))
    setAttr(groups[index], 'clip-path', isCut ? `url(#${nameOf(below)})` : null)
  }
}

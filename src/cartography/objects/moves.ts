import type { Annotation, Cell, ElevMark, MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import type { MapHit } from '../../mapview/hand/hit-tests'
import { type Gesture, type MapPress, panFrom, tapOr } from '../../mapview/hand/pointer'
import { selectOnMap } from '../../mapview/hand/tools'
import { gestureBegin, gestureCommit } from '../../mapview/undo/history'
import { requestView } from '../../mapview/view/frame'
import { refusesTools } from '../../terrain/layer/locked'
import { heightNear } from './heights'

/** Moves a thing by so many cells from where it was at the press. */
interface Move {
  by(dx: number, dy: number): void
  /** The release. */
  end?(): void
}

export function dragSymbol({ ref }: MapHit): Move {
  const symbol = ref as MapSymbol
  const { x = 0, y = 0, poly } = symbol
  return {
    by(dx, dy) {
      if (poly) symbol.poly = poly.map(([px, py]) => [px + dx, py + dy])
      else Object.assign(symbol, { x: x + dx, y: y + dy })
    },
  }
}

export function dragAnnotation({ ref }: MapHit): Move {
  const annotation = ref as Annotation
  const { pts } = annotation
  return {
    by(dx, dy) {
      annotation.pts = pts.map(({ x, y }) => ({ x: x + dx, y: y + dy }))
    },
  }
}

/** A height belongs to its place: at the release the mark takes that of the new one, or goes back. */
export function dragMark({ ref }: MapHit): Move {
  const mark = ref as ElevMark
  const before = { ...mark }
  return {
    by: (dx, dy) => Object.assign(mark, { x: before.x + dx, y: before.y + dy }),
    end: () => Object.assign(mark, heightNear(mark) ?? before),
  }
}

/** A drag of what was hit, as one undo step. */
function follow(from: Cell, { by, end }: Move): Gesture {
  const before = gestureBegin()
  return {
    move(at) {
      by(at.x - from.x, at.y - from.y)
      requestView()
    },
    end() {
      end?.()
      gestureCommit(before)
    },
    drop: () => by(0, 0),
  }
}

/**
 * What a press on a thing does: let go in place it selects the thing, pulled it moves it. Tools that
 * move the map do that with whatever isn't selected yet.
 */
export function hold(
  hit: MapHit,
  at: MapPress,
  drag?: (hit: MapHit) => Move,
  tapped?: () => void,
): Gesture | false {
  if (at.event.button) return false
  const isHeld = S.tool === 'sel' || S.selObj?.ref === hit.ref
  const tap = () => {
    selectOnMap(hit)
    tapped?.()
  }
  return tapOr(at, tap, () => {
    if (!drag || !isHeld || refusesTools()) return panFrom(at)
    if (S.selObj?.ref !== hit.ref) selectOnMap(hit)
    return follow(at, drag(hit))
  })
}

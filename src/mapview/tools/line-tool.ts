import type { Cell, Segment } from '../../core/state/records'
import { toast } from '../../core/windows/messages'
import type { FloatingWindow } from '../../core/windows/windows'
import type { Gesture, MapPoint, MapTool } from '../hand/pointer'
import { gestureBegin, gestureCommit } from '../undo/history'
import { demToScreen } from '../view/view'

/** A line between two points A and B that a tool draws, and whose ends it moves. */
interface LineKind {
  /** The line on the current layer. */
  line(): Segment | undefined
  /** Shows the line while it is being drawn; `undefined` when that is over. */
  draft(line: Segment | undefined): void
  /** An end is being dragged: called at every move. */
  follow(line: Segment): void
  /** The line is as the user wants it. */
  settle(line: Segment, isNew: boolean): void
  /** Said when a new line is too short. */
  tooShort: string
  /** The window that tells of the line and hides as little of it as it can. */
  window(): FloatingWindow
}

/** Pixels around an end where a press takes hold of it. */
const HANDLE_REACH = 12

/** Pixels that a new line must have. */
const LEAST_LENGTH = 12

type End = 'a' | 'b'

/** The end of a line that lies under the pointer. */
function hitLineEnd(line: Segment | undefined, { sx, sy }: MapPoint): End | undefined {
  if (!line) return undefined
  const isNear = (x: number, y: number) => {
    const [X, Y] = demToScreen(x, y)
    return Math.hypot(X - sx, Y - sy) <= HANDLE_REACH
  }
  if (isNear(line.ax, line.ay)) return 'a'
  return isNear(line.bx, line.by) ? 'b' : undefined
}

function withEnd({ ax, ay, bx, by }: Segment, end: End, { x, y }: Cell): Segment {
  return end === 'a' ? { ax: x, ay: y, bx, by } : { ax, ay, bx: x, by: y }
}

function settle(kind: LineKind, line: Segment, isNew: boolean) {
  kind.settle(line, isNew)
  kind.window().makeWay()
}

function dragEnd(kind: LineKind, from: Segment, end: End): Gesture {
  const before = gestureBegin()
  let line = from
  return {
    move(at) {
      line = withEnd(line, end, at)
      kind.follow(line)
    },
    end() {
      settle(kind, line, false)
      gestureCommit(before)
    },
    drop: () => settle(kind, from, false),
  }
}

function drawNew(kind: LineKind, press: MapPoint): Gesture {
  const before = gestureBegin()
  const to = ({ x, y }: Cell) => ({ ax: press.x, ay: press.y, bx: x, by: y })
  kind.draft(to(press))
  return {
    move: (at) => kind.draft(to(at)),
    end(at) {
      kind.draft(undefined)
      if (Math.hypot(at.sx - press.sx, at.sy - press.sy) < LEAST_LENGTH) {
        toast(kind.tooShort, 2400)
        return
      }
      settle(kind, to(at), true)
      gestureCommit(before)
    },
    drop: () => kind.draft(undefined),
  }
}

/** A press on an end of the line moves it, any other press draws a new one: one undo step each. */
export function lineTool(kind: LineKind): MapTool {
  return (press) => {
    const line = kind.line()
    const end = hitLineEnd(line, press)
    return line && end ? dragEnd(kind, line, end) : drawNew(kind, press)
  }
}

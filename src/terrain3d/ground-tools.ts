import type { AnnotationType, Cell, Segment } from '../core/state/records'
import { S, type Tool } from '../core/state/state'
import { tip, toast } from '../core/windows/messages'
import type { FloatingWindow } from '../core/windows/windows'
import { runLOS, setObserver } from '../mapview/analysis/analysis-tools'
import { pfViewReset } from '../mapview/analysis/profile-chart'
import { profileWindow, refreshProfile } from '../mapview/analysis/profile-window'
import { sightWindow } from '../mapview/analysis/sight-panel'
import {
  beginAnnotation,
  dragAnnotation,
  dropAnnotation,
  endAnnotation,
} from '../mapview/tools/annotate'
import { endBox } from '../mapview/tools/box-tool'
import { queryAt } from '../mapview/tools/point-query'
import { gestureBegin, gestureCommit } from '../mapview/undo/history'
import { syncBoxUI } from '../terrain/cut/crop'

/** What goes on after a press on the ground, until the release. */
interface GroundGesture {
  /** The pointer is over another place of the ground. */
  move(ground: Cell): void
  /** `isLong` tells whether the pointer has gone far enough for a line or a box. */
  end(isLong: boolean): void
  /** The user has thought better of it. */
  drop(): void
}

export interface GroundTool {
  press(ground: Cell): GroundGesture | undefined
  /** It acts where it is pressed. */
  isPoint?: boolean
  /** Ends the hint that a press beside the terrain gets. */
  again: string
}

function shapeTool(type: AnnotationType): GroundTool {
  return {
    again: '起笔',
    press(ground) {
      beginAnnotation(type, ground)
      return {
        move: dragAnnotation,
        end() {
          if (S.pending && !endAnnotation()) toast('这条批注太短了，拖长一点', 2200)
        },
        drop: dropAnnotation,
      }
    },
  }
}

/** A tool that acts where it is pressed. */
const pointTool = (act: (x: number, y: number) => void): GroundTool => ({
  again: '再试',
  isPoint: true,
  press({ x, y }) {
    act(x, y)
    return undefined
  },
})

const boxTool: GroundTool = {
  again: '再试',
  press({ x, y }) {
    const { boxSel } = S
    S.boxSel = { x0: x, y0: y, x1: x, y1: y }
    return {
      move(to) {
        if (S.boxSel) S.boxSel = { x0: x, y0: y, x1: to.x, y1: to.y }
        syncBoxUI()
      },
      end(isLong) {
        if (S.boxSel) endBox(isLong, '，也可以问 AI 这块是什么地形')
      },
      drop() {
        S.boxSel = boxSel
        syncBoxUI()
      },
    }
  },
}

/** A tool that draws a line between two places, held in `key` while it is drawn: one undo step. */
function lineTool(
  key: 'losPending' | 'profilePend',
  window: () => FloatingWindow,
  tooShort: string,
  settle: (line: Segment) => void,
): GroundTool {
  return {
    again: '再试',
    press({ x, y }) {
      const before = gestureBegin()
      S[key] = { ax: x, ay: y, bx: x, by: y }
      return {
        move(to) {
          if (S[key]) S[key] = { ax: x, ay: y, bx: to.x, by: to.y }
        },
        end(isLong) {
          const line = S[key]
          S[key] = undefined
          if (!line) return
          if (!isLong) return toast(tooShort, 2400)
          settle(line)
          gestureCommit(before)
          window().makeWay()
        },
        drop() {
          S[key] = undefined
        },
      }
    },
  }
}

function showSight(line: Segment) {
  if (runLOS(line)) tip('通视线已生成，画面里标出的是视线经过的地形', 3200)
}

function showProfile(line: Segment) {
  S.profile = line
  S.pfHover = undefined
  pfViewReset()
  refreshProfile()
  tip('剖面已生成；三维里的紫线就是剖面线的位置', 3400)
}

/**
 * What a left press on the terrain does with each tool of the 3D view; with the others it turns the
 * camera. `start.ts` adds those of other folders.
 */
export const groundTools: Partial<Record<Tool, GroundTool>> = {
  draw: shapeTool('draw'),
  line: shapeTool('line'),
  arrow: shapeTool('arrow'),
  rect: shapeTool('rect'),
  ellipse: shapeTool('ellipse'),
  box: boxTool,
  query: pointTool(queryAt),
  observer: pointTool(setObserver),
  los: lineTool('losPending', () => sightWindow, '通视线太短了，请拖出更长的一条线', showSight),
  profile: lineTool(
    'profilePend',
    () => profileWindow,
    '剖面线太短了，请拖出更长的一条线',
    showProfile,
  ),
}

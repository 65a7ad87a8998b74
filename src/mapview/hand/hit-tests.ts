import { S } from '../../core/state/state'
import type { MenuEntry } from '../../core/windows/menu'
import type { Gesture, MapPress } from './pointer'

/** Something drawn on the map that the pointer can take hold of. `S.selObj` holds such a record. */
export interface MapHit {
  kind: string
  ref: unknown
  [field: string]: unknown
}

export interface HitTest {
  /** The kind of its hits: by this a selected thing finds its hit test again. */
  kind: string
  /** The thing under a stage pixel, as it is drawn now. */
  hit(sx: number, sy: number): MapHit | undefined
  /** The thing under a pixel of the 3D view. */
  hit3d?(sx: number, sy: number): MapHit | undefined
  /**
   * What the tools that move the map do with a press on the thing: a gesture, or just `true` when
   * the press was all. Where this is absent they move the map.
   */
  press?(hit: MapHit, at: MapPress): Gesture | boolean
  /** What a tap on a thing does that can't be selected. It does so in class and in the 3D view, too. */
  tap?(hit: MapHit): void
  /** What a double press on the thing does. */
  edit?(hit: MapHit, event: MouseEvent): void
  /** What the menu of a right press offers for the thing, above what it offers everywhere. */
  menu?(hit: MapHit, event: MouseEvent): MenuEntry[]
  /** Takes the selected thing away, as one undo step. False when it has to stay. */
  remove?(hit: MapHit): unknown
}

/** What can be hit on the map, topmost first. `start.ts` fills it. */
export const hitTests: HitTest[] = []

/** The topmost thing under a pixel of the view that is shown, with its hit test. */
export function hitAt(sx: number, sy: number): [test: HitTest, hit: MapHit] | undefined {
  for (const test of hitTests) {
    const hit = S.view3d ? test.hit3d?.(sx, sy) : test.hit(sx, sy)
    if (hit) return [test, hit]
  }
}

/** What a tap there does in class and in the 3D view, where nothing is selected by taps. */
export function tapAt(sx: number, sy: number): (() => void) | undefined {
  for (const { tap, hit, hit3d } of hitTests) {
    const found = tap && (S.view3d ? hit3d?.(sx, sy) : hit(sx, sy))
    if (found) return () => tap(found)
  }
}

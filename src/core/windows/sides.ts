import { keep } from '../basics/keep'
import { announce } from '../joints/announce'
import { $ } from '../markup/element'

export type Side = 'left' | 'right'

/** What the user last did with the right column: "closed" or "open". Absent while untouched. */
export const RIGHT_KEY = 'tolvane.ppt.right'

export function isFolded(side: Side): boolean {
  return $('main').classList.contains(`hide-${side}`)
}

/** Folds or unfolds the column on one side of the stage. The page frame follows by itself. */
export function foldSide(side: Side, folded: boolean) {
  $('main').classList.toggle(`hide-${side}`, folded)
  $(side).classList.toggle('collapsed', folded)
  if (side === 'right') keep(RIGHT_KEY, folded ? 'closed' : 'open')
  announce('windows')
}

export function toggleSide(side: Side) {
  foldSide(side, !isFolded(side))
}

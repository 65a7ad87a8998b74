import { announce } from '../../core/joints/announce'
import type { Wrapper } from '../../core/joints/operation'
import { type AnyStep, firstOf, HIST, isEdited, isLasting, type Step } from './history'

/*
 * A class and the map workspace have steps of their own: from there nobody gets to those of the preparation.
 */

/** Only what is done from now on can be undone. */
export function beginStepsApart() {
  HIST.border = { u: HIST.u.at(-1), r: HIST.r.at(-1) }
}

/** Steps that were taken so. */
const wasApart = new WeakSet<AnyStep>()

/** Whether a step was only about how things were looked at in a class: nothing of that is left. */
const isIdle = (step: AnyStep | undefined) =>
  !!step && isLasting(step) && wasApart.has(step) && !isEdited(step)

/** Takes such steps off both ends. True when there were any. */
function dropIdle(): boolean {
  const count = () => HIST.u.length + HIST.r.length
  const before = count()
  for (const steps of [HIST.u, HIST.r]) while (isIdle(steps.at(-1))) steps.pop()
  return count() < before
}

/** The wrapper by which no step seems to do nothing: those that a class has emptied go with the one before. */
export const withoutIdle: Wrapper<[], boolean> = (below) => () => {
  const isDone = below()
  if (dropIdle()) announce('history')
  return isDone
}

/**
 * Opens the way to the earlier steps again. Those of ink go; `settle` hears of each that stays, to take out
 * how things were looked at.
 */
export function endStepsApart(settle: (step: Step) => void) {
  const taken = [...HIST.u.slice(firstOf('u')), ...HIST.r.slice(firstOf('r'))].filter(isLasting)
  HIST.border = {}
  HIST.u = HIST.u.filter(isLasting).slice(-HIST.max)
  HIST.r = HIST.r.filter(isLasting)
  for (const step of taken) {
    settle(step)
    wasApart.add(step)
  }
  dropIdle()
}

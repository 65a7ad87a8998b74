import { announce } from '../../core/joints/announce'
import type { OperationLayer } from '../../core/joints/operation'
import { readControl } from '../../core/markup/controls'
import { controlsWith } from '../../core/state/panel-controls'
import {
  type AnyStep,
  firstOf,
  HIST,
  isEdited,
  isLasting,
  type Step,
  syncParamHead,
} from './history'

/** From here on only what is done in the class can be undone. */
export function beginClassSteps() {
  HIST.border = { u: HIST.u.at(-1), r: HIST.r.at(-1) }
}

/** Steps that were taken in a class. */
const ofClass = new WeakSet<AnyStep>()

/** Whether a step was only about how things were looked at in a class: nothing of that is left. */
function isIdle(step: AnyStep | undefined): boolean {
  if (!step || !isLasting(step) || !ofClass.has(step) || isEdited(step)) return false
  const { list, layers, params } = step.map
  const isSameList = layers.length === list.length && layers.every((layer, i) => layer === list[i])
  return isSameList && controlsWith('project').every((id) => readControl(id) === params[id])
}

/** Takes such steps off both ends. True when there were any. */
function dropIdle(): boolean {
  const count = () => HIST.u.length + HIST.r.length
  const before = count()
  for (const steps of [HIST.u, HIST.r]) while (isIdle(steps.at(-1))) steps.pop()
  return count() < before
}

/** The layer by which no step seems to do nothing: those that a class has emptied go with the one before. */
export const withoutIdle: OperationLayer<[], boolean> = (below) => () => {
  const isDone = below()
  if (dropIdle()) announce('history')
  return isDone
}

/**
 * Opens the way to the steps from before the class again. Those of ink go; `settle` hears of each that
 * stays, to take out how things were looked at.
 */
export function endClassSteps(settle: (step: Step) => void) {
  const taken = [...HIST.u.slice(firstOf('u')), ...HIST.r.slice(firstOf('r'))].filter(isLasting)
  HIST.border = {}
  HIST.u = HIST.u.filter(isLasting).slice(-HIST.max)
  HIST.r = HIST.r.filter(isLasting)
  for (const step of taken) {
    settle(step)
    ofClass.add(step)
  }
  dropIdle()
  syncParamHead()
}

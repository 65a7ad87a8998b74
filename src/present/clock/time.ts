import { on } from '../../core/joints/announce'
import { LESSON } from '../../lesson/records/state'

/** When the class began, and the step that the teacher is at, in ms. */
let classBegan = 0
let stepBegan = 0

/** How long the class has lasted, in ms. */
export const classTime = () => performance.now() - classBegan

/** How long it is since a page was turned to or something appeared, in ms. */
export const stepTime = () => performance.now() - stepBegan

export function beginStep() {
  stepBegan = performance.now()
}

/** Each class begins at 0. When it is over, the clock still tells how long it was. */
export function startTime() {
  on('mode', () => {
    if (LESSON.mode !== 'teach') return
    classBegan = performance.now()
    beginStep()
  })
  on('page', beginStep)
  on('steps', beginStep)
}

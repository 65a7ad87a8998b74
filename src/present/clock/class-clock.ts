import { spanText } from '../../core/basics/numbers'
import { on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { LESSON } from '../../lesson/records/state'
import { playOn } from './auto-play'
import { showRehearsal } from './rehearsal'
import { classTime } from './time'

/** How often what goes by the clock looks at it, in ms. */
const TICK = 100

let ticking: ReturnType<typeof setInterval> | undefined

function tick() {
  setText($('teachClock'), spanText(Math.floor(classTime() / 1000)))
  showRehearsal()
  playOn()
}

/** In class the clock shows how long it has lasted; auto play and rehearsal go by it. */
export function startClassClock() {
  on('mode', () => {
    clearInterval(ticking)
    if (LESSON.mode !== 'teach') return
    tick()
    ticking = setInterval(tick, TICK)
  })
}

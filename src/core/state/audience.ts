import { on } from '../joints/announce'
import { isInClass } from './mode'

/** What a class looks at besides the lesson: works on the big screen, a random pick. */
let shows = 0

const waiting: (() => void)[] = []

/** Whether a class sees the screen: then nothing on it may open or close by itself. */
const isWatched = () => isInClass() || shows > 0

function goOn() {
  while (!isWatched() && waiting.length) waiting.shift()!()
}

/** Tells that a class sees the screen. Call the answer, once, when that is over. */
export function showToClass(): () => void {
  shows++
  return () => {
    shows--
    goOn()
  }
}

/** Runs at once or, while a class sees the screen, when that is over. */
export function afterClass(run: () => void) {
  if (isWatched()) waiting.push(run)
  else run()
}

export function startAudience() {
  on('mode', goOn)
}

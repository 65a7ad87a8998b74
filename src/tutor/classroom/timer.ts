import { spanText } from '../../core/basics/numbers'
import { $, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { onDrag } from '../../core/windows/movable'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { keepAwake } from './waker'

/** Seconds of a countdown, and those by which wheel and drag change it. */
const SPAN = 180
const STEP = 10
/** Pixels of a drag that stand for one step. */
const PULL = 10
const TICK = 200

const timer = {
  isCountdown: true,
  /** Seconds: the whole of a countdown, or what a stopwatch has counted. */
  total: SPAN,
  /** Seconds that remain of a countdown. */
  left: SPAN,
}

let ticking: ReturnType<typeof setInterval> | undefined
let rest = () => {}
/** When the time was counted last, in ms: ticks come late in a window that isn't seen. */
let counted = 0
let panel: FloatingWindow | undefined

function paint() {
  const { isCountdown, left, total } = timer
  const share = isCountdown && total > 0 ? left / total : 1
  const fill = $('tTimerBar').firstElementChild as HTMLElement
  setText($('tTimerTitle'), isCountdown ? '倒计时' : '正计时')
  setText($('tTimerMode'), isCountdown ? '正计时' : '倒计时')
  setText($('tTimerNum'), spanText(isCountdown ? left : total))
  setText($('tTimerToggle'), ticking ? '暂停' : '开始')
  fill.style.width = `${share * 100}%`
  for (const part of [$('tTimerNum'), fill]) {
    part.classList.toggle('soon', share <= 0.3 && share > 0.1)
    part.classList.toggle('now', share <= 0.1)
  }
}

/** A short tone, where the computer has sound. */
function beep() {
  try {
    const audio = new AudioContext()
    const tone = audio.createOscillator()
    const volume = audio.createGain()
    tone.frequency.value = 800
    volume.gain.value = 0.15
    tone.connect(volume).connect(audio.destination)
    tone.onended = () => audio.close()
    tone.start()
    tone.stop(audio.currentTime + 0.4)
  } catch {
    // The message is there all the same.
  }
}

function stop() {
  clearInterval(ticking)
  ticking = undefined
  rest()
}

function count() {
  if (!ticking) return
  const now = performance.now()
  const seconds = Math.max(0, now - counted) / 1000
  counted = now
  if (timer.isCountdown) timer.left = Math.max(0, timer.left - seconds)
  else timer.total += seconds
  if (timer.isCountdown && !timer.left) {
    stop()
    toast('时间到！', 3000)
    beep()
  }
  paint()
}

function toggle() {
  if (ticking) {
    count()
    stop()
  } else {
    counted = performance.now()
    ticking = setInterval(count, TICK)
    rest = keepAwake(count)
  }
  paint()
}

function reset(isCountdown = timer.isCountdown) {
  stop()
  const seconds = isCountdown ? SPAN : 0
  Object.assign(timer, { isCountdown, total: seconds, left: seconds })
  paint()
}

function adjust(seconds: number) {
  timer.total = Math.max(0, timer.total + seconds)
  if (timer.isCountdown) timer.left = Math.max(0, timer.left + seconds)
  paint()
}

function turn(event: WheelEvent) {
  event.preventDefault()
  adjust(event.deltaY < 0 ? STEP : -STEP)
  const { classList } = $('tTimerNum')
  classList.add('turned')
  setTimeout(() => classList.remove('turned'), 150)
}

function pull({ clientY }: PointerEvent) {
  let from = clientY
  return (at: PointerEvent) => {
    const steps = Math.trunc((from - at.clientY) / PULL)
    from -= steps * PULL
    if (steps) adjust(steps * STEP)
  }
}

/** Opens the timer as it was left, or stops and closes it. */
export function tolTimerShow() {
  if (panel?.isOpen()) {
    panel.close()
    stop()
  } else panel?.open()
  paint()
}

export const isTimerOpen = () => !!panel?.isOpen()

export function startTimer() {
  panel = floatingWindow($('tTimerPanel'), { name: 'timer', closed: stop })
  $('tTimerToggle').addEventListener('click', toggle)
  $('tTimerReset').addEventListener('click', () => reset())
  $('tTimerMode').addEventListener('click', () => reset(!timer.isCountdown))
  $('tTimerPlus').addEventListener('click', () => adjust(60))
  $('tTimerNum').addEventListener('wheel', turn, { passive: false })
  onDrag($('tTimerNum'), pull)
}

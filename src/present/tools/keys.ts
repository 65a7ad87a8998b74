import { holdsCtrl, type KeyHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { toast } from '../../core/windows/messages'
import { lessonApply } from '../../lesson/deck/pages'
import { LESSON } from '../../lesson/records/state'
import { toggleLaser } from './held'
import { wipeInk } from './ink'
import { stepPen } from './pen'
import { isScreenOff, turnScreenOff, turnScreenOn } from './screen'

/** Digits that are being typed, for a page to turn to. */
let typed = ''
let timer: ReturnType<typeof setTimeout> | undefined

/** How long the next digit is waited for, in ms. */
const NEXT_DIGIT = 1200

function forgetDigits() {
  clearTimeout(timer)
  typed = ''
}

/** Turns to the page whose number was typed, if there is one. */
function turnToTyped() {
  const page = Number(typed)
  forgetDigits()
  lessonApply(page - 1)
}

function typeDigit(digit: string) {
  clearTimeout(timer)
  typed += digit
  timer = setTimeout(turnToTyped, NEXT_DIGIT)
}

export function clearInk() {
  wipeInk()
  toast('本页墨迹已清空', 1500)
}

const KEYS: Record<string, () => void> = {
  l: toggleLaser,
  p: stepPen,
  c: clearInk,
  e: clearInk,
  b: () => turnScreenOff('black'),
  w: () => turnScreenOff('white'),
  home: () => lessonApply(0),
  end: () => lessonApply(LESSON.slides.length - 1),
}

/** What a key does, by its name in lower case. */
function actOf(name: string): (() => void) | undefined {
  if (/^\d$/.test(name)) return () => typeDigit(name)
  if (name === 'enter') return typed ? turnToTyped : undefined
  return Object.hasOwn(KEYS, name) ? KEYS[name] : undefined
}

/** The keys of the class tools. While the screen is off, any key brings the page back first. */
export const toolKeys: KeyHandler = {
  key(event) {
    if (LESSON.mode !== 'teach' || holdsCtrl(event) || event.altKey) return false
    const act = isScreenOff() ? turnScreenOn : actOf(event.key.toLowerCase())
    // A key that is held down counts once.
    if (!event.repeat) act?.()
    return !!act
  },
}

export function startToolKeys() {
  for (const fact of ['mode', 'page'] as const) on(fact, forgetDigits)
}

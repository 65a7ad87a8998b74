import { reason, toast } from '../core/messages'
import { operation } from '../core/operation'
import { writeLastSlot, writeSlot } from './autosave-slot'
import { isWorthKeeping } from './changes'
import { editCount, isIn, noteWritten } from './copies'
import { projName } from './current'
import { carried } from './own-slot'
import { takeWorkspace } from './snapshot'
import { isRestoring } from './turns'

/** Ms after a key that count as typing. */
const TYPING = 1000

let isPressing = false
let lastKey = 0
let wasUsed = false

/** Whether a pause of the program would be felt: in a drag, or while somebody types. */
function isHandBusy(): boolean {
  return isPressing || Date.now() - lastKey < TYPING
}

/** Whether anybody used the program since this was last asked. */
function takeUse(): boolean {
  const used = wasUsed
  wasUsed = false
  return used
}

function onPointer({ type, buttons }: MouseEvent) {
  isPressing = buttons > 0
  wasUsed ||= type !== 'pointermove'
}

function onKey() {
  lastKey = Date.now()
  wasUsed = true
}

function startHands() {
  const options = { capture: true, passive: true }
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'wheel'] as const) {
    window.addEventListener(type, onPointer, options)
  }
  window.addEventListener('keydown', onKey, options)
}

/** No finished edit waits longer for the autosave, in ms. */
const LONGEST = 25_000
/** From then on the next still moment is taken, so that nobody feels it. */
const EARLIEST = 20_000
const LOOK_AGAIN = 500

async function keepWhatIsNew(force?: boolean): Promise<boolean> {
  if (isRestoring()) return false
  // A lesson that came with the document is there again by itself, until it is edited.
  const isNew = (takeUse() && carried === undefined) || !isIn('autosave')
  if (!isNew || !isWorthKeeping()) return false
  const edits = editCount()
  const taken = takeWorkspace(projName || '上次会话')
  await (force ? writeLastSlot : writeSlot)(taken, edits)
  noteWritten('autosave', taken.snapshot.ts, edits)
  return true
}

let isFailing = false

/** A disk stays full for long: it is said once, until an autosave works again. */
function tellFailure(error: unknown) {
  console.error('The workspace was not kept', error)
  if (!isFailing) toast(`自动保存失败：${reason(error)}。请用「项目另存为」存到别处`, 6000, true)
  isFailing = true
}

/**
 * Keeps the workspace for the next start, with what is being typed. `force` is for the end of the
 * program. True when it wrote. After a failure the mark stays on "未保存", and
 * the next run tries again.
 */
export const projAutosave = operation(async (force?: boolean): Promise<boolean> => {
  try {
    const hasWritten = await keepWhatIsNew(force)
    if (hasWritten) isFailing = false
    return hasWritten
  } catch (error) {
    tellFailure(error)
    return false
  }
})

/** Runs the autosave again and again. */
function projScheduleAutosave() {
  let last = Date.now()
  const look = async () => {
    if (!isHandBusy() || Date.now() - last >= LONGEST - LOOK_AGAIN) {
      last = Date.now()
      await projAutosave()
    }
    const rest = EARLIEST - (Date.now() - last)
    setTimeout(look, Math.max(LOOK_AGAIN, rest))
  }
  setTimeout(look, EARLIEST)
}

export function startAutosave() {
  startHands()
  projScheduleAutosave()
  window.addEventListener('beforeunload', () => projAutosave(true))
}

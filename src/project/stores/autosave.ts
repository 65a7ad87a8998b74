import { on } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { reason, toast } from '../../core/windows/messages'
import { learnOpened, lookForReturn } from '../workspace/as-saved'
import { isWorthKeeping } from '../workspace/changes'
import { editCount, isEdited, isIn, noteFailed, noteWritten } from '../workspace/copies'
import { projName } from '../workspace/current'
import { takeWorkspace } from '../workspace/snapshot'
import { inSlotTurn, isRestoring } from '../workspace/turns'
import { holdsWork, writeLastSlot, writeSlot } from './autosave-slot'
import { isAtRisk } from './ending'
import { carried, ownSlot } from './own-slot'
import { isLastingFailure, letWorkStay, SAVE_ELSEWHERE } from './store'

/** Ms after a key that count as typing. */
const TYPING = 1000

let isPressing = false
let lastKey = 0
let wasUsed = false

/** Whether a pause of the program would be felt: in a drag, or while somebody types. */
function isHandBusy(): boolean {
  return isPressing || performance.now() - lastKey < TYPING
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
  lastKey = performance.now()
  wasUsed = true
}

function startHands() {
  const options = { capture: true, passive: true }
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'wheel'] as const) {
    window.addEventListener(type, onPointer, options)
  }
  window.addEventListener('keydown', onKey, options)
  // Whose the workspace is must be kept, too.
  on('user', () => {
    wasUsed = true
  })
}

/**
 * Ms after which the workspace is kept: from `early` on at the next still moment, so that nobody feels it,
 * and after `late` in any case.
 */
const EDITED = { early: 1000, late: 3000 }
/** Somebody only looked around, or it fails again and again. */
const CALM = { early: 20_000, late: 25_000 }
const LOOK_AGAIN = 250

async function keepWhatIsNew(write: typeof writeSlot): Promise<boolean> {
  if (isRestoring()) return false
  const edits = editCount()
  // A lesson that came with the document is there again by itself, until it is edited.
  const isNew = (takeUse() && carried === undefined) || !isIn('autosave')
  // An emptied workspace takes the place of what was there. A window that never had any leaves that alone.
  if (!isNew || !(isWorthKeeping() || holdsWork())) return false
  const taken = takeWorkspace(projName || '上次会话')
  lookForReturn(taken.snapshot)
  await write(taken, edits)
  noteWritten('autosave', taken.snapshot.ts, edits)
  if (isEdited()) letWorkStay()
  return true
}

let isFailing = false
/** The next try would fail, too: so it is with this failure, or it was the second one. */
let isLasting = false

/** Another workspace may have room where the last one had none, and what was written shows that there is some. */
function forgetFailure() {
  isFailing = isLasting = false
}

/** What lasts is said once, until an autosave works again. */
function tellFailure(error: unknown) {
  console.error('The workspace was not kept', error)
  const isTold = isLasting
  isLasting = isFailing || isLastingFailure(error)
  isFailing = true
  if (isLasting && !isTold) {
    toast(`自动保存失败：${reason(error)}。${SAVE_ELSEWHERE}`, 6000, true)
  }
  if (!isIn('autosave')) noteFailed('autosave')
}

/**
 * Keeps the workspace for the next start, with what is being typed. `force` is for the end of the
 * program. True when it wrote. After a failure the mark stays on "未保存", and
 * the next run tries again.
 */
export async function keepNow(force?: boolean): Promise<boolean> {
  try {
    const hasWritten = await (force
      ? keepWhatIsNew(writeLastSlot)
      : inSlotTurn(() => keepWhatIsNew(writeSlot)))
    if (hasWritten) forgetFailure()
    return hasWritten
  } catch (error) {
    tellFailure(error)
    return false
  }
}

/** The same, unless the user has switched it off. */
export const projAutosave = operation(keepNow)

/** Keeps the workspace as the document ends. False when something of it may be lost. */
export function keepAtEnd(): boolean {
  projAutosave(true)
  return !!ownSlot && !isFailing && !isAtRisk
}

/** Runs the autosave again and again. */
function projScheduleAutosave() {
  let since = performance.now()
  let wasKept = true
  const look = async () => {
    if (!isRestoring() && !isHandBusy()) learnOpened()
    const isKept = isIn('autosave')
    if (isKept) forgetFailure()
    if (wasKept && !isKept) since = performance.now()
    wasKept = isKept
    const { early, late } = isKept || isLasting ? CALM : EDITED
    if (performance.now() - since >= (isHandBusy() ? late : early)) {
      since = performance.now()
      await projAutosave()
    }
    setTimeout(look, LOOK_AGAIN)
  }
  setTimeout(look, LOOK_AGAIN)
}

export function startAutosave() {
  startHands()
  on('opened', forgetFailure)
  projScheduleAutosave()
}

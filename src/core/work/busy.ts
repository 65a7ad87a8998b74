import { holdsCtrl, isForHost, take } from '../input/input'
import { $ } from '../markup/element'
import { reason, toast } from '../windows/messages'

/** Work that covers the window with the busy overlay until it ends. */
export interface Busy {
  text: string
  cancel?: () => void
  /** Keys and presses go on to what lies below, as if nothing covered it. */
  leavesInput?: boolean
  /** Letters go on into the field in which they are typed. */
  leavesTyping?: boolean
}

/** Running works, oldest first. The overlay speaks for the newest and goes with the last one. */
let works: Busy[] = []

const holdsInput = () => works.some(({ leavesInput }) => !leavesInput)
const holdsTyping = () => works.some((work) => !work.leavesInput && !work.leavesTyping)

function render() {
  const overlay = $('loading')
  if (!overlay) return
  const work = works.at(-1)
  overlay.classList.toggle('show', !!work)
  overlay.classList.toggle('leaves-input', !holdsInput())
  $('loadCancel').hidden = !work?.cancel
  if (work) $('loadingTxt').textContent = work.text
}

/** Until when keys and presses were held, and letters as well, in the time that events bear. */
let heldUntil = 0
let typingHeldUntil = 0
/** Somebody has pressed where the overlay lies: what comes next isn't for the text that is open. */
let isLeft = false

/** Whether work covers the window. */
export const isBusy = () => works.length > 0

/** Covers the window while work runs. Hand the answer to `hideLoading` when it ends. */
export function showLoading(text?: string, cancel?: () => void, leavesInput = false): Busy {
  const work: Busy = { text: text || '处理中…', cancel, leavesInput }
  if (!isBusy()) isLeft = false
  works.push(work)
  render()
  return work
}

/** Tells how far the work is. Its cancel button stays. */
export function updateLoading(work: Busy, text: string) {
  work.text = text
  render()
}

/** Ends one work; the overlay stays while others run. Without an argument it ends them all. */
export function hideLoading(work?: Busy) {
  if (holdsInput()) heldUntil = performance.now()
  if (holdsTyping()) typingHeldUntil = heldUntil
  works = work ? works.filter((other) => other !== work) : []
  render()
}

/** Long enough for the overlay to appear before work holds the page up, in ms. */
export const PAINT_MS = 30

/**
 * Runs work that holds the page up, under the overlay. A failure is told for `ms` milliseconds,
 * after the words `failed`.
 */
export function runBusy(text: string, run: () => void, failed: string, ms = 4000) {
  const work = showLoading(text)
  setTimeout(() => {
    try {
      run()
    } catch (error) {
      toast(`${failed}：${reason(error)}`, ms, true)
    } finally {
      hideLoading(work)
    }
  }, PAINT_MS)
}

function cancelNewest() {
  const work = works.at(-1)
  const cancel = work?.cancel
  if (!work || !cancel) return
  work.cancel = undefined
  work.text = '正在取消…'
  render()
  try {
    cancel()
  } catch (error) {
    console.error('Cancelling failed', error)
  }
}

/**
 * Whether a key or press is from before the end of a work: what is pressed while the page is held up is
 * heard only afterwards.
 */
const isLate = (event: Event) => event.timeStamp < heldUntil

const typesOn = (event: KeyboardEvent) =>
  !isLeft &&
  event.key !== 'Escape' &&
  !holdsCtrl(event) &&
  (event.target as Element).matches('input, textarea') &&
  !(holdsTyping() || event.timeStamp < typingHeldUntil)

/** What the overlay covers hears no key; Escape presses the overlay's button. */
function holdKey(event: KeyboardEvent) {
  if (!(holdsInput() || isLate(event)) || isForHost(event) || typesOn(event)) return
  take(event, true)
  if (event.key === 'Escape') cancelNewest()
}

/** What the overlay covers hears no press, also when the overlay is gone by now. */
function holdPress(event: Event) {
  take(event, isLate(event) && !holdsInput() && !isForHost(event))
}

export function startBusy() {
  $('loadCancel').addEventListener('click', cancelNewest)
  // Who was typing types on afterwards.
  $('loading').addEventListener('mousedown', (event) => event.preventDefault())
  $('loading').addEventListener('pointerdown', () => {
    isLeft = true
  })
  // Ahead of all others who hear keys and presses.
  window.addEventListener('keydown', holdKey, true)
  for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick', 'contextmenu']) {
    window.addEventListener(type, holdPress, true)
  }
}

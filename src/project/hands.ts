/** Ms after a key that count as typing. */
const TYPING = 1000

let isPressing = false
let lastKey = 0
let wasUsed = false

/** Whether a pause of the program would be felt: in a drag, or while somebody types. */
export function isHandBusy(): boolean {
  return isPressing || Date.now() - lastKey < TYPING
}

/** Whether anybody used the program since this was last asked. */
export function takeUse(): boolean {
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

export function startHands() {
  const options = { capture: true, passive: true }
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'wheel'] as const) {
    window.addEventListener(type, onPointer, options)
  }
  window.addEventListener('keydown', onKey, options)
}

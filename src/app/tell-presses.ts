/**
 * Tells that there is a model, and of each press in it. Runs in its frame, but out of its reach; one platform
 * sends it there as text, so it sees nothing of this module.
 */
export function tellPresses(tell: (isPressed: boolean) => void) {
  const hear = (event: Event) => {
    const isOther =
      event instanceof KeyboardEvent && (event.repeat || !['Enter', ' '].includes(event.key))
    if (event.isTrusted && !isOther) tell(true)
  }
  for (const type of ['pointerdown', 'keydown']) addEventListener(type, hear, true)
  tell(false)
}

/**
 * Hears what is typed into a field of a search, `pause` ms after the last letter. An input method that is
 * composing has no word yet.
 */
export function onWords(field: HTMLInputElement, pause: number, act: (words: string) => void) {
  let waiting: ReturnType<typeof setTimeout> | undefined
  const hear = (event: Event) => {
    clearTimeout(waiting)
    if ((event as InputEvent).isComposing) return
    waiting = setTimeout(() => act(field.value.trim()), pause)
  }
  field.addEventListener('input', hear)
  field.addEventListener('compositionend', hear)
}

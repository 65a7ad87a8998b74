const holder = () => document.getElementById('tolvaneDeck')

/** Whether this document brings a lesson along: then nothing else may open by itself. */
export const carriesLesson = () => !!holder()

/** Hands over the lesson, whose text needn't stay in memory. */
export function takeCarriedText(): string {
  const text = holder()?.textContent ?? ''
  holder()?.replaceChildren()
  return text
}

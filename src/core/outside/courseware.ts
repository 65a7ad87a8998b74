const holder = () => document.getElementById('tolvaneDeck')

/** Whether this document brings a lesson along: then nothing else may open by itself. */
export const carriesLesson = () => !!holder()

/** Hands over the lesson in parts that follow one another. They needn't stay in memory. */
export function takeCarriedText(): string[] {
  const parts = [...(holder()?.children ?? [])].map((part) => part.textContent)
  holder()?.replaceChildren()
  return parts
}

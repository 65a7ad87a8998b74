/** How the file of a lesson begins that is a program, too. It needs no home page. */
export const COURSEWARE_START = '<!DOCTYPE html>\n<html class="no-home"'

const holder = () => document.getElementById('tolvaneDeck')

/** Whether this document brings a lesson along: then nothing else may open by itself. */
export const carriesLesson = () => !!holder()

/** Hands over the lesson in parts that follow one another. They needn't stay in memory. */
export function takeCarriedText(): string[] {
  const parts = [...(holder()?.children ?? [])].map((part) => part.textContent)
  holder()?.replaceChildren()
  return parts
}

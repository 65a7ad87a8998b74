import { isInClass } from '../../core/state/mode'
import { editCount, noteReturn } from './copies'
import { contentSince } from './snapshot'

/*
 * How a class looks at the lesson is edited and undone like all else, but none of it stays. So only what the
 * lesson has then tells whether the class has edited it.
 */

/** The lesson as it was last looked at in this class, and how many edits it had. */
let known: { edits: number; content: object } | undefined

/** Takes back the edits since then if nothing of them stays. Copies that are taken now are known from here on. */
export function settleClass() {
  const edits = editCount()
  if (!known || edits === known.edits) return
  const content = contentSince(known.content)
  if (content === known.content) noteReturn(known.edits)
  known = { edits, content }
}

/** The layer for changes of mode. */
export const withClassEdits =
  <A extends unknown[]>(below: (...args: A) => void) =>
  (...args: A) => {
    settleClass()
    below(...args)
    if (!isInClass()) known = undefined
    else known ??= { edits: editCount(), content: contentSince() }
  }

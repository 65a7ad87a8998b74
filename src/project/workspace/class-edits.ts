import type { OperationLayer } from '../../core/joints/operation'
import { isInClass } from '../../core/state/mode'
import { editCount, noteReturn } from './copies'
import { contentSince } from './snapshot'

/*
 * How a class looks at the lesson is edited and undone like all else, but none of it stays. So only what the
 * lesson has then tells whether the class has edited it.
 */

/** The lesson as the class began, and how many edits it had. */
let begun: { edits: number; content: object } | undefined

/** Takes back the edits of a class of which nothing stays. */
export function settleClass() {
  if (!begun || editCount() === begun.edits) return
  if (contentSince(begun.content) !== begun.content) return
  noteReturn(begun.edits)
  begun.edits = editCount()
}

/** The layer for changes of mode. */
export const withClassEdits: OperationLayer<[], void> = (below) => () => {
  settleClass()
  below()
  if (!isInClass()) begun = undefined
  else begun ??= { edits: editCount(), content: contentSince() }
}

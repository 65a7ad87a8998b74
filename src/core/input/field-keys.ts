import { giveKeysToStage, isField, type KeyLayer } from './input'
import { editsLesson } from './typing'

/**
 * The keys of all fields in ribbon, columns and tool windows. Enter takes what was typed, and Escape leaves
 * the field as a press elsewhere does; the keys after that are for the page. Undo: see `undoesTyping`.
 */
export const fieldKeys: KeyLayer = {
  inFields: true,
  key({ key, target }) {
    if (!isField(target)) return false
    const field = target as Element
    const isTaken = key === 'Enter' && field.matches('input') && editsLesson(field)
    if (!isTaken && key !== 'Escape') return false
    giveKeysToStage()
    return true
  },
}

import { operation } from '../../core/joints/operation'
import { onStage } from '../../core/state/easel'
import { clearAllSel } from '../../mapview/hand/tools'
import type { PageObject } from '../records/objects'
import { isWith } from './groups'

let selected: readonly PageObject[] = []

/** What is selected once the selection that stands has ended. */
let next: readonly PageObject[] = []

/** The selected objects of the page being edited. */
export const selectedObjects = () => selected

/** The one that leads: panels show it, its corners resize. */
export const lessonSel = () => selected.at(-1)

/** What tabs, properties and menu change: all that is selected; of a single group only its leading member. */
export function editedObjects(): readonly PageObject[] {
  const leading = lessonSel()
  return leading && selected.every((object) => isWith(object, leading)) ? [leading] : selected
}

/**
 * Selects these objects and nothing else; the last one leads. Whatever else was selected is so no
 * longer. Objects of a page that isn't shown can't be selected.
 */
export const selectObjects = operation((objects: readonly PageObject[]) => {
  if (!onStage()) return
  const isSame =
    objects.length === selected.length && objects.every((one, i) => one === selected[i])
  if (isSame && objects.length) return
  next = [...new Set(objects)]
  clearAllSel()
})

/** Selects an object that is pressed. One of several that are selected keeps them, and leads. */
export function selectPressed(object: PageObject) {
  const others = selected.filter((other) => other !== object)
  selectObjects(others.length < selected.length ? [...others, object] : [object])
}

/** Whether taps gather objects, as presses with Shift do: boards have no keys. */
let gathers = false

export const isGathering = () => gathers

/** Lets taps gather objects from now on, until the selection ends. */
export function gatherObjects() {
  gathers = true
}

/** Adds an object to what is selected, or takes it away, with its group. */
export function toggleSelected(object: PageObject) {
  const others = selected.filter((other) => !isWith(object, other))
  const goesOn = gathers
  selectObjects(selected.includes(object) ? others : [...others, object])
  // Whoever takes the last one away may go on with others.
  gathers = goesOn
}

/** The wrapper by which page objects join what is selected: the selection changes once, in one step. */
export function clearObjectSel(below: () => void) {
  return () => {
    selected = next
    next = []
    gathers &&= selected.length > 0
    below()
  }
}

import { $, setText } from '../../core/markup/element'
import { editedObjects, lessonSel } from '../../lesson/page/selection'
import { nameOf } from '../../lesson/records/objects'
import { reveal } from '../../mapview/reveal'

/** The wrapper by which the head of the properties tells whose they are. */
export const thenProperties = (below: () => void) => () => {
  below()
  const object = lessonSel()
  if (!object) return
  const { length } = editedObjects()
  setText($('propName'), length > 1 ? `${length} 个对象` : nameOf(object))
  $('propLocked').hidden = !object.locked
}

/** Shows the tab of the ribbon for the selected object, else the column. False without an object. */
export function openStyle(): boolean {
  const object = lessonSel()
  const tab = document.querySelector<HTMLElement>(`.pt-tab[data-selected~="${object?.type}"]`)
  if (tab) tab.click()
  else if (object) reveal($('propBox'))
  return !!object
}

function openColumn() {
  reveal($('propBox'))
  $('propBox').scrollIntoView()
}

/** Shows the tab and the column, too: the tab alone is there since the object was selected. */
export function openLook() {
  openStyle()
  openColumn()
}

/** Shows all that the selected object has: the column, and for pictures their tab, too. */
export function openMore() {
  if (lessonSel()?.type === 'img') openStyle()
  openColumn()
}

/*
 * Fills two elements with the same buttons, one for each entry of the shape library, and opens one
 * of them as a drop. The callback given to fill decides whether a press inserts a shape or changes
 * one. startGallery has to run before openGallery, or the drop has no buttons to show.
 */
import { $, h } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { toggleDrop } from '../../core/windows/drops'
import { closePopup } from '../../core/windows/popup'
import { reveal } from '../../mapview/reveal'
import { changeShape, insertShape, shapeLibrary } from '../../objects/snode/shape-library'

/** Puts a button for each shape of the library into an element. */
function fill(id: string, pick: (key: string) => void) {
  const buttons = Object.entries(shapeLibrary).map(([key, { label, icon: drawing }]) => {
    const take = () => {
      closePopup()
      pick(key)
    }
    const properties = { type: 'button', title: label, onclick: take }
    return h('button', properties, icon(drawing), h('span', {}, label))
  })
  $(id).append(h('h3', {}, '选择一个形状'), h('div', { class: 'shape-gallery' }, ...buttons))
}

/** Opens the gallery below the button of the ribbon. */
export function openGallery() {
  // Looked up at each opening; the button must be in the pane by then.
  const button = document.querySelector<HTMLElement>('.rb-pane [data-act="prepAddShape"]')!
  reveal(button)
  toggleDrop('shapePop', button)
}

export function startGallery() {
  fill('shapePop', insertShape)
  fill('shapeChange', changeShape)
}

/*
 * Shows one model at a time in a dialog and can pass it on to be inserted. `startViewer` must run
 * first; from then on `viewed` holds the model until the dialog closes.
 */
import { $, setText } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { type Model, nameOfModel } from './model'
import { modelBox } from './model-box'

let dialog: MarkedDialog
let stage: HTMLElement
let title: HTMLElement
let viewed: Model | undefined

/** Shows a model by itself, in the whole window. */
export function viewModel(model: Model) {
  viewed = model
  setText(title, nameOfModel(model))
  stage.replaceChildren(modelBox(model))
  dialog.open()
}

export function startViewer(insert: (model: Model) => void) {
  stage = $('mwStage')
  title = $('mwViewName')
  $('mwViewInsert').addEventListener('click', () => {
    // Read before closing, which clears `viewed`; otherwise there would be nothing left to insert.
    const model = viewed
    dialog.close()
    if (model) insert(model)
  })
  const closed = () => {
    viewed = undefined
    stage.replaceChildren()
  }
  dialog = markedDialog('modelView', { closeButton: 'mwViewBack', closed })
}

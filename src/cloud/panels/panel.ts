import { on } from '../../core/joints/announce'
import { user } from '../../core/outside/server'
import { afterClass } from '../../core/state/audience'
import {
  type DialogOptions,
  type MarkedDialog,
  markedDialog,
} from '../../core/windows/marked-dialog'

/*
 * The cloud's panels are made by `makePanel`, their forms by `onSend`. What opens or closes by itself goes
 * through `afterClass`, so that no class sees it, and what is held of a user is forgotten by
 * `whenUserLeaves`.
 */

interface Options extends Pick<DialogOptions, 'besideCancels' | 'closed'> {
  /** It shows what belongs to the user: it closes when the sign-in ends. */
  isPersonal?: boolean
}

export type Panel = MarkedDialog

/** Enter sends the form that is being filled in. */
function sendForm() {
  document.activeElement?.closest('form')?.requestSubmit()
}

/** Makes a dialog of the markup with this id, in which Enter sends the form. */
export function makePanel(id: string, { isPersonal, ...options }: Options = {}): Panel {
  const panel = markedDialog(id, { ...options, confirm: sendForm, staysInPage: true })
  let before = user()
  on('user', () => {
    const hasEnded = before && !user()
    before = user()
    if (isPersonal && hasEnded) afterClass(() => user() || panel.close())
  })
  return panel
}

import { $ } from '../markup/element'
import { openDialog, topLayer, type Ways } from './dialogs'
import { floatingWindow } from './windows'

export interface DialogOptions extends Omit<Ways, 'cancel'> {
  /** The id of its button that closes it, if it has one. */
  closeButton?: string
  /** With a name the place of a `window` outlives the program. */
  name?: string
  /** Code works in it while it is closed, too: it then lies in its hidden place in the markup. */
  staysInPage?: boolean
  /** It was closed, by whomever. */
  closed?(): void
}

export interface MarkedDialog {
  box: HTMLElement
  isOpen(): boolean
  /** Shows it on top of all others, with the focus on this element. */
  open(focus?: HTMLElement): void
  close(): void
}

/**
 * Makes a dialog of the markup with this id, which keeps what was typed. It lies in the page only
 * while it is open. A `window` comes back where the user has left it.
 */
export function markedDialog(id: string, options: DialogOptions = {}): MarkedDialog {
  const { closeButton, name, staysInPage, closed, ...ways } = options
  const box = $(id)
  const home = staysInPage ? box.parentElement : null
  let end: (() => void) | undefined
  const close = () => {
    if (!end) return
    end()
    end = undefined
    home?.append(box)
    closed?.()
  }
  if (closeButton) $(closeButton).addEventListener('click', close)
  const floating = box.matches('.window') ? floatingWindow(box, { name, closed: close }) : undefined
  const cancel = () => {
    if (!floating?.shrink()) close()
  }
  if (!home) box.remove()
  box.hidden = false
  return {
    box,
    isOpen: () => !!end,
    open(focus) {
      if (end && topLayer() === box.parentElement) return
      end?.()
      end = openDialog(box, { ...ways, cancel }, focus)
    },
    close,
  }
}

import { openDialog } from '../../core/dialogs'
import { $ } from '../../core/element'

export interface MarkedDialog {
  box: HTMLElement
  open(focus?: HTMLElement): void
  close(): void
}

/**
 * Makes a dialog of the markup with this id, which lies in the page only while it is open. The
 * buttons close it; `closed` hears of every way.
 */
export function markedDialog(
  id: string,
  closeButton: string,
  options: { besideCancels?: boolean; closed?(): void } = {},
): MarkedDialog {
  const box = $(id)
  let end: (() => void) | undefined
  const close = () => {
    if (!end) return
    end()
    end = undefined
    options.closed?.()
  }
  $(closeButton).addEventListener('click', close)
  box.remove()
  box.hidden = false
  return {
    box,
    open(focus) {
      end ??= openDialog(box, { cancel: close, besideCancels: options.besideCancels }, focus)
    },
    close,
  }
}

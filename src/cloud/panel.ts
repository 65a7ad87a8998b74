import { on } from '../core/announce'
import { afterClass } from '../core/audience'
import { openDialog, topLayer } from '../core/dialogs'
import { $ } from '../core/element'
import { user } from '../core/server'
import { floatingWindow } from '../core/windows'

interface Options {
  /** It shows what belongs to the user: it closes when the sign-in ends. */
  isPersonal?: boolean
  /** A press beside it closes it, too. */
  besideCloses?: boolean
  /** It was closed, by whomever. */
  closed?(): void
}

export interface Panel {
  box: HTMLElement
  isOpen(): boolean
  /** Shows it on top of all others. */
  open(focus?: HTMLElement): void
  close(): void
}

/** Enter sends the form that is being filled in. */
function sendForm() {
  document.activeElement?.closest('form')?.requestSubmit()
}

/**
 * Makes a panel of the markup with this id, a `window` or a `dialog`. It lies over the program while
 * it is open, and keeps what was typed. A window comes back where the user has left it.
 */
export function makePanel(id: string, { isPersonal, besideCloses, closed }: Options = {}): Panel {
  const box = $(id)
  const home = box.parentElement!
  let end: (() => void) | undefined
  const close = () => {
    if (!end) return
    end()
    end = undefined
    home.append(box)
    closed?.()
  }
  if (box.matches('.window')) floatingWindow(box, { closed: close })
  let before = user()
  on('user', () => {
    const hasEnded = before && !user()
    before = user()
    if (isPersonal && hasEnded) afterClass(() => user() || close())
  })
  return {
    box,
    isOpen: () => !!end,
    open(focus) {
      if (end && topLayer() === box.parentElement) return
      end?.()
      const ways = { confirm: sendForm, cancel: close, besideCancels: besideCloses }
      end = openDialog(box, ways, focus)
    },
    close,
  }
}

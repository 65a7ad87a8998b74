/*
 * Shows the version dialog and draws whatever state it is given, without knowing how versions are
 * checked or updates are made. The dialog is built once, at the first opening, and kept for later
 * ones; drawing before that does nothing. `close` is set only while the dialog is open, and tells
 * an open dialog from a closed one.
 */
import checkSvg from 'lucide-static/icons/circle-check.svg?raw'
import closeSvg from 'lucide-static/icons/x.svg?raw'
import { h, setText } from '../core/markup/element'
import { icon, iconButton } from '../core/markup/markup'
import { openDialog } from '../core/windows/dialogs'

/** What the dialog says about the newest version, and what can be done about it. */
export interface VersionView {
  /**
   * Becomes the class of the state area; `good` also puts a check mark before each line.
   */
  tone?: 'muted' | 'good' | 'error'
  title?: string
  lines: string[]
  isBusy?: boolean
  /** Nothing can be asked meanwhile. */
  isLocked?: boolean
  canWait?: boolean
  /**
   * Without `run` the button is shown but can't be pressed, as during a download.
   */
  go?: { label: string; run?: () => void }
}

interface Facts {
  version: string
  released: string
}

let close: (() => void) | undefined

/**
 * Clearing `close` is what lets the next opening show the dialog again.
 */
const hide = () => {
  close?.()
  close = undefined
}

const button = (id: string, kind: string, label: string, onclick: () => void) =>
  h('button', { type: 'button', id, class: kind, onclick }, label)

function build(check: () => void) {
  const state = h('div', { id: 'verState', 'aria-live': 'polite' })
  const badge = h('span', { id: 'verBadge', class: 'badge' })
  const cross = iconButton('关闭', closeSvg, { id: 'verClose', onclick: hide })
  const [current, released] = [h('dd', { id: 'verCur' }), h('dd', { id: 'verRel' })]
  const later = button('verLater', 'btn', '稍后再说', hide)
  const go = button('verGo', 'btn primary', '立即更新', () => run?.())
  const again = button('verCheck', 'btn', '检查更新', check)
  // The button reads this at the moment of the press, so one lasting button can carry out a
  // different action after each drawing.
  let run: (() => void) | undefined

  const box = h(
    'div',
    { id: 'verMask', class: 'dialog', role: 'dialog', 'aria-modal': 'true', 'aria-label': '版本' },
    h('h2', { class: 'dialog-head' }, 'Tolvane', badge, cross),
    h(
      'dl',
      { class: 'facts' },
      h('dt', {}, '当前版本'),
      current,
      h('dt', {}, '发布日期'),
      released,
    ),
    state,
    h('div', { class: 'dialog-foot' }, again, later, go),
  )

  return {
    box,
    again,
    render(view: VersionView, { version, released: date }: Facts) {
      setText(badge, `v${version}`)
      setText(current, `v${version}`)
      setText(released, date || '—')
      const ring = view.isBusy && h('span', { class: 'busy-ring' })
      const title = view.title && h('b', {}, view.title)
      const lines = view.lines.map((line) =>
        h('p', {}, view.tone === 'good' && icon(checkSvg), line),
      )
      // Parts that don't apply are `false` or `undefined` here, and `replaceChildren` would write
      // them out as text.
      state.replaceChildren(...[ring, title, ...lines].filter((part) => part instanceof Node))
      state.className = view.tone ?? ''
      again.disabled = !!view.isLocked
      later.hidden = !view.canWait
      go.hidden = !view.go
      go.disabled = !view.go?.run
      setText(go, view.go?.label ?? '')
      // Set even when the view has no action, so that the one of an earlier view can't be run.
      run = view.go?.run
    },
  }
}

let dialog: ReturnType<typeof build> | undefined

/** Shows the dialog; `check` is what its button "检查更新" does. */
export function openVersionDialog(check: () => void) {
  // Only the `check` of the first call is bound to the button; later calls reuse the dialog as
  // built.
  dialog ??= build(check)
  // A second call while the dialog is open leaves it as it is instead of opening it twice.
  close ??= openDialog(
    dialog.box,
    { confirm: hide, cancel: hide, besideCancels: true },
    dialog.again,
  )
}

export function renderVersion(view: VersionView, facts: Facts) {
  dialog?.render(view, facts)
}

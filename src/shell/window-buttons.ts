/** Top rows that drag the window. A double press on their empty part maximises it. */
const TOP_ROWS = '.hm-head, #pptTabs, .pt-tabs, .mw-head'

/**
 * Binds the buttons of the frameless desktop window. A browser has its own, and so has a host that
 * offers no window control. The document's head shows them, before the program runs.
 */
export function startWindowButtons() {
  const host = window.Tolvane
  if (!host?.isDesktop || typeof host.winControl !== 'function') return
  document.addEventListener('click', (event) => {
    const button = (event.target as Element).closest<HTMLElement>('.mb-win [data-win]')
    if (button) host.winControl(button.dataset.win as 'min' | 'max' | 'close')
  })
  document.addEventListener('dblclick', (event) => {
    const target = event.target as Element
    if (target.matches(TOP_ROWS)) host.winControl('max')
  })
  host.onWinState?.((isMaximized) => document.body.classList.toggle('win-max', isMaximized))
}

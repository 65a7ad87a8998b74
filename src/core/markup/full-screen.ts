export function isFullScreen(): boolean {
  return !!document.fullscreenElement
}

/** Puts the whole workbench into full screen, or takes it back. A refusal is ignored. */
export function toggleFullScreen() {
  const asked = isFullScreen()
    ? document.exitFullscreen()
    : document.documentElement.requestFullscreen()
  asked.catch(() => {})
}

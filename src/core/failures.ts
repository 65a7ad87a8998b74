import { hideLoading } from './busy'
import { reason, toast } from './messages'

/** The last resort: nobody is left behind a busy overlay, and a failure is said aloud. */
export function startFailures() {
  window.addEventListener('error', ({ error }) => {
    // The browser also tells here that it measures a box one frame later: nothing has failed.
    if (!error) return
    hideLoading()
    console.error(error)
    toast(`运行出错：${reason(error)}`, 9000, true)
  })
  window.addEventListener('unhandledrejection', (event) => {
    hideLoading()
    console.error('Unhandled rejection', event.reason)
  })
}

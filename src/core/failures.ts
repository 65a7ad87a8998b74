import { hideLoading } from './busy'
import { reason, toast } from './messages'

/** The browser tells that it lays out the rest in the next frame: no failure. */
const isLateLayout = ({ error, message }: ErrorEvent) =>
  !error && message.startsWith('ResizeObserver')

/** The last resort: nobody is left behind a busy overlay, and a failure is said aloud. */
export function startFailures() {
  window.addEventListener('error', (event) => {
    if (isLateLayout(event)) return
    hideLoading()
    console.error(event.error ?? event.message)
    toast(`运行出错：${reason(event.error ?? event.message)}`, 9000, true)
  })
  window.addEventListener('unhandledrejection', (event) => {
    hideLoading()
    console.error('Unhandled rejection', event.reason)
  })
}

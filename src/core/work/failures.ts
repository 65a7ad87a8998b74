import { reason, toast } from '../windows/messages'
import { hideLoading } from './busy'

/** The browser tells that it lays out the rest in the next frame: no failure. */
const isLateLayout = ({ error, message }: ErrorEvent) =>
  !error && message.startsWith('ResizeObserver')

const WHAT_TO_DO = '这一步没有完成。请先保存（Ctrl+S），再试一次；还不行就重新打开软件'

/** The last resort: nobody is left behind a busy overlay, and a failure is said aloud. */
export function startFailures() {
  window.addEventListener('error', (event) => {
    if (isLateLayout(event)) return
    hideLoading()
    const error = event.error ?? event.message
    console.error(error)
    toast(`运行出错：${reason(error, WHAT_TO_DO)}`, 9000, true)
  })
  window.addEventListener('unhandledrejection', (event) => {
    hideLoading()
    console.error('Unhandled rejection', event.reason)
  })
}

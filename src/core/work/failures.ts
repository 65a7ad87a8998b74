import { reason, toast } from '../windows/messages'
import { hideLoading } from './busy'

/** The browser tells that it lays out the rest in the next frame: no failure. */
const isLateLayout = ({ error, message }: ErrorEvent) =>
  !error && message.startsWith('ResizeObserver')

const WHAT_TO_DO = '这一步没有完成。请先保存（Ctrl+S），再试一次；还不行就重新打开软件'

/** What the browser says is English, and helps nobody in front of a class. */
function wordsFor(error: unknown): string {
  const why = reason(error)
  return /\p{Script=Han}/u.test(why) ? why : WHAT_TO_DO
}

/** The last resort: nobody is left behind a busy overlay, and a failure is said aloud. */
export function startFailures() {
  window.addEventListener('error', (event) => {
    if (isLateLayout(event)) return
    hideLoading()
    console.error(event.error ?? event.message)
    toast(`运行出错：${wordsFor(event.error ?? event.message)}`, 9000, true)
  })
  window.addEventListener('unhandledrejection', (event) => {
    hideLoading()
    console.error('Unhandled rejection', event.reason)
  })
}

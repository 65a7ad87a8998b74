import type { CDPSession, Page } from 'playwright-core'

export type OpenHandler = (details: { url: string }) => { action: 'allow' | 'deny' }

/** Asks about each window that the page or a frame in it opens, and closes those that are refused. */
export async function guardWindows(page: Page, pageSession: CDPSession, answer: OpenHandler) {
  const browser = await page.context().browser()!.newBrowserCDPSession()
  const { targetInfo: own } = await pageSession.send('Target.getTargetInfo')
  const asked: string[] = []
  const unknown = new Set<string>()
  const decide = (targetId: string, url: string) => {
    if (answer({ url }).action === 'allow') return
    browser.send('Target.closeTarget', { targetId }).catch(() => {})
  }
  pageSession.on('Page.windowOpen', ({ url, userGesture }) => {
    // Without a press the browser opens nothing.
    if (userGesture) asked.push(url)
  })
  browser.on('Target.targetCreated', ({ targetInfo: { targetId, openerId } }) => {
    if (openerId !== own.targetId) return
    const url = asked.shift()
    if (url === undefined) unknown.add(targetId)
    else decide(targetId, url)
  })
  // Frames with pages from elsewhere don't tell what they ask for: it shows as the window loads.
  browser.on('Target.targetInfoChanged', ({ targetInfo: { targetId, url } }) => {
    if (url && unknown.delete(targetId)) decide(targetId, url)
  })
  await browser.send('Target.setDiscoverTargets', { discover: true })
}

import { spawn } from 'node:child_process'
import type { CDPSession } from 'playwright-core'

const OPENERS: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  win32: ['explorer.exe'],
  darwin: ['open'],
}

/** Has the system open a file or an address. */
export function openOutside(target: string): Promise<void> {
  const [command, ...args] = OPENERS[process.platform] ?? ['xdg-open']
  return new Promise((resolve, reject) => {
    spawn(command, [...args, target], { detached: true, stdio: 'ignore' })
      .on('error', reject)
      .on('spawn', resolve)
      .unref()
  })
}

/** Where frames are sent in place of a mail address; nothing is there. What was asked for follows. */
export const MAIL = 'https://mail.invalid/?'

/** Holds back the mail addresses that a frame goes to, and tells of them. */
export async function holdMail(cdp: CDPSession, tell: (address: string) => void) {
  cdp.on('Fetch.requestPaused', ({ requestId, request }) => {
    tell(decodeURIComponent(request.url.slice(MAIL.length)))
    // The frame stays as it is.
    cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(() => {})
  })
  await cdp.send('Fetch.enable', { patterns: [{ urlPattern: `${MAIL}*` }] })
}

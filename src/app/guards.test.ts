import type { WebContents } from 'electron'
import { expect, test, vi } from 'vitest'
import { guardDevices, guardNavigation } from './guards'

/**
 * Mocks are moved above the imports, so a list that their factory uses has to be hoisted with
 * them.
 */
const opened = vi.hoisted((): string[] => [])
vi.mock('electron', () => ({
  ipcMain: { on() {} },
  shell: { openExternal: async (url: string) => void opened.push(url) },
}))

/** The window as far as its guards see it, with what they tell the platform. */
function newWindow() {
  // Holds one handler for a name; a second registration under the same name would replace the
  // first.
  const heard: Record<string, (...args: never[]) => unknown> = {}
  const hear = (name: string) => (handler: (...args: never[]) => unknown) => (heard[name] = handler)
  const contents = {
    session: {
      setPermissionCheckHandler: hear('check'),
      setPermissionRequestHandler: hear('request'),
    },
    setWindowOpenHandler: hear('open'),
    on: (name: string, handler: () => void) => hear(name)(handler),
  } as unknown as WebContents
  guardDevices(contents)
  guardNavigation(contents, () => {})
  const call = (name: string, ...args: unknown[]) => heard[name](...(args as never[]))
  return { contents, call }
}

test('devices are for the document, and its only other window is one to print from', () => {
  const { contents, call } = newWindow()
  const other = {}
  // Each row gives who asks, whether from its main frame, for what, and the verdict. A frame of
  // the document may go fullscreen, while another window may not even from its main frame. The
  // mail address is of an allowed kind, yet it is refused because no press came before it.
  for (const [asking, isMainFrame, permission, isGiven] of [
    [contents, true, 'media', true],
    [contents, false, 'media', false],
    [contents, false, 'fullscreen', true],
    [contents, false, 'openExternal', false],
    [other, true, 'media', false],
    [other, true, 'fullscreen', false],
  ] as const) {
    const details = { isMainFrame, externalURL: 'mailto:a@b.example' }
    const answer = vi.fn()
    call('request', asking, permission, answer, details)
    // The permission stands beside the verdict so that a failure names its row.
    expect([permission, answer.mock.lastCall]).toEqual([permission, [isGiven]])
    // The check returns its verdict while the request hands it to a callback; both must agree.
    expect(call('check', asking, permission, '', details)).toBe(isGiven)
  }

  // An address never gets a window here, and without a press it isn't opened outside either.
  expect(call('open', { url: 'https://frame.example/' })).toEqual({ action: 'deny' })
  expect(opened).toEqual([])
  expect(call('open', { url: 'about:blank' })).toMatchObject({ action: 'allow' })
  // A missing opener counts as a frame: its parent is undefined, not null, so the window is
  // destroyed.
  for (const [opener, isKept] of [
    [{ parent: null }, true],
    [{ parent: {} }, false],
    [null, false],
  ] as const) {
    const [show, destroy] = [vi.fn(), vi.fn()]
    const webContents = { opener, on() {}, setWindowOpenHandler() {} }
    call('did-create-window', { webContents, show, destroy })
    expect([show, destroy].map(({ mock }) => mock.calls.length)).toEqual(isKept ? [1, 0] : [0, 1])
  }
})

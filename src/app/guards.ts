import { type BrowserWindow, shell, type WebContents } from 'electron'
import { logError } from './log'
import { takePress } from './presses'

const isForOthers = (url: string) => /^(https?|mailto|tel):/i.test(url)

/** Web, mail and phone addresses open in their own programs. */
export function openOutside(address: unknown) {
  const url = String(address)
  if (isForOthers(url)) shell.openExternal(url).catch((error) => logError('openExternal', error))
}

/** The document prints from a blank window, which stays blank for all others. */
function guardPrint(print: BrowserWindow) {
  const { webContents } = print
  // Frames have a parent: a model would go on to any site from there.
  if (webContents.opener?.parent !== null) return print.destroy()
  webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  webContents.on('will-navigate', (event) => event.preventDefault())
  print.show()
}

/**
 * The document stays where it is, and asks over the bridge for what opens outside. So all that wants a window
 * with an address is a model.
 */
export function guardNavigation(webContents: WebContents, onReload: () => void) {
  webContents.setWindowOpenHandler(({ url }) => {
    if (url && url !== 'about:blank') {
      if (takePress()) openOutside(url)
      return { action: 'deny' }
    }
    const print = { width: 1100, height: 800, autoHideMenuBar: true, show: false }
    return { action: 'allow', overrideBrowserWindowOptions: print }
  })
  webContents.on('did-create-window', guardPrint)
  webContents.on('will-navigate', (event, url) => {
    const isReload = url.split('#')[0] === webContents.getURL().split('#')[0]
    if (isReload) return onReload()
    event.preventDefault()
    openOutside(url)
  })
}

/**
 * What a frame with a page from elsewhere may do; the platform would allow it everything. Of files
 * it never tells who asks, but only the document can: the user must choose them.
 */
const FRAMES_MAY = ['fullscreen', 'pointerLock', 'fileSystem']

/** Camera, clipboard and the like are for the document alone. */
export function guardDevices(webContents: WebContents) {
  const { session } = webContents
  /** Of some questions the platform doesn't tell which window has them. */
  const isAllowed = (asking: WebContents | null, permission: string, isMainFrame: boolean) =>
    (asking ?? webContents) === webContents && (isMainFrame || FRAMES_MAY.includes(permission))
  session.setPermissionCheckHandler((asking, permission, _origin, { isMainFrame }) =>
    isAllowed(asking, permission, isMainFrame),
  )
  session.setPermissionRequestHandler((asking, permission, answer, details) => {
    const { isMainFrame } = details
    if (permission !== 'openExternal') return answer(isAllowed(asking, permission, isMainFrame))
    const { externalURL = '' } = details as Electron.OpenExternalPermissionRequest
    answer(isForOthers(externalURL) && takePress())
  })
}

import { ipcMain, type WebContents, type WebFrameMain } from 'electron'
import { logError } from './log'

/** So long a model may work on what it was pressed for, in ms. */
const LONGEST = 10_000

/** The last press in a model, until something came of it. */
let last: { frame: number; at: number } | undefined

/** Names of models, by the numbers of their frames. */
const names = new Map<number, string>()

/** The number of the frame of the whole model, which may hold frames of its own. */
const modelOf = ({ parent, frameTreeNodeId }: WebFrameMain): number =>
  parent?.parent ? modelOf(parent) : frameTreeNodeId

/**
 * Whether somebody has just pressed a model: this one, or any where the platform doesn't tell which one asks.
 * Each press lets one thing through, a file or an address.
 */
export function takePress(frame?: WebFrameMain): boolean {
  const press = last
  if (!press || performance.now() - press.at > LONGEST) return false
  if (frame && modelOf(frame) !== press.frame) return false
  last = undefined
  return true
}

export const nameOfModel = (frame: WebFrameMain) => names.get(modelOf(frame)) || '模型'

/** The document gives its frames their titles. What the model calls itself could mislead. */
async function askName({ mainFrame }: WebContents, frame: number) {
  const index = mainFrame.frames.findIndex((one) => one.frameTreeNodeId === frame)
  const frames = "[...document.querySelectorAll('iframe')]"
  const title = `${frames}.find((one) => one.contentWindow === window[${index}])?.title ?? ''`
  names.set(frame, String(await mainFrame.executeJavaScript(title)))
}

export function hearPresses() {
  ipcMain.on('tol-model', ({ sender, senderFrame }, isPressed) => {
    if (!senderFrame?.parent) return
    const frame = modelOf(senderFrame)
    if (isPressed) last = { frame, at: performance.now() }
    else askName(sender, frame).catch((error) => logError('askName', error))
  })
}

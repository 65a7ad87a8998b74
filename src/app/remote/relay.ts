/*
 * Carries questions from phones to the document in the main window and its answers back. Each
 * question waits under an id until the document answers, the time runs out or the remote control
 * is stopped. The server is made at the first start and used again afterwards.
 */
import { randomInt } from 'node:crypto'
import type { RemoteInfo } from '../bridge-types'
import { HOST_FOLDER, mainWindow, tellDocument } from '../window'
import type { RemoteAnswer } from './routes'
import { createRemoteServer } from './server'

const ANSWER_LIMIT = 55000

/** Questions that the document has not answered yet, by id. */
const remotePending = new Map<string, (answer: RemoteAnswer) => void>()

let remote: ReturnType<typeof createRemoteServer> | undefined

function askDocument(text: string): Promise<RemoteAnswer> {
  const window = mainWindow()
  if (!window) return Promise.reject(new Error('电脑端窗口已关闭'))
  return new Promise((resolve) => {
    const id = `r${Date.now().toString(36)}${randomInt(1000)}`
    const late = { html: '电脑那边还没算完，请稍后再问一次。', note: 'timeout' }
    const timer = setTimeout(() => answer(id, late), ANSWER_LIMIT)
    // Registered before the document is told, so that even a quick answer finds it. Whichever
    // answer comes first removes the entry.
    remotePending.set(id, (given) => {
      clearTimeout(timer)
      remotePending.delete(id)
      resolve(given)
    })
    tellDocument('tol-remote-ask', { id, text })
    if (window.isMinimized()) window.restore()
  })
}

function answer(id: string, given: RemoteAnswer) {
  // An answer that comes late or twice finds no entry and is dropped.
  remotePending.get(id)?.(given)
}

export function remoteAnswer(given: Partial<RemoteAnswer & { id: string }> = {}) {
  const { id = '', html = '', note = '' } = given
  answer(String(id), { html: String(html), note: String(note) })
}

export function remoteStart(): Promise<RemoteInfo> {
  remote ??= createRemoteServer({ root: HOST_FOLDER, onAsk: askDocument })
  return remote.start()
}

export const remoteInfo = (): Partial<RemoteInfo> => remote?.info() ?? { ok: false }

export async function remoteStop(): Promise<{ ok: true }> {
  // Waiting questions are answered before the server stops. The ids are copied first, since
  // answering deletes from the map.
  for (const id of [...remotePending.keys()]) answer(id, { html: '遥控已关闭', note: 'closed' })
  return remote?.stop() ?? { ok: true }
}

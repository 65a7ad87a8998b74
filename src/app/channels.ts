/*
 * Connects the messages of the page to the functions that carry them out. Two tables map channel
 * names to handlers, and a single function registers both with the platform. A message first has
 * to pass the check of its sender, and only then does a handler see its payload. What a handler of
 * the first table returns goes back to the page.
 */
import { ipcMain } from 'electron'
import {
  beginReading,
  beginWriting,
  chooseLessonPlace,
  chooseProjectFile,
  chooseProjectPlace,
  chosen,
  openPort,
  putIntoField,
  read,
  saveLesson,
  write,
} from './files'
import { openOutside } from './guards'
import { hotAllow, hotCheckNow, hotInfo, hotReport } from './hot-update'
import { netBytes, netText } from './network'
import { remoteAnswer, remoteInfo, remoteStart, remoteStop } from './remote/relay'
import { readSecret, writeSecret } from './secrets'
import { reportWindow } from './self-test/report'
import { controlWindow, mainWindow } from './window'

/**
 * A parameter of type never lets handlers with different payloads share one table. The compiler
 * therefore checks no payload, so a handler must cope with whatever arrives.
 */
type Handler = (payload: never) => unknown

/** What the document may ask for, and gets an answer to. */
const requests: Record<string, Handler> = {
  'tol-net-text': netText,
  'tol-net-b64': netBytes,
  'tol-proj-place': chooseProjectPlace,
  'tol-lesson-place': chooseLessonPlace,
  'tol-proj-file': chooseProjectFile,
  'tol-proj-dropped': chosen,
  'tol-proj-read': beginReading,
  'tol-proj-put': putIntoField,
  'tol-proj-write': beginWriting,
  'tol-read-piece': read,
  'tol-write-piece': write,
  'tol-write-port': openPort,
  'tol-save-text': saveLesson,
  'tol-remote-start': remoteStart,
  'tol-remote-stop': remoteStop,
  'tol-remote-info': remoteInfo,
  'tol-hot-info': hotInfo,
  'tol-hot-check': hotCheckNow,
  'tol-secret-read': readSecret,
  'tol-secret-write': writeSecret,
}

/** What it may tell, without an answer. */
const notices: Record<string, Handler> = {
  'tol-win': (act) => {
    controlWindow(act)
    reportWindow(act)
  },
  'tol-open': openOutside,
  'tol-remote-answer': remoteAnswer,
  'tol-hot-base': hotReport,
  'tol-hot-allow': hotAllow,
}

/** Only the main window's page speaks for the user; frames and other windows don't. */
function isOwn(event: Electron.IpcMainEvent | Electron.IpcMainInvokeEvent): boolean {
  // Without a main window the right side is undefined, which no sender equals, so the message is
  // refused.
  const isPage = event.sender === mainWindow()?.webContents
  // Only a top frame has null as its parent. A sender frame that is gone gives undefined and is
  // refused too.
  return isPage && event.senderFrame?.parent === null
}

/**
 * To be called once: the platform throws when a channel gets a second handler.
 */
export function startChannels() {
  for (const [channel, answer] of Object.entries(requests)) {
    ipcMain.handle(channel, (event, payload) => {
      // The error rejects the promise that the page waits on.
      if (!isOwn(event)) throw new Error('Refused')
      return answer(payload as never)
    })
  }
  // Notices from elsewhere are dropped silently, since nobody waits for an answer.
  for (const [channel, hear] of Object.entries(notices)) {
    ipcMain.on(channel, (event, payload) => isOwn(event) && hear(payload as never))
  }
}

/*
 * Keeps one handler per channel, the last one registered, and calls it on request.
 */
import { EventEmitter } from 'node:events'

type Handler = (event: object, payload: unknown) => unknown

const handlers = new Map<string, Handler>()

class IpcMain extends EventEmitter {
  handle(channel: string, handler: Handler) {
    handlers.set(channel, handler)
  }
}

export const ipcMain = new IpcMain()

/**
 * Being async, it rejects when no handler exists or the handler throws.
 */
export async function handle(channel: string, event: object, payload: unknown) {
  const handler = handlers.get(channel)
  if (!handler) throw new Error(`Nothing answers ${channel}`)
  return handler(event, payload)
}

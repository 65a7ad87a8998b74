/*
 * Keeps named secrets in a JSON file of base64 texts, each encrypted on its own, or in memory when
 * the encryption can't be relied on. Reading looks in memory first, and answers an empty string
 * for whatever is missing or can't be decrypted. Writing an empty secret removes the entry.
 */
import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app, safeStorage } from 'electron'

/** Secrets by name, encrypted by the platform for this user. Without encryption: memory only. */
const memory = new Map<string, string>()

const place = () => join(app.getPath('userData'), 'secrets.json')

function stored(): Record<string, string> {
  try {
    return JSON.parse(readFileSync(place(), 'utf8'))
  } catch {
    return {}
  }
}

/** On Linux the platform may fall back to a built-in password, which protects nothing. */
function isProtected(): boolean {
  if (!safeStorage.isEncryptionAvailable()) return false
  return process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text'
}

export function readSecret(name: unknown): string {
  const key = String(name)
  const held = memory.get(key)
  if (held !== undefined || !isProtected()) return held ?? ''
  try {
    // An unknown name makes Buffer.from throw on undefined, which ends as an empty string like a
    // failed decryption.
    return safeStorage.decryptString(Buffer.from(stored()[key], 'base64'))
  } catch {
    return ''
  }
}

export function writeSecret(asked: { name?: unknown; secret?: unknown }) {
  const name = String(asked.name ?? '')
  const secret = String(asked.secret ?? '')
  if (!isProtected()) {
    if (secret) memory.set(name, secret)
    else memory.delete(name)
    return { ok: true, lasting: false }
  }
  try {
    const { [name]: _old, ...others } = stored()
    const entry = secret ? { [name]: safeStorage.encryptString(secret).toString('base64') } : {}
    // Written beside the real file and then renamed over it, so an interrupted write leaves the
    // earlier secrets whole.
    const half = `${place()}.new`
    writeFileSync(half, JSON.stringify({ ...others, ...entry }), { mode: 0o600 })
    renameSync(half, place())
    return { ok: true, lasting: true }
  } catch {
    return { ok: false, lasting: false }
  }
}

import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from 'electron'

/** What the host remembers between its runs. */
interface HostState {
  /** Project files that the user opened, saved or was handed, newest first. */
  files: string[]
  /** The user switched updates of the interface off. */
  updatesOff: boolean
}

const place = () => join(app.getPath('userData'), 'host.json')

export function hostState(): HostState {
  try {
    const stored = JSON.parse(readFileSync(place(), 'utf8'))
    const files = Array.isArray(stored.files) ? stored.files.map(String) : []
    return { files, updatesOff: stored.updatesOff === true }
  } catch {
    return { files: [], updatesOff: false }
  }
}

export function rememberState(change: Partial<HostState>) {
  mkdirSync(app.getPath('userData'), { recursive: true })
  const half = `${place()}.new`
  writeFileSync(half, JSON.stringify({ ...hostState(), ...change }))
  renameSync(half, place())
}

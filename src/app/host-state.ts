import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from 'electron'

/** What the host remembers between its runs. */
interface HostState {
  /** Project files that the user opened, saved or was handed, newest first. */
  files: string[]
  /** The user switched updates of the interface off. */
  updatesOff: boolean
  /** A downloaded interface that hasn't run so far, by its digest, and in how many starts it was tried. */
  trial?: { rev: string; starts: number }
}

const place = () => join(app.getPath('userData'), 'host.json')

function stored(): HostState {
  try {
    const found = JSON.parse(readFileSync(place(), 'utf8'))
    const files = Array.isArray(found.files) ? found.files.map(String) : []
    const { rev, starts } = found.trial ?? {}
    const trial = rev ? { rev: String(rev), starts: Number(starts) || 0 } : undefined
    return { files, updatesOff: found.updatesOff === true, trial }
  } catch {
    return { files: [], updatesOff: false }
  }
}

/** Holds for this run also when it can't be written: with a full disk, a lesson must get onto a stick. */
let state: HostState | undefined

export function hostState(): HostState {
  state ??= stored()
  return state
}

export function rememberState(change: Partial<HostState>) {
  state = { ...hostState(), ...change }
  mkdirSync(app.getPath('userData'), { recursive: true })
  const half = `${place()}.new`
  writeFileSync(half, JSON.stringify(state))
  renameSync(half, place())
}

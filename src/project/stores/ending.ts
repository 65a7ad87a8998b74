import { promisifyRequest } from 'idb-keyval'
import { keep, kept } from '../../core/basics/keep'
import { ownName } from '../../core/outside/edition'
import { b64F32, f32B64 } from '../records/samples-text'
import { isBound, type ProjectFile } from '../workspace/current'
import { aboutKey, ownSlot, SLOTS } from './own-slot'
import { endings, type Stores, writeDb } from './store'

/*
 * A document that ends writes its workspace twice: as a text, which the browser always has before the
 * document is gone, and into a database, since texts may only take a few megabytes. On a busy computer
 * the browser now and then drops what a closed tab wrote into a database. So the text always has the records,
 * and of the heavy parts as many as fit in.
 */

/** What the next start puts into the database, and under which key. */
export type Entry = [key: string, value: unknown]

const textKey = (slot: string) => ownName(`tolvane.ended ${slot}`)

/** Letters that the browser keeps for all texts together, with room for the others. */
const LONGEST = 4_000_000

/** Letters of a value, for those that can be long. */
function lengthOf(value: unknown): number {
  if (value instanceof Float32Array) return (value.byteLength * 4) / 3
  return typeof value === 'string' ? value.length : 0
}

/** Pages from unsafe servers know no such handles. */
const isHandle = (value: unknown) =>
  typeof FileSystemHandle === 'function' && value instanceof FileSystemHandle

/** What a text holds of a value. The browser's leave to write to a file is nothing that a text can say. */
function inText(_key: string, value: unknown): unknown {
  if (isHandle(value)) return undefined
  return value instanceof Float32Array ? { $samples: f32B64(value) } : value
}

const readSamples = (_key: string, value: { $samples?: string } | null) =>
  value?.$samples === undefined ? value : b64F32(value.$samples)

/** The lightest of the parts, which together are short enough for a text. */
function lightParts(parts: Entry[][]): Entry[][] {
  const weigh = (entries: Entry[]) => entries.reduce((sum, [, value]) => sum + lengthOf(value), 0)
  const weighed = parts.map((entries) => ({ entries, length: weigh(entries) }))
  let left = LONGEST
  return weighed
    .sort((a, b) => a.length - b.length)
    .filter(({ length }) => (left -= length) > 0)
    .map(({ entries }) => entries)
}

/** True when the text has all of it. */
function keepText(records: Entry[], parts: Entry[][]): boolean {
  const keepWith = (some: Entry[][]) =>
    keep(textKey(ownSlot), JSON.stringify([...records, ...some.flat()], inText))
  const light = lightParts(parts)
  // The texts of other windows may have left little room.
  const fits = keepWith(light)
  if (!fits) keepWith([])
  return fits && light.length === parts.length
}

/** When the state was taken that the document wrote as if it ended, while it lives on. */
let ended: number | undefined

/** Whether the browser may still drop something of what the document wrote as it ended. */
export let isAtRisk = false

/** Keeps what the next start brings home. The document needn't be there until this settles. */
export async function writeEnding(ts: number, records: Entry[], parts: Entry[][]) {
  ended = ts
  isAtRisk = !keepText(records, parts)
  await endings.write((store) => {
    for (const [key, value] of [...records, ...parts.flat()]) store('kv').put(value, key)
  })
  isAtRisk = false
}

/** What was written before the document lived on is old once a later state lies there. */
export async function dropEnding({ ts }: { ts: number }) {
  if (ended === undefined || ended > ts) return
  ended = undefined
  isAtRisk = false
  keep(textKey(ownSlot), null)
  await endings.write((store) => {
    for (const key of [ownSlot, aboutKey(ownSlot)]) store('kv').delete(key)
  })
}

/** What is said of the workspace in a slot. */
export interface AboutSlot {
  /** When it was taken. */
  ts: number
  file?: ProjectFile
  /** The names of the heavy parts. */
  parts?: string[]
}

export const aboutsIn = (store: Stores): Promise<(AboutSlot | undefined)[]> =>
  Promise.all(SLOTS.map((slot) => promisifyRequest(store('kv').get(aboutKey(slot)))))

/** When the state was taken that each slot holds. */
const statesIn = async (store: Stores) => (await aboutsIn(store)).map((about) => about?.ts ?? 0)

/** The file of the workspace, to which an earlier state may know the way. */
function fileOf({ file }: AboutSlot, before: AboutSlot | undefined): ProjectFile | undefined {
  const isSame = file && !isBound(file) && file.label === before?.file?.label
  return isSame ? before?.file : file
}

/**
 * Puts what documents left where all else lies. A later state stays: the text of a closed window may reach
 * the others when one of them has gone on with its work.
 */
async function bringHome(entries: Entry[]) {
  const left = new Map<string, unknown>(entries)
  await writeDb(async (store) => {
    for (const [n, there] of (await aboutsIn(store)).entries()) {
      const slot = SLOTS[n]
      const about = left.get(aboutKey(slot)) as AboutSlot | undefined
      if (!about) continue
      if (about.ts > (there?.ts ?? 0)) {
        left.set(aboutKey(slot), { ...about, file: fileOf(about, there) })
        continue
      }
      left.delete(slot)
      left.delete(aboutKey(slot))
    }
    if (!SLOTS.some((slot) => left.has(slot))) return
    for (const [key, value] of left) store('kv').put(value, key)
  })
}

async function takeTexts() {
  for (const slot of SLOTS) {
    const text = kept(textKey(slot))
    if (!text) continue
    await bringHome(JSON.parse(text, readSamples))
    // Another document may have ended just now.
    if (kept(textKey(slot)) === text) keep(textKey(slot), null)
  }
}

async function takeDatabase() {
  const { left, keys, values } = await endings.read(async (store) => ({
    left: await statesIn(store),
    keys: await promisifyRequest(store('kv').getAllKeys()),
    values: await promisifyRequest(store('kv').getAll()),
  }))
  if (!keys.length) return
  await bringHome(keys.map((key, n) => [key as string, values[n]]))
  await endings.write(async (store) => {
    const now = await statesIn(store)
    // Another one here, too. Its parts may have the same names.
    if (now.every((state, n) => state === left[n])) store('kv').clear()
  })
}

/** Brings what documents wrote as they ended to where all else lies. The database has more than a text. */
export async function takeEndings() {
  await takeDatabase()
  await takeTexts()
}

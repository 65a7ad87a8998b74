import { createHash } from 'node:crypto'
import { closeSync, openSync, readSync, realpathSync, statSync } from 'node:fs'
import { copyFile, type FileHandle, open, rename, rm, statfs, writeFile } from 'node:fs/promises'
import { homedir, hostname, tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import type { Readable } from 'node:stream'
import { StringDecoder } from 'node:string_decoder'
import { HEAD, stateInHead } from './bridge-types'

/* Large files cross the bridge in pieces: what crosses at once must fit into memory several times. */

/** Refusals of a file beside the old one; a full disk is none, the old file must survive it. */
const NOT_BESIDE = ['EACCES', 'EPERM', 'EBUSY', 'EROFS', 'EXDEV']

const isNotBeside = (error: unknown) =>
  NOT_BESIDE.includes((error as NodeJS.ErrnoException).code ?? '')

/** Bytes that are read at a time. */
const PIECE = 4_000_000

let count = 0

interface Reading {
  file: FileHandle
  decoder: StringDecoder
}

interface Writing {
  file: FileHandle
  /** The new file until it is whole. */
  half: string
  target: string
}

const readings = new Map<number, Reading>()
const writings = new Map<number, Writing>()
/** Why a write ended before its last piece, for whoever sends more of it. */
const failures = new Map<number, unknown>()

export async function beginRead(path: string): Promise<number> {
  readings.set(++count, { file: await open(path), decoder: new StringDecoder() })
  return count
}

/** Answers nothing at the end of the file. */
export async function readPiece(id: number): Promise<string | undefined> {
  const { file, decoder } = readings.get(id)!
  const { bytesRead, buffer } = await file.read(Buffer.alloc(PIECE), 0, PIECE)
  return bytesRead ? decoder.write(buffer.subarray(0, bytesRead)) : undefined
}

export async function endRead(id: number) {
  const reading = readings.get(id)
  readings.delete(id)
  await reading?.file.close()
}

function realPath(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    return path
  }
}

/** Whether a file holds a state of a project that is none of these. */
export function hasOther(path: string, known: number[]): boolean {
  try {
    const file = openSync(path, 'r')
    const bytes = Buffer.alloc(HEAD)
    const length = readSync(file, bytes)
    closeSync(file)
    const state = stateInHead(bytes.toString('utf8', 0, length))
    return state !== undefined && !known.includes(state)
  } catch {
    // What can't be read can't be lost either; the write tells what is wrong.
    return false
  }
}

/**
 * The same for each write to a file: the next one takes the place of what a killed one left. Other
 * computers that write to the same folder have names of their own.
 */
function halfName(file: string): string {
  const writer = JSON.stringify([hostname(), homedir(), file])
  return `.tolvane-${createHash('sha256').update(writer).digest('hex').slice(0, 16)}.new`
}

/** Begins a file that takes the place of another when it is whole: no crash leaves half of one. */
export async function beginWrite(path: string): Promise<number> {
  const id = ++count
  const target = realPath(path)
  const mode = statSync(target, { throwIfNoEntry: false })?.mode
  // A stick that was pulled may come back under another letter: there the name in the folder tells.
  let half = join(dirname(target), halfName(basename(target)))
  const file = await open(half, 'w', mode).catch((error) => {
    if (!isNotBeside(error)) throw error
    half = join(tmpdir(), halfName(target))
    return open(half, 'w')
  })
  writings.set(id, { file, half, target })
  return id
}

async function giveUp(id: number) {
  const { file, half } = writings.get(id)!
  writings.delete(id)
  await file.close().catch(() => {})
  await rm(half, { force: true })
}

/** Adds a piece, or all that a stream brings. */
export async function writePiece(id: number, piece: string | Readable) {
  const writing = writings.get(id)
  if (!writing) throw failures.get(id) ?? new Error('写到一半断开了，请再保存一次')
  try {
    await writeFile(writing.file, piece)
  } catch (error) {
    failures.set(id, error)
    await giveUp(id)
    throw error
  }
}

const sizeOf = (path: string) => statSync(path, { throwIfNoEntry: false })?.size ?? 0

/** Writes over a file that can't be exchanged. A copy that ends half-way would leave neither of them. */
async function copyOver(half: string, target: string) {
  const { blocks, bavail, bsize } = await statfs(dirname(target))
  const isFull = sizeOf(half) - sizeOf(target) > bavail * bsize
  // Some network drives don't know their room.
  if (blocks && isFull) throw Object.assign(new Error('No room to copy'), { code: 'ENOSPC' })
  await copyFile(half, target)
}

/** Puts the file in its place. */
export async function endWrite(id: number) {
  const { file, half, target } = writings.get(id)!
  try {
    await file.sync()
    await file.close()
    await rename(half, target).catch((error) => {
      if (!isNotBeside(error)) throw error
      return copyOver(half, target)
    })
  } finally {
    await giveUp(id)
  }
}

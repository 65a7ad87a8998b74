/**
 * What the host offers the document: the object `Tolvane` on `window`. It is absent when the
 * document runs in a browser, and a document may be newer than its host: test for each member.
 * Promises answer a record in every ordinary case, also a failed one.
 */

export interface NetOptions {
  /** GET when missing. */
  method?: string
  headers?: Record<string, string>
  body?: string
  /** Time limit for the whole exchange in ms; 30000 when missing. */
  timeoutMs?: number
  /** The User-Agent header. */
  ua?: string
}

export interface Failed {
  ok: false
  /** A message to show. */
  error: string
  /** The file isn't there any more, though its folder is. */
  isGone?: boolean
}

export interface Canceled {
  ok?: undefined
  canceled: true
}

/** `status` is missing when no answer came; `text` holds the start of a refused answer. */
export type NetFailed = Failed & { status?: number; text?: string }
export type NetText = { ok: true; status: number; text: string } | NetFailed
export type NetBytes = { ok: true; status: number; b64: string; type: string } | NetFailed

export interface WrittenFile {
  ok: true
  filePath: string
}

/** A project file that the user chose. It may be longer than any text: pieces cross the bridge. */
export interface ChosenPlace extends WrittenFile {
  fileName: string
}

export interface OpenedFile extends ChosenPlace {
  text: string
}

/** A project file that the user opened from outside the program. */
export type HandedFile = Omit<ChosenPlace, 'ok'>
export type HandedProject = Omit<OpenedFile, 'ok'>

/** Nothing was written: the file holds a state of the project that the caller doesn't know. */
export type OtherState = Failed & { isOther: true }

/** Where a project file tells its state, and how many letters from its start at most. */
const STATE = /"ts":\s*(\d+)/
export const HEAD = 65536

/** The state that a project file holds, by the text at its head. */
export function stateInHead(text: string): number | undefined {
  const found = STATE.exec(text.slice(0, HEAD))
  return found ? Number(found[1]) : undefined
}

/** The state of the phone server. */
export interface RemoteInfo {
  /** The server is listening. */
  ok: boolean
  port: number
  /** The pairing code, six digits. */
  code: string
  /** Addresses of this computer on the local network, best first. */
  ips: string[]
  url: string
  urls: string[]
  /** A phone made contact in the last 15 seconds. */
  online: boolean
  /** Why the last start failed. */
  reason: string
}

export interface HotInfo {
  file: string
  rev: string
  bundledRev: string
  ver: string
  /** A newer document than the shipped one is in use. */
  cached: boolean
  /** The server's newest document did not run here. The next one comes by itself. */
  failedHere: boolean
}

export type HotAnswer =
  | { ok: true; updated: true; ver: string }
  | { ok: true; updated: false; same: string }
  | { ok: false; why: string; msg?: string; must?: boolean }

export interface TolvaneBridge {
  getText(url: string, opt?: NetOptions): Promise<NetText>
  getB64(url: string, opt?: NetOptions): Promise<NetBytes>
  /** The parsed answer; rejects with a message to show. */
  getJSON(url: string, opt?: NetOptions): Promise<unknown>
  isDesktop: true
  winControl(act: 'min' | 'max' | 'close'): void
  /** Opens a web, mail or phone address in its own program. Windows of the page can't: models have those, too. */
  openOutside(address: string): void
  /** Tells whether the window is maximised, now and at each change. Each `on…` answers its end. */
  onWinState(listener: (isMaximized: boolean) => void): () => void
  /** Asks for a place; `defName` comes without extension. */
  saveProjectFile(json: string, defName: string): Promise<WrittenFile | Canceled | Failed>
  openProjectFile(): Promise<OpenedFile | Canceled | Failed>
  saveTextFile(
    text: string,
    defName: string,
    kind?: 'html',
  ): Promise<WrittenFile | Canceled | Failed>
  /** Writes without asking, to a file that the user opened, saved or was handed before. */
  writeProjectFile(json: string, filePath: string): Promise<WrittenFile | Failed>
  onOpenProject(listener: (project: HandedProject) => void): () => void
  /** Asks where to save a project and writes nothing. */
  chooseProjectPlace(defName: string): Promise<ChosenPlace | Canceled>
  /** The same for a courseware file, which is then written like a project. */
  chooseLessonPlace(defName: string): Promise<ChosenPlace | Canceled>
  /** Asks for a project file and reads nothing. */
  chooseProjectFile(): Promise<ChosenPlace | Canceled>
  /** Where a file lies that the user dropped. Cancelled when it lies nowhere on this computer. */
  takeDroppedFile(file: File): Promise<ChosenPlace | Canceled>
  /** Reads a file that the user chose or opened, until `take` answers false. */
  readProjectPieces(
    filePath: string,
    take: (piece: string) => unknown,
  ): Promise<WrittenFile | Failed>
  /**
   * Writes such a file in pieces until `next` answers nothing; before that, the old one stays. With
   * `known` it only takes the place of one of these states.
   */
  writeProjectPieces(
    filePath: string,
    next: () => string | undefined,
    known?: number[],
  ): Promise<WrittenFile | Failed | OtherState>
  onProjectFile(listener: (file: HandedFile) => void): () => void
  remoteStart(): Promise<Partial<RemoteInfo>>
  remoteStop(): Promise<{ ok: true }>
  remoteInfo(): Promise<Partial<RemoteInfo>>
  onRemoteAsk(listener: (question: { id: string; text: string }) => void): () => void
  remoteAnswer(id: string, html: string, note: string): void
  /** Tells the address of the product's server, which may have a newer document. */
  hotReport(base: string): void
  hotInfo(): Promise<HotInfo>
  hotCheckNow(): Promise<HotAnswer>
  /** Tells whether the user allows updates of the interface. The host remembers it. */
  hotAllow(isAllowed: boolean): void
  /** A secret kept for the operating-system user; empty when there is none. */
  readSecret(name: string): Promise<string>
  /** Keeps a secret; an empty text removes it. Without `lasting` it is gone at the next start. */
  writeSecret(name: string, secret: string): Promise<{ ok: boolean; lasting: boolean }>
}

declare global {
  interface Window {
    Tolvane?: TolvaneBridge
  }
}

/** Bytes that are read or written at a time. Fewer take up to three times as long: new memory is slow. */
const SHARE = 32_000_000

/**
 * Bytes that become text at a time. The memory of such short texts is used again, which is many times as fast.
 */
const PIECE = 250_000

/** The text of a file in pieces. Little is read at first, for whoever only wants its head. */
async function* textOf(blob: Blob): AsyncGenerator<string> {
  const decoder = new TextDecoder()
  for (let at = 0, length = HEAD; at < blob.size; at += length) {
    if (at) length = Math.min(4 * at, SHARE)
    const bytes = new Uint8Array(await blob.slice(at, at + length).arrayBuffer())
    for (let from = 0; from < bytes.length; from += PIECE) {
      yield decoder.decode(bytes.subarray(from, from + PIECE), { stream: true })
    }
  }
}

/** Hands over the text of a file piece by piece, until `take` answers false. */
export async function readBlob(blob: Blob, take: (piece: string) => unknown) {
  for await (const piece of textOf(blob)) if (take(piece) === false) return
}

/**
 * The bytes of a text that may be longer than any memory, share by share. Each lies in the same place as the
 * one before: it is to be used before the next one is asked for.
 */
export async function* bytesOf(pieces: Iterable<string>): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const encoder = new TextEncoder()
  const bytes = new Uint8Array(SHARE)
  let length = 0
  for (const piece of pieces) {
    for (let rest = piece; rest; ) {
      const { read, written } = encoder.encodeInto(rest, bytes.subarray(length))
      length += written
      rest = rest.slice(read)
      if (!rest) break
      yield bytes.subarray(0, length)
      length = 0
      await new Promise((resolve) => setTimeout(resolve))
    }
  }
  yield bytes.subarray(0, length)
}

/**
 * A copy of the bytes as a file of the browser, which keeps it outside of the page until it tidies up its memory, and
 * has little room for that on small disks. The new memory of the copy makes it tidy up in time.
 */
export const fileOf = (bytes: Uint8Array | Float32Array) => new Blob([bytes.slice()])

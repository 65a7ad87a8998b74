import {
  bytesOf,
  type Canceled,
  type ChosenPlace,
  type Failed,
  fileOf,
  type HandedFile,
  readBlob,
  type TolvaneBridge,
} from './bridge-types'

type Ask = (channel: string, payload?: unknown) => Promise<unknown>
type Hear = (channel: string, listener: (payload: HandedFile) => void) => () => void

type Begun = { ok: true; id: number } | Failed
type Piece = { ok: true; text?: string } | Failed

type FileMembers = Pick<
  TolvaneBridge,
  | 'saveProjectFile'
  | 'openProjectFile'
  | 'writeProjectFile'
  | 'onOpenProject'
  | 'chooseProjectPlace'
  | 'chooseLessonPlace'
  | 'chooseProjectFile'
  | 'readProjectPieces'
  | 'writeProjectPieces'
  | 'onProjectFile'
>

/** Letters that cross the bridge at a time. */
const PIECE = 4_000_000

/** The text in pieces, one a call. */
function piecesOf(text: string): () => string | undefined {
  let at = 0
  return () => {
    const piece = text.slice(at, at + PIECE)
    at += PIECE
    return piece || undefined
  }
}

/** The pieces, none of which ends within a letter. */
function* wholeLetters(next: () => string | undefined): Generator<string> {
  let half = ''
  for (let piece = next(); piece !== undefined; piece = next()) {
    const text = half + piece
    half = /[\ud800-\udbff]/.test(text.at(-1) ?? '') ? text.slice(-1) : ''
    yield half ? text.slice(0, -1) : text
  }
}

/** Fewer, larger pieces: each takes its time to cross. */
function* gather(pieces: Iterable<string>): Generator<string> {
  let some: string[] = []
  let length = 0
  for (const piece of pieces) {
    some.push(piece)
    length += piece.length
    if (length < PIECE) continue
    yield some.join('')
    some = []
    length = 0
  }
  yield some.join('')
}

type Write = (text: string) => Promise<Piece>

async function send(pieces: Iterable<string>, write: Write): Promise<Piece> {
  for (const text of pieces) {
    const written = await write(text)
    if (!written.ok) return written
  }
  return { ok: true }
}

/** Sends a part of a file to the host. Nothing when something on this computer keeps it from that. */
async function post(ask: Ask, id: number, body: Blob): Promise<Piece | undefined> {
  const port = (await ask('tol-write-port', { id })) as { address: string } | Failed
  if (!('address' in port)) return undefined
  const sent = await fetch(port.address, { method: 'POST', body }).catch(() => undefined)
  return sent?.json()
}

/**
 * Sends the text beside the bridge, and over it what can't go there. A browser that has just started only has
 * room for 500 MB of `Blob`s, those for the database included.
 */
async function sendAside(
  ask: Ask,
  id: number,
  pieces: Iterable<string>,
  write: Write,
): Promise<Piece> {
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true })
  for await (const bytes of bytesOf(pieces)) {
    const sent = await post(ask, id, fileOf(bytes))
    const written = sent ?? (await write(decoder.decode(bytes)))
    if (!written.ok) return written
  }
  return { ok: true }
}

/** Reads a file that the host puts into a field of the page, as if the user had chosen it there. */
async function readInField(ask: Ask, filePath: string, take: (piece: string) => unknown) {
  const field = document.createElement('input')
  field.type = 'file'
  field.hidden = true
  field.id = `file-${crypto.getRandomValues(new Uint32Array(2)).join('-')}`
  document.documentElement.append(field)
  try {
    const put = (await ask('tol-proj-put', { filePath, field: field.id })) as { ok: true } | Failed
    if (!put.ok) return put
    await readBlob(field.files![0], take)
    return { ok: true as const, filePath }
  } catch (error) {
    if (!(error instanceof DOMException)) throw error
    return { ok: false as const, error: '文件读不出来，可能刚被改动或移走了' }
  } finally {
    field.remove()
  }
}

/**
 * Project files cross the bridge in pieces. Whoever wants one text gets it cut and joined here. With
 * `isAside` they go beside it: the driver of an installed browser takes seconds for every few MB.
 */
export function fileBridge(ask: Ask, hear: Hear, isAside: boolean): FileMembers {
  const readProjectPieces: FileMembers['readProjectPieces'] = async (filePath, take) => {
    if (isAside) return readInField(ask, filePath, take)
    const begun = (await ask('tol-proj-read', { filePath })) as Begun
    if (!begun.ok) return begun
    const { id } = begun
    for (let isEnough = false; ; ) {
      const piece = (await ask('tol-read-piece', { id, isEnough })) as Piece
      if (!piece.ok) return piece
      if (piece.text === undefined) return { ok: true, filePath }
      isEnough = take(piece.text) === false
    }
  }

  const writeProjectPieces: FileMembers['writeProjectPieces'] = async (filePath, next, known) => {
    const begun = (await ask('tol-proj-write', { filePath, known })) as Begun
    if (!begun.ok) return begun
    const { id } = begun
    const write = (text?: string) => ask('tol-write-piece', { id, text }) as Promise<Piece>
    const pieces = wholeLetters(next)
    const sent = await (isAside ? sendAside(ask, id, pieces, write) : send(gather(pieces), write))
    if (!sent.ok) return sent
    const written = await write()
    return written.ok ? { ok: true, filePath } : written
  }

  const readText = async (filePath: string) => {
    const pieces: string[] = []
    const answer = await readProjectPieces(filePath, (piece) => pieces.push(piece))
    return answer.ok ? { ok: true as const, text: pieces.join('') } : answer
  }

  const choose = (channel: string, payload?: unknown) =>
    ask(channel, payload) as Promise<ChosenPlace | Canceled>
  const chooseProjectPlace = (defName: string) => choose('tol-proj-place', defName)
  const chooseProjectFile = () => choose('tol-proj-file')
  const writeProjectFile = (json: string, filePath: string) =>
    writeProjectPieces(filePath, piecesOf(String(json ?? '')))

  return {
    chooseProjectPlace,
    chooseLessonPlace: (defName) => choose('tol-lesson-place', defName),
    chooseProjectFile,
    readProjectPieces,
    writeProjectPieces,
    onProjectFile: (listener) => hear('tol-open-project', listener),
    writeProjectFile,
    async saveProjectFile(json, defName) {
      const place = await chooseProjectPlace(defName)
      return 'canceled' in place ? place : writeProjectFile(json, place.filePath)
    },
    async openProjectFile() {
      const place = await chooseProjectFile()
      if ('canceled' in place) return place
      const read = await readText(place.filePath)
      return read.ok ? { ...place, text: read.text } : read
    },
    onOpenProject: (listener) =>
      hear('tol-open-project', async (file) => {
        const read = await readText(file.filePath)
        if (read.ok) listener({ ...file, text: read.text })
      }),
  }
}

import { promisifyRequest } from 'idb-keyval'
import { ownName } from '../../core/outside/edition'

/** `projects` is the library, by the id within each record; `kv` holds records under given keys. */
type StoreName = 'projects' | 'kv'

/** The stores of one transaction. */
export type Stores = (name: StoreName) => IDBObjectStore

type Work<T> = (store: Stores) => T | Promise<T>

/** Storage that is damaged may never answer, and files have to be written all the same. In ms. */
const LONGEST_WAIT = 10_000

function waitForAnswer(): Promise<never> {
  return new Promise((_, reject) => {
    setTimeout(() => reject(new Error('本机存储没有回应')), LONGEST_WAIT)
  })
}

class MaybeFull extends Error {
  override message = '本机存储写不进去，磁盘可能满了'
}

const UNKNOWN = '本机存储没有写成'

/** The browser has no room for what is on its way to the disk: it may have some in a moment. */
export class NoRoomYet extends Error {
  override message = UNKNOWN
}

const LASTING = ['QuotaExceededError', 'UnknownError', 'SecurityError']

/** Whether the next write would fail, too: there is no room, or the browser's settings forbid it. */
export const isLastingFailure = (error: unknown): boolean =>
  error instanceof MaybeFull || (error instanceof DOMException && LASTING.includes(error.name))

/** What still works where the browser's own storage doesn't. */
export const SAVE_ELSEWHERE = '请用「项目另存为」存到别处'

/** What the browser says when it got no file written, and when it had no room for what was to be written. */
const NOT_WRITTEN = 'IOError'
const NOT_TAKEN = 'InvalidBlob'

/** A full disk often has no name of its own here, or only one that says nothing to a teacher. */
function failure(error: unknown): unknown {
  if (!error) return new MaybeFull()
  if (!(error instanceof DOMException)) return error
  const { name, message } = error
  if (name === 'InvalidStateError') return new MaybeFull()
  if (name !== 'DataError') return error
  console.error(error)
  if (message.includes(NOT_WRITTEN)) return new MaybeFull()
  return message.includes(NOT_TAKEN) ? new NoRoomYet() : new Error(UNKNOWN)
}

async function runIn<T>(transaction: IDBTransaction, work: Work<T>): Promise<T> {
  const written = promisifyRequest(transaction)
  written.catch(() => {})
  try {
    const result = await work((name) => transaction.objectStore(name))
    transaction.commit()
    await written
    return result
  } catch (error) {
    try {
      transaction.abort()
    } catch {
      // It has ended by itself.
    }
    throw failure(transaction.error ?? error)
  }
}

/** Fails when the browser drops the connection, as on a full disk: what began just then never ends. */
async function whileConnected<T>(db: IDBDatabase, answer: Promise<T>): Promise<T> {
  const end = new AbortController()
  const loss = new Promise<never>((_, reject) => {
    const options = { signal: end.signal }
    db.addEventListener('close', () => reject(failure(undefined)), options)
  })
  try {
    return await Promise.race([answer, loss])
  } finally {
    end.abort()
  }
}

let isToStay = false

/**
 * Otherwise the browser may throw the library away when the disk is nearly full. Some ask the user, so this
 * belongs to the moment when somebody's work was written.
 */
export function letWorkStay() {
  if (!isToStay) navigator.storage?.persist()
  isToStay = true
}

class Database {
  readonly #name: string
  /** It stays open: there is no time to open it when the document ends. */
  #open: Promise<IDBDatabase> | undefined
  /** Whoever asks after the longest wait is refused at once, until there is an answer. */
  #silence: Promise<never> | undefined

  constructor(name: string) {
    this.#name = name
  }

  #forget = () => {
    this.#open = undefined
  }

  async #connect(): Promise<IDBDatabase> {
    if (!window.indexedDB) throw new Error('无 IndexedDB')
    const request = indexedDB.open(this.#name, 1)
    request.onupgradeneeded = () => {
      const { result } = request
      const has = (name: StoreName) => result.objectStoreNames.contains(name)
      if (!has('projects')) result.createObjectStore('projects', { keyPath: 'id' })
      if (!has('kv')) result.createObjectStore('kv')
    }
    const db = await promisifyRequest(request)
    db.onclose = this.#forget
    return db
  }

  async #run<T>(mode: IDBTransactionMode, work: Work<T>): Promise<T> {
    if (!this.#open) {
      this.#open = this.#connect()
      this.#open.catch(this.#forget)
      this.#silence = waitForAnswer()
    }
    const db = await Promise.race([this.#open, this.#silence!])
    const transaction = db.transaction(['projects', 'kv'], mode, { durability: 'strict' })
    return whileConnected(db, runIn(transaction, work))
  }

  /**
   * Both read or write the database. The work may wait for its own requests only. All that it writes is
   * there when this settles, also after a power cut; when it fails, nothing of it is.
   */
  read = <T>(work: Work<T>) => this.#run('readonly', work)
  write = <T>(work: Work<T>) => this.#run('readwrite', work)
}

export const { read: readDb, write: writeDb } = new Database(ownName('tolvane-projects-v1'))

/**
 * What documents write as they end. There it waits for no other write: the browser drops what still waits
 * when the document is gone.
 */
export const endings = new Database(ownName('tolvane-projects-ended-v1'))

import { promisifyRequest } from 'idb-keyval'

const PROJ_DB = 'tolvane-projects-v1'

/** `projects` is the library, by the id within each record; `kv` holds records under given keys. */
type StoreName = 'projects' | 'kv'

async function openDb(): Promise<IDBDatabase> {
  if (!window.indexedDB) throw new Error('无 IndexedDB')
  const request = indexedDB.open(PROJ_DB, 1)
  request.onupgradeneeded = () => {
    const { result } = request
    const has = (name: StoreName) => result.objectStoreNames.contains(name)
    if (!has('projects')) result.createObjectStore('projects', { keyPath: 'id' })
    if (!has('kv')) result.createObjectStore('kv')
  }
  const db = await promisifyRequest(request)
  db.onclose = forgetDb
  // Otherwise the browser may throw the library away when the disk is nearly full.
  navigator.storage?.persist()
  return db
}

/** It stays open: there is no time to open it when the document ends. */
let database: Promise<IDBDatabase> | undefined

function forgetDb() {
  database = undefined
}

/** Storage that is damaged may never answer, and files have to be written all the same. In ms. */
const LONGEST_WAIT = 10_000
let silence: Promise<never>

function waitForAnswer(): Promise<never> {
  return new Promise((_, reject) => {
    setTimeout(() => reject(new Error('本机存储没有回应')), LONGEST_WAIT)
  })
}

/** Whoever asks after the longest wait is refused at once, until there is an answer. */
function projDb(): Promise<IDBDatabase> {
  if (!database) {
    database = openDb()
    database.catch(forgetDb)
    silence = waitForAnswer()
  }
  return Promise.race([database, silence])
}

/** The stores of one transaction. */
export type Stores = (name: StoreName) => IDBObjectStore

type Work<T> = (store: Stores) => T | Promise<T>

/** Transactions that wait for the page to go on with them. */
const running = new Set<IDBTransaction>()

function abort(transaction: IDBTransaction) {
  try {
    transaction.abort()
  } catch {
    // It has ended by itself.
  }
}

/** A full disk often has no name of its own here, or only one that says nothing to a teacher. */
function failure(error: unknown): unknown {
  const isUnclear = !error || (error instanceof DOMException && error.name === 'DataError')
  return isUnclear ? new Error('本机存储写不进去，磁盘可能满了') : error
}

/**
 * Gives up what is being read and written. At the end of the document nobody goes on with it, and the
 * last write would wait for it in vain.
 */
export function dropRunning() {
  for (const transaction of running) abort(transaction)
}

async function runIn<T>(transaction: IDBTransaction, work: Work<T>): Promise<T> {
  const written = promisifyRequest(transaction)
  written.catch(() => {})
  running.add(transaction)
  try {
    const result = await work((name) => transaction.objectStore(name))
    transaction.commit()
    await written
    return result
  } catch (error) {
    abort(transaction)
    throw failure(transaction.error ?? error)
  } finally {
    running.delete(transaction)
  }
}

/**
 * Reads or writes the database. The work may wait for its own requests only. All that it writes is
 * there when this settles, also after a power cut; when it fails, nothing of it is.
 */
async function inDb<T>(mode: IDBTransactionMode, work: Work<T>): Promise<T> {
  const db = await projDb()
  return runIn(db.transaction(['projects', 'kv'], mode, { durability: 'strict' }), work)
}

export const readDb = <T>(work: Work<T>) => inDb('readonly', work)
export const writeDb = <T>(work: Work<T>) => inDb('readwrite', work)

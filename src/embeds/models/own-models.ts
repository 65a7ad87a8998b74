import { promisifyRequest } from 'idb-keyval'
import { announce } from '../../core/joints/announce'
import { newId } from '../../lesson/records/objects'
import { allModels, nameOfModel, ownIdOf } from './model'

/** A web page that the user has put in. Projects only hold its id: it may be large. */
export interface OwnModel {
  id: string
  name: string
  html: string
  /** When it came, in ms. */
  at: number
  /** Off the user's list. Lessons that show it still find it. */
  isDeleted?: boolean
}

const DB = 'tolvane.models.v1'
const STORE = 'mine'

async function openDb(): Promise<IDBDatabase> {
  if (!window.indexedDB) throw new Error('当前环境不支持本地模型库')
  const request = indexedDB.open(DB, 1)
  request.onupgradeneeded = () => {
    if (!request.result.objectStoreNames.contains(STORE)) {
      request.result.createObjectStore(STORE, { keyPath: 'id' })
    }
  }
  return promisifyRequest(request).catch((error) => {
    throw error ?? new Error('本地模型库打不开')
  })
}

/** Runs one request; settles when what it changes is kept. */
async function inStore<T>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const db = await openDb()
  try {
    const transaction = db.transaction(STORE, mode)
    const request = ask(transaction.objectStore(STORE))
    await promisifyRequest(transaction)
    return request.result
  } finally {
    db.close()
  }
}

/** The models on the user's list, newest first; none when the store can't be read. */
export async function listOwnModels(): Promise<OwnModel[]> {
  const all: OwnModel[] = await inStore('readonly', (store) => store.getAll()).catch(() => [])
  return all.filter(({ isDeleted }) => !isDeleted).sort((a, b) => b.at - a.at)
}

/** An own model by its id, also one that was deleted; nothing when this computer hasn't got it. */
export const getOwnModel = (id: string): Promise<OwnModel | undefined> =>
  inStore('readonly', (store) => store.get(id)).catch(() => undefined)

async function put(model: OwnModel): Promise<OwnModel> {
  await inStore('readwrite', (store) => store.put(model))
  announce('own models')
  return model
}

/** Keeps a web page, under the id that a lesson knows it by or a new one. */
export const addOwnModel = (name: string, html: string, id = newId('m')) =>
  put({ id, name, html, at: Date.now() })

/** Takes a model off the list. */
export async function deleteOwnModel(id: string) {
  const model = await getOwnModel(id)
  if (model) await put({ ...model, isDeleted: true })
}

/** The user's own models in the lesson: files of it, which hold only their ids, lack them. */
export function modelsLeftOut(): { id: string; name: string }[] {
  const names = new Map<string, string>()
  for (const model of allModels()) {
    const id = ownIdOf(model)
    if (id) names.set(id, nameOfModel(model))
  }
  return [...names].map(([id, name]) => ({ id, name }))
}

import { promisifyRequest } from 'idb-keyval'
import type { Snapshot } from '../records/records'
import type { Taken } from '../workspace/snapshot'
import { maySeeWorkOf, savingPupil } from '../workspace/work-owner'
import { type Progress, readWithParts, writeWithParts } from './part-store'
import { readDb, type Stores, writeDb } from './store'

/** What the library shows of a project. */
export interface Card extends Pick<Snapshot, 'name' | 'ts' | 'thumb'> {
  id: string
  /** The pupil whose work it is, by the number of the account: no other pupil sees it. */
  owner?: number
  /** The names of its heavy parts. Records of older programs hold them themselves. */
  parts?: string[]
}

/** Cards stand beside the projects, which are large and are read one at a time. */
const CARD = 'card '
const cardKeys = () => IDBKeyRange.bound(CARD, `${CARD}\uffff`)

const cardOf = ({ id = '', name, ts, thumb }: Snapshot | Card): Card => ({ id, name, ts, thumb })

/** Puts a project into the library, in place of the one with the same id. */
export function putRecord(store: Stores, { snapshot, parts }: Taken, owner?: number) {
  store('projects').put(snapshot)
  store('kv').put({ ...cardOf(snapshot), owner, parts: [...parts.keys()] }, CARD + snapshot.id)
}

/** Whose a record is, or will be. It stays a pupil's when a teacher goes on with it. */
export async function ownerOf(id: string): Promise<number | undefined> {
  const card = await getCard(id).catch(() => undefined)
  return card ? card.owner : savingPupil()
}

interface Putting {
  /** Whose work it is, where that isn't whoever is here. */
  pupil?: number
  tell?: Progress
}

export async function putProject(taken: Taken, { pupil, tell }: Putting = {}) {
  const owner = pupil ?? (await ownerOf(taken.snapshot.id!))
  await writeWithParts(taken.parts, (store) => putRecord(store, taken, owner), tell)
}

/** What is known of one project. Older versions of the program kept no cards. */
export function getCard(id: string): Promise<Card | undefined> {
  return readDb(async (store) => {
    const card: Card | undefined = await promisifyRequest(store('kv').get(CARD + id))
    if (card) return card
    const project: Snapshot | undefined = await promisifyRequest(store('projects').get(id))
    return project && cardOf(project)
  })
}

export function getProject(id: string, tell?: Progress): Promise<Snapshot | undefined> {
  return readWithParts((store) => promisifyRequest(store('projects').get(id)), tell)
}

export async function deleteProject(id: string) {
  await writeDb((store) => {
    store('projects').delete(id)
    store('kv').delete(CARD + id)
  })
}

/** The names of the parts that the library needs. */
export async function libraryParts(store: Stores): Promise<string[]> {
  const cards: Card[] = await promisifyRequest(store('kv').getAll(cardKeys()))
  return cards.flatMap(({ parts = [] }) => parts)
}

const isForUser = ({ owner }: Card) => maySeeWorkOf(owner)

/** The projects that whoever is here may see, the newest first. */
export const listProjects = async () => (await listAll()).filter(isForUser)

/** Whether there are projects of pupils that aren't shown now. */
export const hidesProjects = async () => !(await listAll()).every(isForUser)

async function listAll(): Promise<Card[]> {
  const cards = await writeDb(async (store) => {
    const ids = await promisifyRequest(store('projects').getAllKeys())
    const cards: Card[] = await promisifyRequest(store('kv').getAll(cardKeys()))
    const known = new Map(cards.map((card) => [card.id, card]))
    for (const id of ids as string[]) {
      if (known.has(id)) continue
      const card = cardOf(await promisifyRequest(store('projects').get(id)))
      store('kv').put(card, CARD + id)
      known.set(id, card)
    }
    return [...known.values()]
  })
  return cards.sort((a, b) => (b.ts ?? 0) - (a.ts ?? 0))
}

/** Copies that stand beside a project without being given a name, as their names say it. */
const COPY_KINDS = ['本机的改动', '另一个窗口的改动', '关闭的窗口', '较早的版本', '新发的'] as const
const COPY_ENDS = new RegExp(`（(${COPY_KINDS.join('|')})( \\d+)?）$`)

/** A name for such a copy, which no project of the library has yet. */
export async function nameOfCopy(name: string, kind: (typeof COPY_KINDS)[number]): Promise<string> {
  const taken = new Set((await listProjects()).map((card) => card.name))
  const origin = name.replace(COPY_ENDS, '')
  let own = `${origin}（${kind}）`
  for (let n = 2; taken.has(own); n++) own = `${origin}（${kind} ${n}）`
  return own
}

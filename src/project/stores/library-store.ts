import { promisifyRequest } from 'idb-keyval'
import { goesOn, type State } from '../records/lineage'
import type { Snapshot } from '../records/records'
import { type ProjectFile, projNewId } from '../workspace/current'
import type { Taken } from '../workspace/snapshot'
import { maySeeWorkOf, savingPupil } from '../workspace/work-owner'
import { type Progress, readWithParts, writeWithParts } from './part-store'
import { readDb, type Stores, writeDb } from './store'

/** What the library shows of a project. */
export interface Card extends Pick<Snapshot, 'name' | 'ts' | 'madeFrom' | 'thumb'> {
  id: string
  /** The file in which it was last saved or found. */
  file?: ProjectFile
  /** The pupil whose work it is, by the number of the account: no other pupil sees it. */
  owner?: number
  /** The names of its heavy parts. Records of older programs hold them themselves. */
  parts?: string[]
}

/** Cards stand beside the projects, which are large and are read one at a time. */
const CARD = 'card '
const cardKeys = () => IDBKeyRange.bound(CARD, `${CARD}\uffff`)

const cardOf = ({ id = '', name, ts, madeFrom, thumb }: Snapshot | Card): Card => {
  return { id, name, ts, madeFrom, thumb }
}

const cardsIn = (store: Stores): Promise<Card[]> => promisifyRequest(store('kv').getAll(cardKeys()))

async function cardIn(store: Stores, id: string): Promise<Card | undefined> {
  const card: Card | undefined = await promisifyRequest(store('kv').get(CARD + id))
  if (card) return card
  const project: Snapshot | undefined = await promisifyRequest(store('projects').get(id))
  return project && cardOf(project)
}

/** Gives a record a name and a card of its own. */
async function setAside(store: Stores, card: Card): Promise<string> {
  const id = projNewId(card.owner)
  const name = copyName(card.name, '本机的改动', await cardsIn(store))
  store('projects').put({ ...(await promisifyRequest(store('projects').get(card.id))), id, name })
  store('kv').put({ ...card, id, name, file: undefined }, CARD + id)
  return name
}

/** A file holds one lesson: the one that it held before is left in the library alone. */
async function takeFile(store: Stores, { path }: ProjectFile, id: string) {
  for (const card of await cardsIn(store)) {
    const isReplaced = card.id !== id && card.file?.path === path
    if (isReplaced) store('kv').put({ ...card, file: undefined }, CARD + card.id)
  }
}

/** What a record is to say beside the project. */
interface About {
  /** The pupil whose work it is. */
  owner?: number
  /** Without one the lesson stays in the file that it has. */
  file?: ProjectFile
  /** Whoever knows more of the project than it tells says what it was made from. */
  isMadeFrom?(state: State): boolean
}

/**
 * Puts a project into the library, in place of the one with the same id. What it wasn't made from stays beside
 * it: answers the name of that.
 */
export async function putRecord(
  store: Stores,
  { snapshot, parts }: Taken,
  { owner, file, isMadeFrom = (state) => goesOn(snapshot, state) }: About,
): Promise<string | undefined> {
  const there = await cardIn(store, snapshot.id!)
  const aside = there && !isMadeFrom(there) ? await setAside(store, there) : undefined
  if (file?.path && file.path !== there?.file?.path) await takeFile(store, file, snapshot.id!)
  const card = { ...cardOf(snapshot), owner, file: file ?? there?.file, parts: [...parts.keys()] }
  store('projects').put(snapshot)
  store('kv').put(card, CARD + snapshot.id)
  return aside
}

/** Whose a record is, or will be. It stays a pupil's when a teacher goes on with it. */
export async function ownerOf(id: string): Promise<number | undefined> {
  const card = await getCard(id).catch(() => undefined)
  return card ? card.owner : savingPupil()
}

interface Putting {
  /** Whose work it is, where that isn't whoever is here. */
  pupil?: number
  file?: ProjectFile
  tell?: Progress
}

/** The same with its heavy parts. */
export async function putProject(taken: Taken, { pupil, file, tell }: Putting = {}) {
  const owner = pupil ?? (await ownerOf(taken.snapshot.id!))
  let aside: string | undefined
  const put = async (store: Stores) => {
    aside = await putRecord(store, taken, { owner, file })
  }
  await writeWithParts(taken.parts, put, tell)
  return aside
}

/**
 * Puts a state into its record anew, with its pages seen in another way. Nothing happens where the record holds
 * another state by now, or is gone.
 */
export function putLooks({ snapshot, parts }: Taken, state: number): Promise<void> {
  return writeWithParts(parts, async (store) => {
    const id = snapshot.id!
    const there: Snapshot | undefined = await promisifyRequest(store('projects').get(id))
    if (there?.ts !== state) return
    const { name, ts, madeFrom, thumb } = there
    const card = await cardIn(store, id)
    store('projects').put({ ...snapshot, name, ts, madeFrom, thumb })
    store('kv').put({ ...card, parts: [...parts.keys()] }, CARD + id)
  })
}

/** What is known of one project. Older versions of the program kept no cards. */
export const getCard = (id: string) => readDb((store) => cardIn(store, id))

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
  return (await cardsIn(store)).flatMap(({ parts = [] }) => parts)
}

const isForUser = ({ owner }: Card) => maySeeWorkOf(owner)

/** The projects that whoever is here may see, the newest first. */
export const listProjects = async () => (await listAll()).filter(isForUser)

/** Whether there are projects of pupils that aren't shown now. */
export const hidesProjects = async () => !(await listAll()).every(isForUser)

async function listAll(): Promise<Card[]> {
  const cards = await writeDb(async (store) => {
    const ids = await promisifyRequest(store('projects').getAllKeys())
    const cards = await cardsIn(store)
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

/** Copies that stand beside a project without being given a name, as their names say it. These were left. */
const LEFT_KINDS = ['关闭的窗口', '课件里写的'] as const
const COPY_KINDS = [
  ...LEFT_KINDS,
  ...(['本机的改动', '另一个窗口的改动', '较早的版本', '新发的'] as const),
]
const endOf = (kinds: readonly string[]) => new RegExp(`（(${kinds.join('|')})( \\d+)?）$`)

/** Whether a record holds what a closed window left, and nobody has named it since. */
export const isLeftCopy = ({ name }: Card) => endOf(LEFT_KINDS).test(name)

type CopyKind = (typeof COPY_KINDS)[number]

/** A name for such a copy, which none of the projects has yet. */
function copyName(name: string, kind: CopyKind, projects: Card[]): string {
  const taken = new Set(projects.map((card) => card.name))
  const origin = name.replace(endOf(COPY_KINDS), '')
  let own = `${origin}（${kind}）`
  for (let n = 2; taken.has(own); n++) own = `${origin}（${kind} ${n}）`
  return own
}

export const nameOfCopy = async (name: string, kind: CopyKind) =>
  copyName(name, kind, await listProjects())

import { promisifyRequest } from 'idb-keyval'
import { keep, kept } from '../../core/basics/keep'
import { ownName } from '../../core/outside/edition'
import { readDb } from './store'

/** Where windows keep their workspaces, each in a slot of its own. Nobody has more windows. */
export const SLOTS = ['autosave', ...Array.from({ length: 19 }, (_, n) => `autosave${n + 2}`)]

/** The slot of this window; empty until it has one. */
export let ownSlot = ''

/** What project a slot holds, and when it was written. */
export const aboutKey = (slot: string) => `${slot}.project`

/** The parts that the undo steps of a window need. */
export const undoKey = (slot: string) => `${slot}.undo`

interface Used {
  slot: string
  ts: number
  /** The state of the lesson that came with the document whose edits lie here. */
  carried?: number
}

/** The slots with something in them, the one written last first. */
function usedSlots(): Promise<Used[]> {
  return readDb(async (store) => {
    const kv = store('kv')
    const used: Used[] = []
    for (const slot of SLOTS) {
      if (!(await promisifyRequest(kv.getKey(slot)))) continue
      const { ts = 0, carried } = (await promisifyRequest(kv.get(aboutKey(slot)))) ?? {}
      used.push({ slot, ts, carried })
    }
    return used.sort((a, b) => b.ts - a.ts)
  })
}

/** How long, in ms, other windows are waited for that may just be closing. */
const PATIENCE = 1000
/** One that says that it is closing holds its slot until it has ended: a slow computer needs long. */
const LONG_PATIENCE = 10_000

/** Tells other windows that the one with this slot is closing. */
const closingKey = (slot: string) => ownName(`tolvane.closing ${slot}`)
const tellClosing = () => keep(closingKey(ownSlot), '1')

/** Asks for a lock and keeps it until the document ends. False when another window has it. */
function takeLock(name: string, options: LockOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) => {
      resolve(!!lock)
      return lock && new Promise(() => {})
    }
    navigator.locks.request(name, options, hold).catch(() => resolve(false))
  })
}

/** Gives up waiting for windows that may just be closing, `PATIENCE` after it was first asked. */
function patience(): () => AbortSignal {
  let signal: AbortSignal | undefined
  return () => (signal ??= AbortSignal.timeout(PATIENCE))
}

/** Waits for a window that may just be closing. False when it goes on. */
async function waitFor(name: string, slot: string, signal: AbortSignal): Promise<boolean> {
  if (await takeLock(name, { signal })) return true
  const isClosing = !!kept(closingKey(slot))
  return isClosing && takeLock(name, { signal: AbortSignal.timeout(LONG_PATIENCE) })
}

/** Holds a slot until the document ends. False when another window has it. */
async function hold(slot: string, limit: () => AbortSignal): Promise<boolean> {
  // Pages from unsafe servers can't tell windows apart.
  if (!navigator.locks) return true
  const name = `${await readDb((store) => store('kv').transaction.db.name)} ${slot}`
  // A busy browser answers late also when nobody has it.
  const isFree = await takeLock(name, { ifAvailable: true })
  if (!isFree && !(await waitFor(name, slot, limit()))) return false
  keep(closingKey(slot), null)
  return true
}

/** Under this name the browser remembers the slot of a window that is loaded again. */
const MEMORY = ownName('tolvane.slot')

/** Under this name the browser remembers that a window has had a slot. */
const USED = ownName('tolvane.slots')

/** Whether any window may have left work here. Some browsers have no storage that answers. */
export const hadSlots = () => !!kept(USED)

async function takeFirstFree(slots: string[]) {
  const limit = patience()
  for (const slot of slots) {
    if (!(await hold(slot, limit))) continue
    keep(MEMORY, slot, true)
    keep(USED, '1')
    ownSlot = slot
    window.addEventListener('pagehide', tellClosing)
    return
  }
}

const emptySlots = (used: Used[]) =>
  SLOTS.filter((slot) => slot !== ownSlot && !used.some((other) => other.slot === slot))

const isOfThisTab = ({ slot }: Used) => slot === kept(MEMORY, true)

/**
 * Takes the slot that the window had before it was loaded again, else the one written last. While
 * another window has that, this one begins anew. What was edited in a courseware stays for the library.
 */
export async function takeLastSlot() {
  if (ownSlot) return
  const used = await usedSlots()
  const own = used.filter(({ carried }) => carried === undefined)
  const wanted = [...own.filter(isOfThisTab), ...own.slice(0, 1)].map(({ slot }) => slot)
  await takeFirstFree([...new Set([...wanted, ...emptySlots(used)])])
}

/** The state of the lesson that this document brought along. */
export let carried: number | undefined

/** For a document with a lesson in it, which leaves alone what others have kept. */
export function noteCarried(state: number) {
  carried = state
}

/** Loaded again, such a document goes on in the slot with its edits. True when there is one. */
export async function takeSlotOfLesson(): Promise<boolean> {
  const edited = (await usedSlots()).find((used) => isOfThisTab(used) && used.carried === carried)
  if (edited) await takeFirstFree([edited.slot])
  return !!ownSlot
}

/** Takes an empty slot: what the last one holds must stay. */
export async function takeNewSlot() {
  await takeFirstFree(emptySlots(await usedSlots()))
}

/**
 * Takes over the slots of windows that were closed: nobody would look for their work there. A document with a
 * lesson in it only takes those of its like.
 */
export async function takeLeftSlots(): Promise<string[]> {
  const left: string[] = []
  const limit = patience()
  for (const used of await usedSlots()) {
    const isFree = carried === undefined || used.carried !== undefined
    if (isFree && used.slot !== ownSlot && (await hold(used.slot, limit))) left.push(used.slot)
  }
  return left
}

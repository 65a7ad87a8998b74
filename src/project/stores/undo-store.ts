import { promisifyRequest } from 'idb-keyval'
import { Parts } from '../records/parts'
import { needSlot } from './autosave-slot'
import { ownSlot, SLOTS, undoKey } from './own-slot'
import { addParts, readWithParts } from './part-store'
import type { Stores } from './store'

type FetchSamples = () => Promise<Float32Array>

/**
 * The parts of this window by their names, each needed as long as somebody holds the way back to it. What the
 * window kept there in an earlier run is of no use.
 */
const own = new Map<string, WeakRef<FetchSamples>>()

const ownParts = () => [...own].flatMap(([name, way]) => (way.deref() ? name : []))

/**
 * Keeps samples among the parts of all projects, where the autosave mostly has them already, and answers the
 * way back.
 */
export async function storeForUndo(samples: Float32Array): Promise<FetchSamples> {
  await needSlot()
  const parts = new Parts()
  const stand = parts.take(samples)
  const fetchSamples = async () => {
    const found: unknown = await readWithParts<unknown>(async () => stand)
    if (!(found instanceof Float32Array)) throw new Error('本机存储里没有了')
    return found
  }
  own.set(stand.$part, new WeakRef(fetchSamples))
  await addParts(parts, (store) => store('kv').put(ownParts(), undoKey(ownSlot)))
  return fetchSamples
}

/** The names of the parts that the undo steps of all windows need. */
export async function undoParts(store: Stores): Promise<string[]> {
  const others = SLOTS.filter((slot) => slot !== ownSlot)
  const lists = others.map((slot) => promisifyRequest(store('kv').get(undoKey(slot))))
  return [...ownParts(), ...(await Promise.all(lists)).flatMap((names) => names ?? [])]
}

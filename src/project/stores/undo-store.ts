import { promisifyRequest } from 'idb-keyval'
import { Parts } from '../records/parts'
import { needSlot } from './autosave-slot'
import { ownSlot, SLOTS, undoKey } from './own-slot'
import { readWithParts, writeWithParts } from './part-store'
import type { Stores } from './store'

/** Those of this window. What it kept there in an earlier run is of no use. */
const own = new Set<string>()

/**
 * Keeps samples among the parts of all projects, where the autosave mostly has them already, and answers the
 * way back.
 */
export async function storeForUndo(samples: Float32Array): Promise<() => Promise<Float32Array>> {
  await needSlot()
  const parts = new Parts()
  const stand = parts.take(samples)
  own.add(stand.$part)
  await writeWithParts(parts, (store) => store('kv').put([...own], undoKey(ownSlot)))
  return async () => {
    const found: unknown = await readWithParts<unknown>(async () => stand)
    if (!(found instanceof Float32Array)) throw new Error('本机存储里没有了')
    return found
  }
}

/** The names of the parts that the undo steps of all windows need. */
export async function undoParts(store: Stores): Promise<string[]> {
  const others = SLOTS.filter((slot) => slot !== ownSlot)
  const lists = others.map((slot) => promisifyRequest(store('kv').get(undoKey(slot))))
  return [...own, ...(await Promise.all(lists)).flatMap((names) => names ?? [])]
}

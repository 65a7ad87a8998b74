import { goesOn, isSameState, lineageOf } from '../records/lineage'
import type { Snapshot } from '../records/records'
import { type Card, listProjects } from '../stores/library-store'
import { readProject } from '../workspace/read-project'
import { restoreCovered } from '../workspace/restore'
import { inTurn } from '../workspace/turns'
import { savingPupil } from '../workspace/work-owner'
import { joinLibrary } from './load'

/**
 * The record as which a shared lesson was saved here, if nobody has edited it since. Other lessons from which it was
 * made have names of their own.
 */
async function findUnedited(snapshot: Snapshot): Promise<Card | undefined> {
  const cards = await listProjects().catch(() => [])
  const pupil = savingPupil()
  const isIts = ({ name, file, owner }: Card) => name === snapshot.name && !file && owner === pupil
  return cards.find((card) => isIts(card) && goesOn(snapshot, card))
}

/**
 * Opens a lesson that others share, in its record when it has one: that gets what has changed since. False when it
 * failed.
 */
export async function restoreShared(record: unknown): Promise<boolean> {
  const snapshot = readProject(record)
  if (!snapshot) return false
  // Its record tells by marks what it was made from, also when the shared lesson has none.
  snapshot.madeFrom = lineageOf(snapshot)
  const card = snapshot.ts ? await findUnedited(snapshot) : undefined
  if (card) snapshot.id = card.id
  const isThere = !!card && isSameState(card, snapshot)
  const library = { ts: isThere ? card.ts : card && snapshot.ts, isWhole: true }
  if (!(await restoreCovered(snapshot, { id: card?.id }, { library }))) return false
  if (card && !isThere) await inTurn(() => joinLibrary(snapshot))
  return true
}

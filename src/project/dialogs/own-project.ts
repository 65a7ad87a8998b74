import type { Snapshot } from '../records/records'
import { getCard, listProjects, nameOfCopy } from '../stores/library-store'
import { projNewId } from '../workspace/current'
import { isOwnProject, ownVersion } from '../workspace/work-owner'

/** Another pupil's project may lie here, which nobody finds by a file. */
async function makeWay(snapshot: Snapshot, id: string) {
  const isThere = await getCard(id).catch(() => undefined)
  const isSeen = !isThere || (await listProjects()).some((card) => card.id === id)
  if (!isSeen) snapshot.id = projNewId()
}

/**
 * Pupils who open one class project at one computer each make a project of their own, and another one of
 * every version that is handed out. Whoever opens the same file again finds the own work.
 */
export async function makeOwn(snapshot: Snapshot) {
  const { id = '', ts, name } = snapshot
  if (isOwnProject(id)) return makeWay(snapshot, id)
  const own = ownVersion(id, ts)
  const cards = await listProjects().catch(() => [])
  const known = cards.find((card) => card.id === own)
  const isOtherVersion = (card: { id: string; ts: number }) =>
    card.ts !== ts && (card.id === id || card.id.startsWith(`${id}@`))
  snapshot.id = own
  if (known) snapshot.name = known.name
  else if (cards.some(isOtherVersion)) snapshot.name = await nameOfCopy(name, '新发的')
}

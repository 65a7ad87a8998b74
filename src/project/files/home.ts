import { pause } from '../../core/basics/timing'
import { type Home, isKin } from '../records/lineage'
import type { Snapshot } from '../records/records'
import { type Card, listProjects } from '../stores/library-store'
import { isBound, nameOfFile, type ProjectFile, projSafeName } from '../workspace/current'
import { isSameFile } from './chosen-file'

/** What browsers add to the name of a download when there is one of that name. */
const COUNT = / ?\(\d+\)$/
const plainName = (label: string) => projSafeName(nameOfFile(label).replace(COUNT, ''))

/** Whether files or lessons have one name. Files can't have every name. */
export const isSameName = (a: string, b: string) => plainName(a) === plainName(b)

/** Drives that are gone may keep the system busy for long. In ms. */
const PATIENCE = 2000

async function look({ path, handle }: ProjectFile): Promise<boolean | undefined> {
  if (path) {
    const answer = await window.Tolvane?.readProjectPieces?.(path, () => false)
    return answer?.ok || (answer?.isGone ? false : undefined)
  }
  try {
    return !!(await handle?.getFile()) || undefined
  } catch (error) {
    return (error as Error).name === 'NotFoundError' ? false : undefined
  }
}

/** Whether a file still lies where it was; nothing when nobody can look. */
export const isThere = (file: ProjectFile) =>
  Promise.race([look(file).catch(() => undefined), pause(PATIENCE).then(() => undefined)])

/** Where the lesson of a record lives, seen from a file that names the same one. */
async function homeOf({ file: home, name }: Card, file: ProjectFile): Promise<Home> {
  if (!home || !isBound(home)) {
    const names = [name, home?.label ?? name]
    return names.some((known) => isSameName(known, file.label)) ? 'here' : 'elsewhere'
  }
  if (!isBound(file)) return isSameName(home.label, file.label) ? 'unclear' : 'elsewhere'
  const isStill = await isThere(home)
  if (isStill === undefined) return 'unclear'
  return isStill ? 'elsewhere' : 'here'
}

const livesIn = async ({ file: home }: Card, file: ProjectFile) =>
  !!home &&
  (isBound(home) || isBound(file) ? isSameFile(home, file) : isSameName(home.label, file.label))

/** A lesson of the library, and where it lives, seen from a file. */
export interface Found {
  card: Card
  home: Home
}

/** The record of the lesson that a file holds, if the library has one. */
export async function findLesson(
  snapshot: Snapshot,
  file: ProjectFile,
): Promise<Found | undefined> {
  const cards = await listProjects().catch(() => [])
  const named = cards.find(({ id }) => id === snapshot.id)
  if (named && (await livesIn(named, file))) return { card: named, home: 'here' }
  // A copy of another file names the lesson of that, until it is saved.
  for (const card of cards) {
    if (isKin(card, snapshot) && (await livesIn(card, file))) return { card, home: 'here' }
  }
  if (!named) return undefined
  // Older programs didn't note the file: it is that of the state.
  const isItsFile = !named.madeFrom && named.ts === snapshot.ts
  return { card: named, home: isItsFile ? 'here' : await homeOf(named, file) }
}

import { type Found, findLesson, isSameName } from '../files/home'
import { goesOn, isSameState, meet } from '../records/lineage'
import type { Snapshot } from '../records/records'
import { type Card, getCard, listProjects, nameOfCopy, putProject } from '../stores/library-store'
import { nameOfFile, type ProjectFile, projNewId } from '../workspace/current'
import { takeApart } from '../workspace/snapshot'
import { isOwnProject } from '../workspace/work-owner'
import { askChoice } from './ask-choice'
import { makeOwn } from './own-project'

/** Whatever a class project is called where it lies, a pupil has one record of each version. */
async function findRecord(snapshot: Snapshot, file: ProjectFile): Promise<Found | undefined> {
  const isHandedOut = !isOwnProject(snapshot.id!)
  await makeOwn(snapshot)
  if (!isHandedOut) return findLesson(snapshot, file)
  const card = await getCard(snapshot.id!).catch(() => undefined)
  return card && { card, home: 'here' }
}

/**
 * Gives the project of a file the record of its lesson, or one of its own beside that of another file. Answers
 * what the library has of it when that is later.
 */
export async function meetLibrary(
  snapshot: Snapshot,
  file: ProjectFile,
): Promise<Found | undefined> {
  const found = await findRecord(snapshot, file)
  if (!found) return undefined
  const meeting = meet(snapshot, found.card, found.home)
  if (meeting !== 'own') snapshot.id = found.card.id
  else {
    snapshot.id = projNewId()
    if (!isSameName(file.label, snapshot.name)) snapshot.name = nameOfFile(file.label)
  }
  return meeting === 'ask' ? found : undefined
}

const timeOf = (ts: number) =>
  new Date(ts).toLocaleString('zh-CN', { dateStyle: 'long', timeStyle: 'short' })

const LATER = { library: '打开项目库里的', file: '打开文件里的' }

/** Which of two states of a project the teacher wants. `null` when neither. */
export function askWhich(file: Snapshot, { card, home }: Found, label: string) {
  const { ts, file: other } = card
  const place =
    home === 'unclear'
      ? `项目库里的属于「${other!.path ?? other!.label}」，现在看不到那个文件。`
      : ''
  // By clocks that were wrong the later state can have the earlier time.
  const states =
    ts < file.ts
      ? `项目库里有同一个项目更新的内容，是从「${label}」里的接着做的。`
      : `「${label}」里是 ${timeOf(file.ts)} 的内容，项目库里有同一个项目更新的内容（${timeOf(ts)}）。`
  return askChoice('项目库里的更新', `${states}${place}要打开哪一个？`, LATER)
}

/**
 * Before the library's state is shown in place of that of a file, which a save may then replace: the library
 * keeps what it hasn't got.
 */
export async function keepOlder(snapshot: Snapshot, later: Card) {
  const isKept = async () => (await listProjects()).some((card) => isSameState(card, snapshot))
  if (goesOn(later, snapshot) || (await isKept())) return
  const name = await nameOfCopy(snapshot.name, '较早的版本')
  await putProject(takeApart({ ...snapshot, id: projNewId(), name }))
}

import { operation } from '../../core/joints/operation'
import { signOut, user } from '../../core/outside/server'
import { isPupil, type User } from '../../core/outside/user'
import { afterClass } from '../../core/state/audience'
import { copyToLibrary, covered, whyNot } from '../files/save-in-place'
import { keepNow } from '../stores/autosave'
import { savedState } from '../workspace/changes'
import { isIn } from '../workspace/copies'
import { allDone, inTurn } from '../workspace/turns'
import { noteWorkOf, workOwner } from '../workspace/work-owner'
import { askAboutWork, type Words } from './ask-work'
import { followAnswer, projWipeAll, workIsThere } from './new-project'

/*
 * Pupils share computers. When one signs out, or another one signs in, be it days later, the workbench
 * becomes empty. What a teacher was signed in over stays, and so does all work when a sign-in ends by itself.
 */

/** Often it is the next pupil who reads this. */
const WORDS: Words = {
  title: '换人使用',
  lead: '工作台里有一份作品，现在的样子还没有保存，也没有交给老师，可能是上一位同学的。先把它存成项目文件（.tolvane），以后还能打开。',
  loss: '换人后工作台会清空：不保存的话，这份作品就找不回来了。',
  plain: '不保存，清空',
  save: '保存并清空',
  noPlace: '点「保存并清空」时选文件夹',
}

/** Whether a class has the work as it is now, or may have it. */
export const isHandedIn = operation(async () => isIn('class'))

/**
 * Asks about work that would be lost. False when it has to stay. What a class has goes into the library
 * unasked: once the lesson is over, its pupil sees it nowhere else.
 */
async function mayEmpty(): Promise<boolean> {
  await workIsThere()
  if (savedState() === '已保存') return true
  if (!(await isHandedIn())) return followAnswer(await askAboutWork(WORDS))
  const failure = await inTurn(() => covered(() => whyNot(copyToLibrary())))
  if (!failure) return true
  const lead = `作品已经交给老师，但没能留在这台电脑上：${failure}。先把它存成项目文件（.tolvane），以后还能接着做。`
  return followAnswer(await askAboutWork({ ...WORDS, lead }))
}

function emptyWorkbench(next?: User) {
  projWipeAll()
  noteWorkOf(next?.id)
  // At once and whatever the switch says: the next start must not bring it back.
  keepNow()
}

const isOfOther = (who: User) =>
  isPupil(who) && typeof workOwner === 'number' && workOwner !== who.id

async function giveWay(who: User): Promise<boolean> {
  // The workspace of the last time may still be coming back.
  await allDone()
  if (!isOfOther(who)) return true
  const before = user()?.id
  await new Promise<void>(afterClass)
  // Who has signed in meanwhile goes on with it.
  if (user()?.id !== before || !(await mayEmpty())) return false
  emptyWorkbench(who)
  return true
}

/** Several requests may find the same pupil signed in: one question is enough. */
const giving = new Map<number, Promise<boolean>>()

/** The wrapper for whoever signs in: another pupil finds nothing of the one before. */
export const afterOtherPupil = (below: (who: User) => Promise<boolean>) => async (who: User) => {
  if (!isPupil(who)) return below(who)
  const way = giving.get(who.id) ?? giveWay(who).finally(() => giving.delete(who.id))
  giving.set(who.id, way)
  return (await way) && below(who)
}

/** Signs out. False when a pupil's work has to stay, and with it the sign-in. */
export async function leaveWork(): Promise<boolean> {
  const isPupils = typeof workOwner === 'number'
  if (isPupils && !(await mayEmpty())) return false
  signOut()
  if (isPupils) emptyWorkbench()
  return true
}

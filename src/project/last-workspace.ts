import { isStorageForbidden } from '../core/basics/keep'
import { carriesLesson } from '../core/outside/courseware'
import { reason, toast } from '../core/windows/messages'
import { type Busy, hideLoading, showLoading, updateLoading } from '../core/work/busy'
import { homeExpanded } from '../workbench/home'
import { openCarried } from './carried'
import { keepLeftWork } from './left-work'
import { readSlot, type Slot, slotParts } from './stores/autosave-slot'
import { takeEndings } from './stores/ending'
import { libraryParts } from './stores/library-store'
import { ownSlot, takeLastSlot, takeNewSlot } from './stores/own-slot'
import { partUsers, sweepParts } from './stores/part-store'
import { SAVE_ELSEWHERE } from './stores/store'
import { undoParts } from './stores/undo-store'
import { isFilled, readProject } from './workspace/read-project'
import { restore, tellOpened } from './workspace/restore'
import { allDone, restoreInTurn } from './workspace/turns'

const READING = '正在读取上次的项目…'

/** Set while the workspace of the last time comes back. */
let returning: { text: string; busy?: Busy } | undefined

/** Says how far it is, whether or not anybody waits for it yet. */
function tell(text: string) {
  returning!.text = text
  if (returning!.busy) updateLoading(returning!.busy, text)
}

/** The home page can be used meanwhile; the workbench behind it can't. */
function cover() {
  if (returning) returning.busy ??= showLoading(returning.text)
}

async function bringBack({ snapshot, project }: Slot) {
  const title = snapshot.name ? `正在恢复项目「${snapshot.name}」…` : READING
  tell(title)
  if (!homeExpanded()) cover()
  // What nobody has begun yet has no name.
  if (project?.isEmpty && !project.id) snapshot.name = ''
  const autosave = { ts: snapshot.ts, isWhole: true }
  await restore(snapshot, project ?? {}, { ...project?.copies, autosave }, (progress) =>
    tell(`${title} ${progress}`),
  )
  tellOpened()
}

/** Restores what the autosave kept, silently behind the home page. */
async function projAutoBoot() {
  try {
    await takeEndings()
    await takeLastSlot()
    const slot = await readSlot(ownSlot, (percent) => tell(`${READING} ${percent}`))
    const snapshot = readProject(slot?.snapshot)
    if (snapshot && isFilled(snapshot)) await bringBack({ ...slot, snapshot })
  } catch (error) {
    console.error('The last workspace was not restored', error)
    // Without a storage there is none. On a full disk it may be there again later.
    if (isStorageForbidden()) toast(`${reason(error)}。${SAVE_ELSEWHERE}`, 6000, true)
    else if (window.indexedDB) toast(`恢复项目失败：${reason(error)}`, 6000, true)
    // It stays where it is, for a program that can read it: this window goes on elsewhere.
    if (ownSlot) await takeNewSlot()
  } finally {
    if (returning?.busy) hideLoading(returning.busy)
    returning = undefined
  }
}

/** The layer for leaving the home page: who is quick waits for the workspace. */
export function coverAfterHome(below: (shown: boolean) => void) {
  return (shown: boolean) => {
    below(shown)
    if (!shown) cover()
  }
}

/** The wrapper for what needs the lesson: it begins when the lesson is back. */
export function afterReturn<A extends unknown[]>(below: (...args: A) => void) {
  return (...args: A) => {
    if (returning) allDone().then(() => below(...args))
    else below(...args)
  }
}

export function startLastWorkspace() {
  partUsers.push(libraryParts, slotParts, undoParts)
  if (carriesLesson()) {
    openCarried()
    return
  }
  // What is made before the workspace comes would be lost under it.
  returning = { text: READING }
  restoreInTurn(projAutoBoot)
    .then(keepLeftWork)
    .then(sweepParts)
    .catch((error) => console.error('The autosave was not read', error))
}

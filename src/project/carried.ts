import { keep, kept } from '../core/basics/keep'
import { takeCarriedText } from '../core/outside/courseware'
import { reason, toast } from '../core/windows/messages'
import { hideLoading, showLoading } from '../core/work/busy'
import { lessonEnterPrep, lessonStartTeach } from '../lesson/deck/modes'
import { lessonApply } from '../lesson/deck/pages'
import { LESSON } from '../lesson/records/state'
import { showHome } from '../workbench/home'
import { readFile } from './dialogs/load'
import { workIsThere } from './dialogs/new-project'
import { copyToLibrary, covered, whyNot } from './files/save-in-place'
import { keepLeftWork } from './left-work'
import { goesOn, isOfLaterIssue } from './records/lineage'
import type { Snapshot } from './records/records'
import { needSlot, readSlot, type Slot } from './stores/autosave-slot'
import { takeEndings } from './stores/ending'
import { type Card, getProject, listProjects } from './stores/library-store'
import { hadSlots, noteCarried, takeSlotOfLesson } from './stores/own-slot'
import { SAVE_ELSEWHERE } from './stores/store'
import type { KeptCopies } from './workspace/copies'
import { readProject } from './workspace/read-project'
import { restore, tellOpened } from './workspace/restore'
import { inTurn, restoreInTurn } from './workspace/turns'

async function readCarried() {
  const snapshot = await readFile({ read: async (take) => takeCarriedText().forEach(take) })
  if (!snapshot) throw new Error('文件里没有课件')
  return snapshot
}

/** The file has all of it: nothing needs to be kept before an edit. */
const UNEDITED: KeptCopies = { autosave: { isWhole: true }, library: { isWhole: true } }

/** Under this name a window remembers that it is loaded again to show the lesson as it was handed out. */
const ANEW = 'tolvane.anew'

/** What was written into this lesson and is in the library by now. */
async function fromLibrary(lesson: Snapshot): Promise<Slot | undefined> {
  await keepLeftWork()
  const isWrittenHere = (card: Card) =>
    goesOn(card, lesson) && !goesOn(lesson, card) && !isOfLaterIssue(card, lesson)
  const card = (await listProjects()).find(isWrittenHere)
  const snapshot = card && (await getProject(card.id))
  if (!snapshot) return undefined
  const copies = { library: { ts: snapshot.ts, isWhole: true } }
  return { snapshot, project: { id: card.id, copies } }
}

/**
 * What was written into this lesson on this computer, if anything. Whoever opens it for the first time needn't
 * wait for the storage, which some browsers don't have for files.
 */
async function workBefore(lesson: Snapshot): Promise<Slot | undefined> {
  if (!hadSlots()) return undefined
  try {
    await takeEndings()
    return (await takeSlotOfLesson()) ? await readSlot() : await fromLibrary(lesson)
  } catch (error) {
    console.error('What was written into this lesson was not read', error)
    return undefined
  }
}

/** How the lesson was opened: for the first time, with what was written into it, or without that. */
type Way = 'new' | 'written' | 'anew'

const WORDS: Record<Way, [text: string, ms: number]> = {
  new: ['课件已打开：← → 翻页，地图可以拖动缩放，Esc 回到编辑', 5200],
  written: [
    '接着上次在这台电脑上写的。想看发下来的样子：按 Esc，再点「文件」里的「发下来的样子」',
    8000,
  ],
  anew: ['这是发下来的样子。写过的在项目库里：「文件」里的「打开项目」', 8000],
}

/** Opens the lesson, with what was written into it unless it is wanted anew. */
async function openLesson(): Promise<Way> {
  const lesson = await readCarried()
  noteCarried(lesson.ts)
  const isAnew = !!kept(ANEW, true)
  keep(ANEW, null, true)
  const slot = isAnew ? undefined : await workBefore(lesson)
  const written = readProject(slot?.snapshot)
  if (!written) {
    await restore(lesson, {}, UNEDITED)
    return isAnew ? 'anew' : 'new'
  }
  const copies = { ...slot?.project?.copies, autosave: { isWhole: true } }
  await restore(written, slot?.project ?? {}, copies)
  return 'written'
}

/** Shows the lesson as it was handed out. What was written into it stays in the library. */
export async function openAsHandedOut() {
  await workIsThere()
  const failure = await inTurn(() => covered(() => whyNot(copyToLibrary())))
  if (failure) return toast(`现在写的没能存进项目库：${failure}。${SAVE_ELSEWHERE}`, 6000, true)
  keep(ANEW, '1', true)
  location.reload()
}

/** The end of the document needs a place for the edits at once. */
const needPlace = () =>
  needSlot().catch((error) => console.error('There is no place for edits', error))

/** Opens the lesson that the document brings along, and shows it to the class. */
export async function openCarried() {
  const busy = showLoading('正在打开课件…')
  try {
    const way = await restoreInTurn(openLesson)
    lessonApply(0)
    if (!LESSON.slides.length) lessonEnterPrep()
    lessonStartTeach()
    tellOpened(...WORDS[way])
  } catch (error) {
    console.error('The lesson of this document was not opened', error)
    toast(`课件打不开：${reason(error)}`, 8000, true)
    showHome(true)
  } finally {
    hideLoading(busy)
    needPlace()
  }
}

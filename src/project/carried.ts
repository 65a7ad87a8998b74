import { takeCarriedText } from '../core/outside/courseware'
import { reason, toast } from '../core/windows/messages'
import { hideLoading, showLoading } from '../core/work/busy'
import { lessonEnterPrep, lessonStartTeach } from '../lesson/deck/modes'
import { lessonApply } from '../lesson/deck/pages'
import { LESSON } from '../lesson/records/state'
import { showHome } from '../workbench/home'
import { readFile } from './dialogs/load'
import { needSlot, readSlot, type Slot } from './stores/autosave-slot'
import { takeEndings } from './stores/ending'
import { isLoadedAgain, takeSlotOfLesson } from './stores/own-slot'
import type { KeptCopies } from './workspace/copies'
import { readProject } from './workspace/read-project'
import { restore, tellOpened } from './workspace/restore'
import { restoreInTurn } from './workspace/turns'

async function readCarried() {
  const snapshot = await readFile({ read: async (take) => takeCarriedText().forEach(take) })
  if (!snapshot) throw new Error('文件里没有课件')
  return snapshot
}

/** The file has all of it: nothing needs to be kept before an edit. */
const UNEDITED: KeptCopies = { autosave: { isWhole: true }, library: { isWhole: true } }

/**
 * The edits that this tab has made before it was loaded again. Whoever opens the lesson for the first time
 * needn't wait for the storage, which some browsers don't have for files.
 */
async function editsBefore(state: number): Promise<Slot | undefined> {
  try {
    if (isLoadedAgain()) await takeEndings()
    return (await takeSlotOfLesson(state)) ? await readSlot() : undefined
  } catch (error) {
    console.error('The edits of this lesson were not read', error)
    return undefined
  }
}

/** Opens the lesson, with those edits. */
async function openLesson() {
  const carried = await readCarried()
  const slot = await editsBefore(carried.ts)
  const edited = readProject(slot?.snapshot)
  if (!edited) return restore(carried, {}, UNEDITED)
  return restore(edited, slot?.project ?? {}, {
    ...slot?.project?.copies,
    autosave: { isWhole: true },
  })
}

/** The end of the document needs a place for the edits at once. */
const needPlace = () =>
  needSlot().catch((error) => console.error('There is no place for edits', error))

/** Opens the lesson that the document brings along, and shows it to the class. */
export async function openCarried() {
  const busy = showLoading('正在打开课件…')
  try {
    await restoreInTurn(openLesson)
    lessonApply(0)
    if (!LESSON.slides.length) lessonEnterPrep()
    lessonStartTeach()
    tellOpened('课件已打开：← → 翻页，地图可以拖动缩放，Esc 回到编辑', 5200)
  } catch (error) {
    console.error('The lesson of this document was not opened', error)
    toast(`课件打不开：${reason(error)}`, 8000, true)
    showHome(true)
  } finally {
    hideLoading(busy)
    needPlace()
  }
}

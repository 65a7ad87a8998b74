import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { leaveWorkspaceForLesson } from '../../lesson/deck/modes'
import { liveEnv } from '../../lesson/records/environments'
import { LESSON, slideOf } from '../../lesson/records/state'
import { commitTextInput } from '../../mapview/tools/text-input'
import { homeExpanded, showHome } from '../../workbench/home'
import type { Snapshot } from '../records/records'
import { mayGo } from './changes'
import { type KeptCopies, noteOpened } from './copies'
import { type Project, setProject } from './current'
import { readProject } from './read-project'
import { readWorkspace, type Step, type Workspace } from './read-workspace'
import { showWorkspace } from './show-workspace'
import { takeWorkspace } from './snapshot'
import { restoreInTurn } from './turns'
import { noteWorkOf, type Owner } from './work-owner'

/** What the workbench shows, for the case that a project can't take its place. */
function workspaceNow(): Workspace {
  const { snapshot } = takeWorkspace()
  const { slides, cur } = LESSON
  return { snapshot, slides, cur, env: slideOf()?.env ?? liveEnv(), lacking }
}

/** What was missing in the record of the open project, in words. */
let lacking: string[] = []

/** Whether the record of the open project has more than could be read: then only a save may replace it. */
export const hasGaps = () => lacking.length > 0

/** The name of a state of the project that now lies beside it in the library. */
let aside: string | undefined

export function noteAside(name: string | undefined) {
  aside = name
}

/** Why the project that was opened isn't in the library, too. */
let refusal: string | undefined

export function noteRefusal(why: string) {
  refusal = why
}

/**
 * Says what was opened, if anything, what it lacks, and where another state of it is. `otherwise` is said when
 * there is none.
 */
export function tellOpened(text = '', ms = 2800, otherwise = '') {
  const gaps = lacking.length ? `缺少${lacking.join('、')}` : ''
  const loss = [gaps, refusal && `没能存进项目库：${refusal}`].filter(Boolean).join('，')
  const other = aside ? `这台电脑上的改动在项目库的「${aside}」里` : otherwise
  const words = [[text, loss].filter(Boolean).join('，但'), other].filter(Boolean).join('。')
  if (words) toast(words, loss || aside ? 8000 : ms, !!loss)
}

type Known = Partial<Project> & { owner?: Owner }

/** Puts a project that was read in place of the workspace. When it fails, the workspace is as it was. */
function put(workspace: Workspace, project: Known, copies: KeptCopies) {
  const before = workspaceNow()
  try {
    showWorkspace(workspace)
  } catch (error) {
    showWorkspace(before)
    throw error
  }
  setProject({ ...project, name: workspace.snapshot.name })
  noteOpened(copies, workspace.snapshot)
  noteWorkOf(project.owner)
  lacking = workspace.lacking
  aside = refusal = undefined
}

/**
 * Puts a project in place of the workspace. Tells which project is open then, and where there are copies of
 * it. Only to be called in turn.
 */
export async function restore(snapshot: Snapshot, project: Known, copies: KeptCopies, step?: Step) {
  put(await readWorkspace(snapshot, step), project, copies)
}

/** Nobody waits for the project any more. */
export class GivenUp extends Error {}

/** Who covers the window while a project comes, and asks about the work on the screen. */
export interface Waiting {
  /** Hears how far it is. */
  tell(progress: string): void
  /** Fails with `GivenUp`. */
  goOn(): void
  /** Asks about what was edited since the last question. Fails likewise when the work has to stay. */
  makeRoom(): Promise<void>
}

/** Restores while the busy overlay covers the window. False when it failed, with a message. */
export async function restoreCovered(
  snapshot: Snapshot,
  project: Partial<Project>,
  copies: KeptCopies,
  waiting?: Waiting,
): Promise<boolean> {
  const title = `正在恢复项目${snapshot.name && `「${snapshot.name}」`}…`
  const busy = waiting ? undefined : showLoading(title)
  try {
    const workspace = await readWorkspace(snapshot, (progress) => {
      if (busy) updateLoading(busy, `${title} ${progress}`)
      waiting?.tell(progress)
      waiting?.goOn()
    })
    const putIfFree = async () => {
      // What still comes up in a text that is open counts, too.
      commitTextInput()
      if (waiting && !mayGo()) return false
      put(workspace, project, copies)
      return true
    }
    while (!(await restoreInTurn(putIfFree))) await waiting!.makeRoom()
    leaveWorkspaceForLesson()
    return true
  } catch (error) {
    if (error instanceof GivenUp) throw error
    console.error('The project was not restored', error)
    toast(`恢复项目失败：${reason(error)}`, 4200, true)
    return false
  } finally {
    if (busy) hideLoading(busy)
  }
}

/**
 * Opens a project that came from elsewhere, such as the cloud: it has no record or file here.
 * `silent` leaves the home page where it is and says nothing but failures.
 */
export async function projRestore(record: unknown, silent?: boolean): Promise<boolean> {
  const snapshot = readProject(record)
  if (!snapshot) {
    if (!silent) toast('项目数据无效', 2600, true)
    return false
  }
  // It is still there, and nothing is lost until it is edited.
  if (!(await restoreCovered(snapshot, {}, { library: { isWhole: true } }))) return false
  if (silent) return true
  if (homeExpanded()) showHome(false)
  tellOpened(`项目「${snapshot.name}」已恢复`)
  return true
}

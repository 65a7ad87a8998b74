import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading } from '../../core/work/busy'
import { leaveWorkspaceForLesson } from '../../lesson/deck/modes'
import { liveEnv } from '../../lesson/records/environments'
import { LESSON, slideOf } from '../../lesson/records/state'
import { homeExpanded, showHome } from '../../workbench/home'
import type { Snapshot } from '../records/records'
import { type KeptCopies, noteOpened } from './copies'
import { type Project, setProject } from './current'
import { readProject } from './read-project'
import { readWorkspace, type Workspace } from './read-workspace'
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

/** Says what was opened, if anything, and what it lacks. */
export function tellOpened(text = '', ms = 2800) {
  const loss = lacking.length ? `缺少${lacking.join('、')}` : ''
  const words = [text, loss].filter(Boolean).join('，但')
  if (words) toast(words, loss ? 8000 : ms, !!loss)
}

/**
 * Puts a project in place of the workspace. When it fails, the workspace is as it was. Tells which
 * project is open then, and where there are copies of it. Only to be called in turn.
 */
export async function restore(
  snapshot: Snapshot,
  project: Partial<Project> & { owner?: Owner },
  copies: KeptCopies,
) {
  const workspace = await readWorkspace(snapshot)
  const before = workspaceNow()
  try {
    showWorkspace(workspace)
  } catch (error) {
    showWorkspace(before)
    throw error
  }
  setProject({ ...project, name: snapshot.name })
  noteOpened(copies)
  noteWorkOf(project.owner)
  lacking = workspace.lacking
}

/** Restores while the busy overlay covers the window. False when it failed, with a message. */
export async function restoreCovered(
  snapshot: Snapshot,
  project: Partial<Project>,
  copies: KeptCopies,
): Promise<boolean> {
  const busy = showLoading(`正在恢复项目${snapshot.name && `「${snapshot.name}」`}…`)
  try {
    await restoreInTurn(() => restore(snapshot, project, copies))
    leaveWorkspaceForLesson()
    return true
  } catch (error) {
    console.error('The project was not restored', error)
    toast(`恢复项目失败：${reason(error)}`, 4200, true)
    return false
  } finally {
    hideLoading(busy)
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

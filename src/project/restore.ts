import { hideLoading, showLoading } from '../core/busy'
import { reason, toast } from '../core/messages'
import { liveEnv } from '../lesson/environments'
import { LESSON, slideOf } from '../lesson/state'
import { homeExpanded, showHome } from '../workbench/home'
import { type Copy, markOnly } from './changes'
import { type Project, setProject } from './current'
import { readProject } from './read-project'
import { readWorkspace, type Workspace } from './read-workspace'
import type { Snapshot } from './records'
import { showWorkspace } from './show-workspace'
import { takeWorkspace } from './snapshot'
import { restoreInTurn } from './turns'

/** What the workbench shows, for the case that a project can't take its place. */
function workspaceNow(): Workspace {
  const { snapshot } = takeWorkspace()
  const { slides, cur } = LESSON
  return { snapshot, slides, cur, env: slideOf()?.env ?? liveEnv() }
}

/**
 * Puts a project in place of the workspace. When it fails, the workspace is as it was. Tells which
 * project is open then, and where there are copies of it. Only to be called in turn.
 */
export async function restore(snapshot: Snapshot, project: Partial<Project>, ...copies: Copy[]) {
  const workspace = await readWorkspace(snapshot)
  const before = workspaceNow()
  try {
    showWorkspace(workspace)
  } catch (error) {
    showWorkspace(before)
    throw error
  }
  setProject({ ...project, name: snapshot.name, ts: snapshot.ts })
  markOnly(...copies)
}

/** Restores while the busy overlay covers the window. False when it failed, with a message. */
export async function restoreCovered(
  snapshot: Snapshot,
  project: Partial<Project>,
  ...copies: Copy[]
): Promise<boolean> {
  const busy = showLoading(`正在恢复项目「${snapshot.name}」…`)
  try {
    await restoreInTurn(() => restore(snapshot, project, ...copies))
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
  if (!(await restoreCovered(snapshot, {}))) return false
  if (silent) return true
  if (homeExpanded()) showHome(false)
  toast(`项目「${snapshot.name}」已恢复`, 2800)
  return true
}

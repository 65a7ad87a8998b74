import { hideLoading, showLoading } from '../core/busy'
import { reason, toast } from '../core/messages'
import { liveEnv } from '../lesson/environments'
import { LESSON, slideOf } from '../lesson/state'
import { homeExpanded, showHome } from '../workbench/home'
import { type Copy, markOnly } from './changes'
import { type Project, setProject } from './current'
import { oneByOne } from './one-by-one'
import { readWorkspace, type Workspace } from './read-workspace'
import type { Snapshot } from './records'
import { showWorkspace } from './show-workspace'
import { takeWorkspace } from './snapshot'

const turns = oneByOne()
let waiting = 0

/** While a project is restored, nothing may be written in place of the last autosave. */
export const isRestoring = () => waiting > 0

/** Settles when nothing is being restored. */
export const restored = () => turns(async () => {})

/** Does what ends in a restore when all restores before it have ended. */
export async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  waiting++
  try {
    return await turns(work)
  } finally {
    waiting--
  }
}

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
  setProject({ name: snapshot.name, ...project })
  markOnly(...copies)
}

/** Restores while the busy overlay covers the window. False when it failed, with a message. */
export async function restoreCovered(
  snapshot: Snapshot,
  project: Partial<Project>,
  ...copies: Copy[]
): Promise<boolean> {
  const busy = showLoading(`正在恢复项目「${snapshot.name ?? ''}」…`)
  try {
    await inTurn(() => restore(snapshot, project, ...copies))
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
export async function projRestore(snapshot: Snapshot, silent?: boolean): Promise<boolean> {
  if (!Array.isArray(snapshot?.layers)) {
    if (!silent) toast('项目数据无效', 2600, true)
    return false
  }
  if (!(await restoreCovered(snapshot, {}))) return false
  if (silent) return true
  if (homeExpanded()) showHome(false)
  toast(`项目「${snapshot.name}」已恢复`, 2800)
  return true
}

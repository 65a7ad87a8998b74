import { type Busy, hideLoading, showLoading } from '../core/busy'
import { reason, toast } from '../core/messages'
import { homeExpanded } from '../workbench/home'
import { keepFailedSlot, readSlot, type Slot } from './autosave-slot'
import { isProject } from './read-workspace'
import { inTurn, restore, restored } from './restore'

/** Set while the workspace of the last time comes back. */
let returning: { name: string; busy?: Busy } | undefined

/** The home page can be used meanwhile; the workbench behind it can't. */
function cover() {
  if (returning) returning.busy ??= showLoading(`正在恢复项目「${returning.name}」…`)
}

async function bringBack(slot: Slot) {
  const { snapshot, project } = slot
  returning = { name: snapshot.name }
  if (!homeExpanded()) cover()
  try {
    await restore(
      snapshot,
      project ?? {},
      'autosave',
      ...(project?.isKept ? ['project' as const] : []),
    )
  } catch (error) {
    console.error('The last workspace was not restored', error)
    toast(`恢复项目失败：${reason(error)}`, 4200, true)
    await keepFailedSlot(slot)
  } finally {
    if (returning.busy) hideLoading(returning.busy)
    returning = undefined
  }
}

/** Restores what the autosave kept, silently behind the home page. */
async function projAutoBoot() {
  const slot = await readSlot()
  if (slot && isProject(slot.snapshot)) await bringBack(slot)
}

/** The layer for leaving the home page: who is quick waits for the workspace. */
export function coverAfterHome(below: (shown: boolean) => void) {
  return (shown: boolean) => {
    below(shown)
    if (!shown) cover()
  }
}

/** The layer for what needs the lesson: it begins when the lesson is back. */
export function afterReturn(below: () => void) {
  return () => {
    if (returning) restored().then(below)
    else below()
  }
}

export function startLastWorkspace() {
  inTurn(projAutoBoot).catch((error) => console.error('The autosave was not read', error))
}

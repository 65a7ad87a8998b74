import { clearSlot, readSlot, type Slot } from './stores/autosave-slot'
import { getCard, isLeftCopy, nameOfCopy, putProject } from './stores/library-store'
import { carried, takeLeftSlots } from './stores/own-slot'
import { projNewId } from './workspace/current'
import { takeApart } from './workspace/snapshot'

/** The record for such work: a new one, unless it went on with one that was made here. */
async function recordFor({ snapshot, project }: Slot, pupil?: number) {
  const known = project?.id ? await getCard(project.id) : undefined
  if (known && isLeftCopy(known)) return { id: known.id, name: known.name }
  const kind = carried === undefined ? '关闭的窗口' : '课件里写的'
  return { id: projNewId(pupil), name: await nameOfCopy(snapshot.name, kind) }
}

/**
 * Work of windows that were closed without saving it as a project is found in the library, that of a pupil
 * by this pupil alone.
 */
export async function keepLeftWork() {
  for (const name of await takeLeftSlots()) {
    const slot = (await readSlot(name))!
    const { snapshot, project } = slot
    const { library, file } = project?.copies ?? {}
    const isKept = library?.isWhole || file?.isWhole || project?.isEmpty
    if (!isKept) {
      const pupil = typeof project?.owner === 'number' ? project.owner : undefined
      const record = await recordFor(slot, pupil)
      await putProject(takeApart({ ...snapshot, ...record }), { pupil })
    }
    await clearSlot(name)
  }
}

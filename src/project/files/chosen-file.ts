import { type Failed, HEAD, readBlob, stateInHead } from '../../app/bridge-types'
import { COURSEWARE_START } from '../../core/outside/courseware'
import type { ProjectFile } from '../workspace/current'

/** What to tell of a refusal by the host. */
export function failure(answer: Failed | undefined): Error {
  return new Error(answer?.error || '未知错误')
}

/** A file on its way into the program. */
export interface ChosenFile {
  file: ProjectFile
  /** Reads it as it is now, piece by piece, until `take` answers false. */
  read(take: (piece: string) => unknown): Promise<void>
}

async function readByHost(path: string, take: (piece: string) => unknown) {
  const answer = await window.Tolvane!.readProjectPieces(path, take)
  if (!answer.ok) throw failure(answer)
}

/** The file that a project is bound to. */
export function boundFile(file: ProjectFile): ChosenFile {
  const { path, handle } = file
  if (path) return { file, read: (take) => readByHost(path, take) }
  return { file, read: async (take) => readBlob(await handle!.getFile(), take) }
}

async function headOf({ read }: Pick<ChosenFile, 'read'>): Promise<string> {
  let head = ''
  await read((piece) => {
    head = piece.slice(0, HEAD)
    return false
  })
  return head
}

/** Which state of its project a file holds. */
export const stateOf = async (chosen: ChosenFile) => stateInHead(await headOf(chosen))

/** What a file is by its first letters, whatever it is called by now. */
export async function kindOf(
  chosen: Pick<ChosenFile, 'read'>,
): Promise<'project' | 'courseware' | undefined> {
  const head = await headOf(chosen)
  if (head.startsWith(COURSEWARE_START)) return 'courseware'
  return /^\s*\{/.test(head) && stateInHead(head) !== undefined ? 'project' : undefined
}

/** Whether both are the same file. */
export async function isSameFile(a: ProjectFile | undefined, b: ProjectFile): Promise<boolean> {
  if (a?.handle && b.handle) return a.handle.isSameEntry(b.handle)
  return !!a?.path && a.path === b.path
}

import { type Failed, HEAD, readBlob, stateInHead } from '../../app/bridge-types'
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

/** Which state of its project a file holds. */
export async function stateOf({ read }: ChosenFile): Promise<number | undefined> {
  let head = ''
  await read((piece) => {
    head = piece.slice(0, HEAD)
    return false
  })
  return stateInHead(head)
}

/** Whether both are the same file. */
export async function isSameFile(a: ProjectFile | undefined, b: ProjectFile): Promise<boolean> {
  if (a?.handle && b.handle) return a.handle.isSameEntry(b.handle)
  return !!a?.path && a.path === b.path
}

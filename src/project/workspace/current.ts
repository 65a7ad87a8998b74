import { announce } from '../../core/joints/announce'
import { safeFileName } from '../../core/work/files'
import { ownerMark } from './work-owner'

/** The file that a project is saved to without asking. */
export interface ProjectFile {
  /** Its name, for messages. */
  label: string
  /** On the desktop. */
  path?: string
  /** In a browser. */
  handle?: FileSystemFileHandle
}

/** Whether a project can be written there again: a download can't. */
export const isBound = (file: ProjectFile) => !!(file.path || file.handle)

/** Name of the open project; empty while it has none. */
export let projName = ''

/** Its name in the library; empty until it is saved or opened. */
export let projId = ''

export let projFile: ProjectFile | undefined

export interface Project {
  name: string
  id: string
  file?: ProjectFile
}

/** What a project without a name could be called. */
let suggested = ''

/** Suggests a name for the open project, which only gets it from whoever saves it. */
export function suggestName(name: string) {
  suggested = name
}

/** Tells which project is open. Absent fields are forgotten. */
export function setProject({ name, id, file }: Partial<Project>) {
  suggested = ''
  projName = name ?? ''
  projId = id ?? ''
  projFile = file
  announce('saved')
}

/** A new name for the library: the time and chance, and whose it is. */
export function projNewId(pupil?: number): string {
  return `p${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}${ownerMark(pupil)}`
}

export const PROJ_EXT = '.tolvane'

/** The name of a project's file, without its ending. */
export function projSafeName(name?: string): string {
  return safeFileName(name ?? '').trim() || '项目'
}

/** The project that a file holds, by the name of the file. */
export function nameOfFile(fileName: string): string {
  return fileName.replace(/\.tolvane$/i, '')
}

/** What a project is called until the teacher names it. */
export function projDefaultName(): string {
  return projName || suggested || `项目 ${new Date().toLocaleDateString('zh-CN')}`
}

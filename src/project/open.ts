import type { HandedProject } from '../app/bridge-types'
import { reason, toast } from '../core/messages'
import { homeExpanded, showHome } from '../workbench/home'
import { isBound, nameOfFile, type Project, type ProjectFile, projNewId } from './current'
import { projPickOpenFile } from './files'
import { getCard, getProject, putProject } from './library-store'
import { mayReplace } from './new-project'
import { isFilled, readProject } from './read-project'
import type { Snapshot } from './records'
import { restoreCovered } from './restore'
import { projThumb } from './snapshot'

/** Shows a project that the teacher chose. False when it didn't come to that; why was said. */
async function open(snapshot: Snapshot, project: Partial<Project>): Promise<boolean> {
  if (!(await mayReplace(snapshot.name))) return false
  if (!(await restoreCovered(snapshot, project, 'project'))) return false
  if (homeExpanded()) showHome(false)
  return true
}

/** Opens a project of the library. */
export async function openFromLibrary(id: string) {
  try {
    const snapshot = readProject(await getProject(id))
    if (!snapshot) return toast('项目库里没有这个项目了', 3200, true)
    if (await open(snapshot, { id })) toast(`项目「${snapshot.name}」已恢复`, 2800)
  } catch (error) {
    toast(`打开失败：${reason(error)}`, 4200, true)
  }
}

/** The project in the text of a file. Fails with what to tell. */
function parseProject(text: string): Snapshot | undefined {
  try {
    // Editors of other systems put a mark before the text.
    const snapshot = readProject(JSON.parse(text.replace(/^\uFEFF/, '')))
    return snapshot && isFilled(snapshot) ? snapshot : undefined
  } catch {
    throw new Error('文件不完整或已损坏')
  }
}

/**
 * Opens the project that a file holds. It joins the library, unless a newer state of it is there:
 * then the opened copy is a project of its own, which gets a record when it is saved.
 */
async function openFile(snapshot: Snapshot, file: ProjectFile, unnamed: string) {
  snapshot.name ||= nameOfFile(file.label) || unnamed
  snapshot.id ||= projNewId()
  const known = await getCard(snapshot.id).catch(() => undefined)
  const isOld = !!known && known.ts > snapshot.ts
  if (isOld) snapshot.id = projNewId()
  const { id } = snapshot
  if (!(await open(snapshot, { id, file: isBound(file) ? file : undefined }))) return false
  const isThere = known?.ts === snapshot.ts
  if (!isOld && !isThere) {
    snapshot.thumb ??= await projThumb()
    await putProject(snapshot).catch((error) => console.error('Not in the library', error))
  }
  return true
}

/** Lets the user choose a project file and opens it. */
export async function projOpenFile(): Promise<boolean> {
  try {
    const chosen = await projPickOpenFile()
    if (!chosen) return false
    const snapshot = parseProject(chosen.text)
    if (!snapshot) {
      toast('这不是有效的 Tolvane 项目文件', 3400, true)
      return false
    }
    if (!(await openFile(snapshot, chosen.file, '导入的项目'))) return false
    toast(`已打开项目文件：${chosen.file.label}`, 3200)
    return true
  } catch (error) {
    toast(`项目文件解析失败：${reason(error)}`, 3800, true)
    return false
  }
}

/** Several files opened at once arrive one by one; only the last one is meant. */
const TOGETHER = 260

let newest: HandedProject | undefined

const warn = (text: string) => toast(text, 4200, true)

function read(text: string): Snapshot | undefined {
  try {
    const snapshot = parseProject(text)
    if (!snapshot) warn('这不是有效的 Tolvane 工程文件')
    return snapshot
  } catch {
    warn('工程文件已损坏，打不开')
    return undefined
  }
}

async function openHanded(project: HandedProject) {
  if (!project.text) return
  newest = project
  const snapshot = read(project.text)
  if (!snapshot) return
  await new Promise((resolve) => setTimeout(resolve, TOGETHER))
  if (newest !== project) return
  const { filePath: path, fileName: label } = project
  const isOpen = await openFile(snapshot, { label, path }, '打开的工程')
  if (isOpen && newest === project) toast(`已打开：${label || snapshot.name}`, 3200)
}

/** Opens the project files that the user opens outside the program. */
export function openProjectFromShell() {
  window.Tolvane?.onOpenProject?.((project) => {
    openHanded(project).catch((error) => warn(`打开失败：${reason(error)}`))
  })
}

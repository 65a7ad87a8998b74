import type { HandedProject } from '../app/bridge-types'
import { reason, toast } from '../core/messages'
import { openFile, parseProject } from './open'
import type { Snapshot } from './records'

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

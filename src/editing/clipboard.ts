import type { PasteLayer } from '../core/incoming'
import { isField } from '../core/input'
import { toast } from '../core/messages'
import { clamp } from '../core/numbers'
import { copyWithId, lessonAddDeco, moveBeside } from '../lesson/deco-edit'
import { decoCloneSafe } from '../lesson/environments'
import type { PageObject } from '../lesson/objects'
import { LESSON } from '../lesson/state'

/** The copied object, as it was then. It serves all pages until the next copy. */
let copied: PageObject | undefined

export const hasCopiedDeco = () => !!copied

const TYPE_NAMES: Partial<Record<PageObject['type'], string>> = { shape: '形状', img: '图片' }

/** What an object is called in messages: the beginning of its text, or its type. */
function nameOf(object: PageObject): string {
  if (object.type !== 'text') return TYPE_NAMES[object.type] ?? '对象'
  const [line] = (object.text ?? '').trim().split('\n')
  return (line.length > 12 ? `${line.slice(0, 12)}…` : line) || '文字'
}

function keepCopy(object: PageObject) {
  copied = decoCloneSafe(object)
  toast(`已复制「${nameOf(object)}」—— 到其他页右键粘贴，或 Ctrl+V`, 2600)
}

/**
 * Copies the selected object when the user copies. It also replaces what lies on the system's
 * clipboard, so that a paste finds there only what was copied later.
 */
function copySelected(event: ClipboardEvent) {
  const object = LESSON.mode === 'prep' ? LESSON.sel : undefined
  const isText = isField(event.target) || !getSelection()?.isCollapsed
  if (!object || isText) return
  keepCopy(object)
  event.clipboardData?.setData('application/x-tolvane-object', object.id)
  event.preventDefault()
}

/** Copies the selected object, as Ctrl+C does. */
export function copyDeco(object: PageObject) {
  if (!document.execCommand('copy')) keepCopy(object)
}

/**
 * Adds the copied object to the page being edited: around a place in page fractions, else beside
 * where it was copied.
 */
export function pasteDeco(at?: { x: number; y: number }) {
  if (!copied) return
  const copy = copyWithId(copied)
  if (at) {
    copy.x = clamp(at.x - copy.w / 2, 0, 0.9)
    copy.y = clamp(at.y - copy.h / 2, 0, 0.9)
  } else moveBeside(copy, 0.03, 0.9)
  lessonAddDeco(copy)
  toast('已粘贴', 1600)
}

/** Comes after those who take pictures and tables from the system's clipboard. */
export const decoPaste: PasteLayer = () => {
  const isTaken = LESSON.mode === 'prep' && hasCopiedDeco()
  if (isTaken) pasteDeco()
  return isTaken
}

export function startDecoClipboard() {
  window.addEventListener('copy', copySelected)
}

import { on } from '../../core/joints/announce'
import { type Layer, S } from '../../core/state/state'
import { LESSON } from '../../lesson/records/state'
import { settleSingle } from '../../mapview/undo/history'
import { innerPages } from '../records/lesson-record'
import { settleReturn } from './as-saved'
import { settleClass } from './class-edits'
import { countEdit, editCount, isAtHome, isFollowed, isIn, isKept } from './copies'
import { projFile } from './current'

export function startChanges() {
  // Terrain that is only computed anew was edited before, or not at all.
  on('terrain', (_, isNew) => isNew && countEdit())
  on('edit', countEdit)
}

function hasContent({ dem, isFeat, annotations, symbols, elevMarks, routes = [] }: Layer): boolean {
  return !!dem || !!isFeat || [annotations, symbols, elevMarks, routes].some(({ length }) => length)
}

/** Whether the workspace has anything that somebody made or loaded, on any page. */
function projHasContent(): boolean {
  const pages = LESSON.slides.flatMap((page) => [page, ...innerPages(page.deco)])
  const layers = [...S.layers, ...pages.flatMap(({ env }) => env?.layers ?? [])]
  return layers.some(hasContent) || pages.some(({ deco, type }) => deco.length || type === 'model')
}

/** Whether there is anything to lose: several pages show several places, also without objects. */
export function hasWork(): boolean {
  return LESSON.slides.length > 1 || projHasContent()
}

/** Whether closing the program now would lose work. */
export function hasUnsavedWork(): boolean {
  settleSingle()
  settleClass()
  settleReturn()
  return !isKept() && hasWork()
}

/** The project's file while it lacks edits, which other places may have; empty otherwise. */
export function outdatedFile(): string {
  settleClass()
  settleReturn()
  return projFile && !isIn('file') ? projFile.label : ''
}

declare global {
  interface Window {
    /** The switch "自动保存". The host turns it on for the save before an update. */
    TOLVANE_AUTOSAVE?: boolean
  }
}

/** Where the newest edits are, in the words of the title row and of the question before another project. */
export type SavedState = '已保存' | '已自动保存' | '文件未更新' | '未保存'

/** "已保存" only where nothing is asked. While somebody edits, it doesn't change at every stroke. */
export function savedState(): SavedState {
  if (isAtHome() || !hasWork()) return '已保存'
  const isSafe = isKept() || (window.TOLVANE_AUTOSAVE !== false && isFollowed())
  if (!isSafe) return '未保存'
  return projFile ? '文件未更新' : '已自动保存'
}

/** The edits that the user has decided about. */
let decided = -1

/** The user has said what is to become of the work as it is now. */
export function noteDecision() {
  decided = editCount()
}

/** Whether another workspace may take the place of this one without a question. */
export const mayGo = () => savedState() === '已保存' || editCount() <= decided

/** Whether the next start should find the workspace again: a chosen blank page is enough. */
export function isWorthKeeping(): boolean {
  return hasWork() || LESSON.slides.some(({ bg }) => bg === 'blank')
}

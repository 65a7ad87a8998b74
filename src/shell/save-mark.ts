import { announce, on } from '../core/announce'
import { $, setText } from '../core/element'
import type { OperationLayer } from '../core/operation'
import { HIST } from '../mapview/history'

const AUTOSAVE_KEY = 'tolvane.autosave'

/** Changes counted since the start, and how many of them were in what was last written. */
let changes = 0
let written = 0

export function isSaved(): boolean {
  return changes === written
}

function render() {
  const mark = $('ptDirty')
  setText(mark, isSaved() ? '已保存' : '未保存')
  mark.classList.toggle('dirty', !isSaved())
  mark.title = isSaved()
    ? '已保存到本机项目库 / 自动存档'
    : '内容有改动：Ctrl+S 保存到项目库；自动保存会定时写入本机'
}

function changed() {
  changes++
  render()
  announce('saved')
}

/**
 * A layer for whatever writes the workspace and answers whether it did. What is changed while it
 * writes is not in the file, so the mark then stays on "未保存".
 */
export const markWritten: OperationLayer<never[], Promise<boolean>> =
  (below) =>
  async (...args) => {
    const taken = changes
    const isWritten = await below(...args)
    if (isWritten) {
      written = taken
      render()
      announce('saved')
    }
    return isWritten
  }

/** Whether the user lets the program save by itself. */
export function isAutosaveOn(): boolean {
  return $<HTMLInputElement>('ptAuto').checked
}

export function startSaveMark() {
  const auto = $<HTMLInputElement>('ptAuto')
  auto.checked = localStorage.getItem(AUTOSAVE_KEY) !== '0'
  auto.addEventListener('change', () =>
    localStorage.setItem(AUTOSAVE_KEY, auto.checked ? '1' : '0'),
  )
  on('history', () => {
    if (HIST.u.length || HIST.r.length) changed()
  })
  on('terrain', changed)
  render()
}

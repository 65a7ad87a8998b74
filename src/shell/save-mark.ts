import { on } from '../core/announce'
import { $, setAttr, setText } from '../core/element'
import { keep, kept } from '../core/keep'
import { hasUnsavedWork, isIn } from '../project/changes'
import { projName } from '../project/current'

const AUTOSAVE_KEY = 'tolvane.autosave'

declare global {
  interface Window {
    /** The switch "自动保存". The host turns it on for the save before an update. */
    TOLVANE_AUTOSAVE?: boolean
  }
}

/** Tells which project is open, and whether the disk has all of it. */
function render() {
  const isSaved = isIn('project') || isIn('autosave')
  const mark = $('ptDirty')
  setText(mark, isSaved ? '已保存' : '未保存')
  mark.classList.toggle('dirty', !isSaved)
  mark.title = isSaved
    ? '已保存到本机项目库 / 自动存档'
    : '内容有改动：Ctrl+S 保存到项目库；自动保存会定时写入本机'
  const name = projName.trim() || 'Tolvane 演示文稿'
  setText($('ptDocName'), name)
  setAttr($('ptDocName'), 'title', name)
  document.title = `${name} · Tolvane`
}

/** The layer for the autosave: it rests while the user has switched it off. */
export function whileSwitchedOn(below: (force?: boolean) => Promise<boolean>) {
  return async (force?: boolean) => window.TOLVANE_AUTOSAVE !== false && below(force)
}

export function startSaveMark() {
  const auto = $<HTMLInputElement>('ptAuto')
  auto.checked = kept(AUTOSAVE_KEY) !== '0'
  window.TOLVANE_AUTOSAVE = auto.checked
  auto.addEventListener('change', () => {
    keep(AUTOSAVE_KEY, auto.checked ? '1' : '0')
    window.TOLVANE_AUTOSAVE = auto.checked
  })
  // With the switch on, the autosave writes while the document ends.
  window.addEventListener('beforeunload', (event) => {
    if (!auto.checked && hasUnsavedWork()) event.preventDefault()
  })
  on('saved', render)
  render()
}

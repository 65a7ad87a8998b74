import { on } from '../core/announce'
import { $, setAttr, setText } from '../core/element'
import { keep, kept } from '../core/keep'
import { keepsAtEnd } from '../project/autosave'
import { hasUnsavedWork, outdatedFile } from '../project/changes'
import { isKept } from '../project/copies'
import { projName } from '../project/current'

const AUTOSAVE_KEY = 'tolvane.autosave'

declare global {
  interface Window {
    /** The switch "自动保存". The host turns it on for the save before an update. */
    TOLVANE_AUTOSAVE?: boolean
  }
}

/** What the mark says, and what it means. */
function state(): [text: string, title: string] {
  const file = outdatedFile()
  if (!isKept()) return ['未保存', '内容有改动：Ctrl+S 保存到项目库；自动保存会定时写入本机']
  if (file) return ['文件未更新', `新的改动只在这台电脑上：Ctrl+S 写入 ${file}`]
  return ['已保存', '已保存到本机项目库 / 自动存档']
}

/** Tells which project is open, and whether all of it is where it lives. */
function render() {
  const mark = $('ptDirty')
  const [text, title] = state()
  setText(mark, text)
  mark.classList.toggle('dirty', text !== '已保存')
  mark.title = title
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
  // With the switch on, the autosave writes while the document ends, unless the storage refuses.
  window.addEventListener('beforeunload', (event) => {
    const isKeptNow = auto.checked && keepsAtEnd()
    if (!isKeptNow && hasUnsavedWork()) event.preventDefault()
  })
  on('saved', render)
  render()
}

import { keep, kept } from '../core/basics/keep'
import { on } from '../core/joints/announce'
import { $, setAttr, setText } from '../core/markup/element'
import { keepAtEnd } from '../project/stores/autosave'
import { hasUnsavedWork, type SavedState, savedState } from '../project/workspace/changes'
import { projFile, projName } from '../project/workspace/current'

const AUTOSAVE_KEY = 'tolvane.autosave'

/** What each state means for the teacher. */
const meanings: Record<SavedState, () => string> = {
  已保存: () => '没有还要保存的改动',
  已自动保存: () => '新的改动在这台电脑的自动存档里，下次启动还在：Ctrl+S 保存到项目库',
  文件未更新: () => `新的改动只在这台电脑上：Ctrl+S 写入 ${projFile?.label}`,
  未保存: () => '内容有改动：Ctrl+S 保存到项目库；自动保存会定时写入本机',
}

/** Tells which project is open, and whether all of it is where it lives. */
function render() {
  const mark = $('ptDirty')
  const state = savedState()
  const name = projName.trim() || 'Tolvane 演示文稿'
  setText(mark, state)
  mark.classList.toggle('dirty', state === '未保存' || state === '文件未更新')
  // In narrow windows the name stands nowhere else on the page.
  setAttr(mark, 'title', `${name}\n${meanings[state]()}`)
  setText($('ptDocName'), name)
  setAttr($('ptDocName'), 'title', name)
  const title = `${name} · Tolvane`
  // Any text that is written anew ends what the browser undoes as one piece of typing.
  if (document.title !== title) document.title = title
}

/** The wrapper for the autosave: it rests while the user has switched it off. */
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
    render()
  })
  // With the switch on, the autosave writes while the document ends, unless the storage refuses.
  window.addEventListener('beforeunload', (event) => {
    const isKeptNow = auto.checked && keepAtEnd()
    if (!isKeptNow && hasUnsavedWork()) event.preventDefault()
  })
  on('saved', render)
  render()
}

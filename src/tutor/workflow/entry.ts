/*
 * Builds the menu behind the `wfEntry` button: the presets, the teacher's own workflows, then
 * editing, creating and bringing everything back. The entries are made anew at each press, so
 * newly saved workflows and the mark on the current one are up to date.
 */
import pencilSvg from 'lucide-static/icons/pencil.svg?raw'
import plusSvg from 'lucide-static/icons/plus.svg?raw'
import allSvg from 'lucide-static/icons/undo-2.svg?raw'
import { $ } from '../../core/markup/element'
import { type MenuEntry, openMenu } from '../../core/windows/menu'
import { currentWorkflow, wfApply, wfRestore } from './apply'
import { wfOpenEditor } from './editor'
import { WF_PRESETS, type Workflow, wfCustoms } from './workflows'

const choice = ({ id, name, d }: Workflow): MenuEntry => ({
  label: name,
  note: d,
  on: id === currentWorkflow().id,
  run: () => wfApply(id),
})

function entries(): MenuEntry[] {
  const own = wfCustoms()
  // The line above the own workflows comes only with them, so an empty list doesn't leave two
  // lines together.
  return [
    ...WF_PRESETS.map(choice),
    ...(own.length ? ['line' as const, ...own.map(choice)] : []),
    'line',
    { label: '编辑当前工作流…', icon: pencilSvg, run: () => wfOpenEditor(currentWorkflow().id) },
    { label: '新建工作流…', icon: plusSvg, run: () => wfOpenEditor() },
    { label: '恢复全部功能', icon: allSvg, run: () => wfApply('all') },
  ]
}

/** Opens the list above the status bar; a second press closes it. */
function openList() {
  const entry = $('wfEntry')
  const { left, top } = entry.getBoundingClientRect()
  const menu = openMenu(entries(), { x: left, y: top }, entry)
  // The height is known only once the menu stands in the document. With the button at 700 and a
  // menu 300 high, it moves to 396; near the upper edge it stops at 8.
  menu.style.top = `${Math.max(8, top - menu.offsetHeight - 4)}px`
}

export function startWorkflows() {
  $('wfEntry').addEventListener('click', openList)
  wfRestore()
}

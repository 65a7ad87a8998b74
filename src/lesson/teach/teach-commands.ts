/*
 * Describes the commands that start and end a class, turn its pages and call up the tools, for
 * menus and buttons to run by their `act`. The menu in `teach.ts`, for one, takes `teachPrev` and
 * `teachNext` from here. Whether a command is enabled or on is worked out when asked, from
 * `LESSON`, `stepOf` or a class on the body.
 */
import previousSvg from 'lucide-static/icons/chevron-left.svg?raw'
import nextSvg from 'lucide-static/icons/chevron-right.svg?raw'
import exitSvg from 'lucide-static/icons/log-out.svg?raw'
import mapSvg from 'lucide-static/icons/map.svg?raw'
import toolsSvg from 'lucide-static/icons/panel-left-open.svg?raw'
import teachSvg from 'lucide-static/icons/presentation.svg?raw'
import type { Command } from '../../core/joints/commands'
import { showHome } from '../../workbench/home'
import { enterMapWorkspace, lessonEndTeach, lessonStartTeach } from '../deck/modes'
import { lessonGo, stepOf } from '../deck/pages'
import { LESSON } from '../records/state'

/** Without pages the teacher is told so, and finds the workbench ready to make some. */
function teachNow() {
  lessonStartTeach()
  showHome(false)
}

/** How a lesson is shown to the class. */
export const teachCommands: Command[] = [
  {
    act: 'teachStart',
    label: '开始授课',
    title: '进入授课界面（干净、逐页、可翻页）：F5 从第一页，Shift+F5 从当前页',
    icon: teachSvg,
    hint: 'F5',
    // No argument means the current page, as with Shift+F5; a 0 would begin at the first.
    run: () => lessonStartTeach(),
  },
  {
    act: 'teachExit',
    label: '退出授课',
    title: '结束授课，回到备课（Esc）',
    icon: exitSvg,
    hint: 'Esc',
    run: () => lessonEndTeach(),
    enabled: () => LESSON.mode === 'teach',
  },
  {
    act: 'teachPrev',
    label: '上一页',
    title: '上一页（← 或 PageUp）',
    icon: previousSvg,
    run: () => lessonGo(-1),
    repeats: true,
    // A falsy answer of `stepOf`, be it 0 or undefined, disables the command.
    enabled: () => !!stepOf(-1),
  },
  {
    act: 'teachNext',
    label: '下一页',
    title: '下一页（→ 或 PageDown）',
    icon: nextSvg,
    run: () => lessonGo(1),
    repeats: true,
    enabled: () => !!stepOf(1),
  },
  {
    act: 'teachTools',
    label: '工具',
    title: '临时叫出左右两侧的面板（用完再收起）',
    icon: toolsSvg,
    run: () => document.body.classList.toggle('teach-tools'),
    // Reads the very class that `run` toggles, so it stays right when `teach.ts` removes that
    // class at a change of mode.
    on: () => document.body.classList.contains('teach-tools'),
  },
  { act: 'teachNow', label: '开始授课', icon: teachSvg, run: teachNow },
  { act: 'mapOnly', label: '制图', icon: mapSvg, run: enterMapWorkspace },
]

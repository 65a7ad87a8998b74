import type { KeyHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $, setAttr, setText } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { keepBarFree } from '../../core/windows/bars'
import { toast } from '../../core/windows/messages'
import { lessonApply, toggleSlideBg } from '../../lesson/deck/pages'
import { lessonSel } from '../../lesson/page/selection'
import { slideBgOf } from '../../lesson/records/backgrounds'
import { activePage, LESSON, type SubPage, slideOf } from '../../lesson/records/state'
import { HANDS } from '../../mapview/hand/pointer'

const TIPS = {
  map: '交互页面：这一小页可以载入底图（点一下改成空白小页）',
  blank: '空白小页（点一下改成交互页面，可载入底图）',
}

/** Shows the bar while a page inside the page is open, and what is known of that. */
export function syncBar() {
  const page = LESSON.sub
  document.body.classList.toggle('sub-edit', !!page)
  if (!page) return
  const background = slideBgOf(page)
  const isMap = background === 'map'
  setText($('subName'), page.title || '页中页')
  setText($('subSwLab'), isMap ? '交互' : '空白')
  $('subSwitch').classList.toggle('on', isMap)
  setAttr($('subSwitch'), 'aria-checked', String(isMap))
  setAttr($('subSwitch'), 'title', TIPS[background])
}

/** Switches the page being edited between a map and a blank page. */
export function toggleBackground(): boolean {
  const page = activePage()
  if (page) toggleSlideBg(page)
  syncBar()
  return !!page
}

/** Goes back to the page around it. Answers the page that was open. */
export function exitInnerPage(): SubPage | false {
  const page = LESSON.sub
  if (!page) return false
  lessonApply(LESSON.cur)
  toast(`已退出页中页，回到「${slideOf()?.title || '上一页'}」`, 2400)
  return page
}

/** Whether Escape has something to drop on the page itself. */
const isBusy = () => !!(lessonSel() || S.selObj || S.boxSel) || !HANDS.includes(S.tool)

/** Escape leaves the page when nothing is selected and no tool is in hand. */
export const innerKeys: KeyHandler = {
  key: ({ key }) => key === 'Escape' && !isBusy() && !!exitInnerPage(),
}

export function startExitBar() {
  keepBarFree($('subBar'))
  $('subExit').addEventListener('click', exitInnerPage)
  $('subSwitch').addEventListener('click', toggleBackground)
  for (const fact of ['page', 'mode', 'edit', 'layers', 'basemap'] as const) on(fact, syncBar)
}

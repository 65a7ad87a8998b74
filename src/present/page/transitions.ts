import { on } from '../../core/joints/announce'
import { $, setAttr } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { LESSON, slideOf } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'

/** How a page can come when a class turns to it: its `transition`, which the style sheet moves. */
const TRANS = ['fade', 'push', 'wipe']

function play(name = 'none') {
  const page = $('pageWrap')
  setAttr(page, 'data-turn', null)
  if (!TRANS.includes(name)) return
  // Without a layout in between the same one wouldn't begin anew.
  page.getBoundingClientRect()
  setAttr(page, 'data-turn', name)
}

/** The wrapper by which a page that the class turns to comes as it was chosen. */
export const thenTransition = (below: (index: number) => void) => (index: number) => {
  const before = LESSON.cur
  below(index)
  if (LESSON.mode === 'teach' && LESSON.cur !== before) play(slideOf()?.transition)
}

const choice = () => $<HTMLSelectElement>('slideTrans')

function choose() {
  const page = slideOf()
  if (!page) return
  const { value, selectedOptions } = choice()
  pushUndo()
  page.transition = value
  toast(`换页效果已设为：${selectedOptions[0].text}`, 1800)
}

function showChoice() {
  const name = slideOf()?.transition ?? 'none'
  choice().value = TRANS.includes(name) ? name : 'none'
  choice().disabled = LESSON.mode !== 'prep'
}

export function startTransitions() {
  choice().addEventListener('change', choose)
  for (const fact of ['page', 'mode'] as const) on(fact, showChoice)
  showChoice()
  $('pageWrap').addEventListener('animationend', ({ target }) => {
    if (target === $('pageWrap')) play()
  })
}

import type { Wrapper } from '../../core/joints/operation'
import { outOfSight, stageWidth } from '../../core/state/easel'
import { S } from '../../core/state/state'
import type { AskingPage } from '../../core/work/landing'
import { settleEdit } from '../../mapview/undo/history'
import { drawPageOn } from '../page/page-map'
import { PAGE_H, PAGE_W } from '../records/page-scale'
import { type Env, LESSON, type Lesson, type SubPage } from '../records/state'
import { renderSlideList } from './pages'

/** A page as `LESSON` names the one being edited. */
type Edited = Pick<Lesson, 'cur' | 'sub'> & Partial<Pick<Lesson, 'mode'>>

/** The page of the deck, or inside one of them, that has such layers. */
function pageWith(isIt: (env: Env) => boolean): Edited | undefined {
  for (const [cur, { env, deco }] of LESSON.slides.entries()) {
    if (env && isIt(env)) return { cur, sub: undefined }
    const hasThem = (object: { type: string; env?: Env }): object is SubPage =>
      object.type === 'page' && !!object.env && isIt(object.env)
    const sub = deco.find(hasThem)
    if (sub) return { cur, sub }
  }
  return undefined
}

/** Runs `act` as if this page were the one being edited, in this mode if it names one. */
export function whileEdited(page: Edited, act: () => void) {
  const { cur, sub, mode } = LESSON
  Object.assign(LESSON, page)
  try {
    act()
  } finally {
    Object.assign(LESSON, { cur, sub, mode })
  }
}

/**
 * The wrapper by which what comes late lands on its page of the lesson, though another one is shown. Its
 * undo step leads there.
 */
export const onItsPage: Wrapper<[AskingPage, () => void], boolean> = (below) => (asking, act) => {
  const isShown = asking.layers === S.layers
  const page = isShown ? undefined : pageWith(({ layers }) => layers === asking.layers)
  if (!page) return below(asking, act)
  settleEdit()
  const slide = LESSON.slides[page.cur]
  const easel = outOfSight([slide, page.sub].flatMap((one) => one?.title ?? []).join(' · '))
  let isThere = false
  const W = stageWidth()
  drawPageOn(easel, page.sub ?? slide, W, (W * PAGE_H) / PAGE_W, () =>
    whileEdited(page, () => {
      isThere = below(asking, act)
      settleEdit()
    }),
  )
  renderSlideList()
  return isThere
}

import { clamp } from '../../core/basics/numbers'
import { withoutToken } from '../../core/outside/server'
import { toast } from '../../core/windows/messages'
import { lessonEnterPrep } from '../../lesson/deck/modes'
import { insertSlide } from '../../lesson/deck/pages'
import { newSlideObj } from '../../lesson/page/page-state'
import { LESSON } from '../../lesson/records/state'
import { type Model, type ModelPage, nameOfModel } from './model'

/** Where a new page goes beside one of the deck. */
export type Side = 'before' | 'after'

function newPage(model: Model): ModelPage {
  const own = { type: 'model', bg: 'blank', bgManual: 1, view3d: false, finished: false } as const
  return { ...newSlideObj(nameOfModel(model)), ...own, model }
}

/**
 * Puts a page with a model before or after one of the deck, the last one when none is named, and
 * shows it. Nothing for a model that neither an address nor an id leads to.
 */
export function insertModelPage(model?: Model, beside?: number, side?: Side): ModelPage | null {
  if (!model?.url && !model?.modelId) return null
  if (!LESSON.mode) lessonEnterPrep()
  const last = LESSON.slides.length - 1
  const index = clamp(Number.isFinite(beside) ? beside! : last, 0, Math.max(0, last))
  const at = side === 'before' ? index : Math.min(index + 1, last + 1)
  const page = insertSlide(() => newPage({ ...model, url: withoutToken(model.url ?? '') }), at)
  toast(`已插入为第 ${at + 1} 页：${page.title}`, 3000)
  return page
}

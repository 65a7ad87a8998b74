import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { isPageView } from '../../lesson/page/page-state'
import { isPicturing } from '../../lesson/pictures/picture-pages'
import { activePage, LESSON, type Page } from '../../lesson/records/state'
import { drawVectors } from '../../mapview/pictures/vector-picture'
import { pushUndo } from '../../mapview/undo/history'
import { takeKeysBack } from './keys'
import { type Model, modelOf } from './model'
import { modelBox, scaledBox } from './model-box'
import { cardPicture } from './model-card'

/** A model that stays as it was left while other pages are shown. */
interface Kept {
  place: HTMLElement
  /** The record that it was made for. */
  record: string
}

/** By the ids of their pages, the one shown last at the end. */
const kept = new Map<string, Kept>()

/** Browsers keep few 3D surfaces, and the oldest go black when there are more. */
const MOST = 8

/** The model in place of the map, if the page being edited or taught is one. */
function shownModel(): Model | undefined {
  return LESSON.mode && isPageView(S.shown) ? modelOf(activePage()) : undefined
}

function drop(id: string) {
  kept.get(id)?.place.remove()
  kept.delete(id)
}

/** The box of a page's model: the one of before, as long as the model is the same. */
function boxOf({ id }: Page, model: Model): Kept {
  const record = JSON.stringify(model)
  const before = kept.get(id)
  kept.delete(id)
  if (before?.record === record) {
    kept.set(id, before)
    return before
  }
  before?.place.remove()
  const nameOwn = (modelId: string) => {
    // The box outlives the record of its page when the same lesson is opened anew.
    const page = LESSON.slides.find((other) => other.id === id)
    if (!page) return
    pushUndo()
    page.model = { ...model, modelId }
    showModelPage()
  }
  const made = { place: scaledBox(modelBox(model, nameOwn)), record }
  $('modelPage').append(made.place)
  kept.set(id, made)
  return made
}

function forgetOthers() {
  const pages = new Set(LESSON.slides.filter(modelOf).map(({ id }) => id))
  for (const id of kept.keys()) if (!pages.has(id)) drop(id)
  for (const id of [...kept.keys()].slice(0, -MOST)) drop(id)
}

/** Shows the model of the page, and none on others. Pages that are shown for their pictures have a card. */
export function showModelPage() {
  if (isPicturing()) return
  const model = shownModel()
  const shown = model && boxOf(activePage() as Page, model)
  document.body.classList.toggle('model-page', !!shown)
  for (const box of kept.values()) {
    box.place.classList.toggle('on', box === shown)
    box.place.inert = box !== shown
  }
  forgetOthers()
}

/** The wrapper by which pictures of the page show a card in place of the model, below the objects. */
export function withModelCard(
  below: (scale: number) => (pen: CanvasRenderingContext2D) => Promise<void>,
) {
  return (scale: number) => {
    const model = shownModel()
    const drawRest = below(scale)
    if (!model) return drawRest
    return async (pen: CanvasRenderingContext2D) => {
      await drawVectors(pen, cardPicture(model), scale)
      await drawRest(pen)
    }
  }
}

export function startModelPages() {
  for (const fact of ['page', 'mode', 'view', 'edit'] as const) on(fact, showModelPage)
  for (const fact of ['page', 'mode'] as const) on(fact, takeKeysBack)
}

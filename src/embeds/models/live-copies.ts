import { $, h } from '../../core/markup/element'
import { drawObjects } from '../../lesson/list/slide-cards'
import { LESSON, type Page } from '../../lesson/records/state'
import { type Model, modelOf } from './model'
import { modelBox, scaledBox } from './model-box'

/** Cards have live copies of their models, as far as they are in sight. */
const CLASS = 'model-copy'
const OBJECTS = 'model-copy-objects'

/** So many run at a time: browsers keep few 3D surfaces, and the page needs its own. */
const MOST = 6

const models = new WeakMap<Element, Model>()

const inSight = new Set<Element>()

function run(copy: Element) {
  const running = document.querySelectorAll(`.${CLASS} > *`).length
  if (copy.firstChild || running >= MOST) return
  const box = modelBox(models.get(copy)!)
  // It is only looked at.
  box.inert = true
  copy.append(scaledBox(box))
}

const sight = new IntersectionObserver((changes) => {
  for (const { target, isIntersecting } of changes) {
    if (isIntersecting) inSight.add(target)
    else {
      inSight.delete(target)
      target.replaceChildren()
    }
  }
  inSight.forEach(run)
})

function putCopy(card: Element, model?: Model) {
  const before = card.querySelector(`.${CLASS}`)
  const isSame = before && JSON.stringify(models.get(before)) === JSON.stringify(model)
  if (isSame || (!before && !model)) return
  before?.remove()
  if (!model) return
  const copy = h('div', { class: CLASS })
  models.set(copy, model)
  card.querySelector('.sp2-thumb')!.after(copy)
  sight.observe(copy)
}

/** What the objects above a model were drawn from: the picture of the page changes with them. */
const drawn = new WeakMap<Element, string>()

/** The copy covers the picture of the page. What stands above the model is drawn above it. */
function putObjects(card: Element, page: Page) {
  const copy = card.querySelector(`.${CLASS}`)
  const before = card.querySelector(`.${OBJECTS}`)
  const source = `${page.deco.length} ${page.thumb}`
  if (copy && before && drawn.get(before) === source) return
  before?.remove()
  if (!copy || !page.deco.length) return
  const objects = h('div', { class: OBJECTS }, drawObjects(page))
  drawn.set(objects, source)
  copy.after(objects)
}

/** The wrapper by which the cards of model pages show their models. */
export const thenCopies = (below: () => void) => () => {
  below()
  const cards = $('spList').querySelectorAll('.sp2-card')
  for (const [index, card] of cards.entries()) {
    const page = LESSON.slides[index]
    putCopy(card, modelOf(page))
    putObjects(card, page)
  }
}

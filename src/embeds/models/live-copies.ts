import { $, h } from '../../core/element'
import { LESSON } from '../../lesson/state'
import { type Model, modelOf } from './model'
import { modelBox, scaledBox } from './model-box'

/** Cards have live copies of their models, as far as they are in sight. */
const CLASS = 'model-copy'

/** So many run at a time: browsers keep few 3D surfaces, and the page needs its own. */
const MOST = 6

const models = new WeakMap<Element, Model>()

const inSight = new Set<Element>()

function run(copy: Element) {
  const running = document.querySelectorAll(`.${CLASS} > *`).length
  if (copy.firstChild || running >= MOST) return
  copy.append(scaledBox(modelBox(models.get(copy)!, true)))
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

/** The layer by which the cards of model pages show their models. */
export const thenCopies = (below: () => void) => () => {
  below()
  const cards = $('spList').querySelectorAll('.sp2-card')
  for (const [index, card] of cards.entries()) putCopy(card, modelOf(LESSON.slides[index]))
}

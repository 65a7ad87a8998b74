import { moveTo } from '../deck/slide-actions'
import { LESSON } from '../records/state'

/** Where a dragged card would come to stand: before the card of this index, or behind the last. */
function gapAt(list: Element, y: number): number {
  const isBelow = (card: Element) => {
    const { top, height } = card.getBoundingClientRect()
    return y < top + height / 2
  }
  const next = [...list.children].findIndex(isBelow)
  return next < 0 ? list.children.length : next
}

/** Lets the teacher drag a card to another place of the list. */
export function bindSlideDrag(list: HTMLElement) {
  let from = -1
  /** Shows where the card would land; nowhere without a gap. */
  const mark = (gap = -1) => {
    const last = list.children.length - 1
    for (const [index, card] of [...list.children].entries()) {
      card.classList.toggle('sp2-before', index === gap)
      card.classList.toggle('sp2-after', index === last && gap > last)
    }
  }
  list.addEventListener('dragstart', (event) => {
    const card = (event.target as Element).closest<HTMLElement>('.sp2-card')
    if (!card || !event.dataTransfer) return
    from = Number(card.dataset.i)
    card.classList.add('sp2-drag')
    event.dataTransfer.setData('text/plain', LESSON.slides[from].title)
    event.dataTransfer.effectAllowed = 'move'
  })
  list.addEventListener('dragover', (event) => {
    if (from < 0) return
    event.preventDefault()
    mark(gapAt(list, event.clientY))
  })
  list.addEventListener('dragleave', (event) => {
    if (!list.contains(event.relatedTarget as Node | null)) mark()
  })
  list.addEventListener('drop', (event) => {
    if (from < 0) return
    event.preventDefault()
    const gap = gapAt(list, event.clientY)
    const to = gap > from ? gap - 1 : gap
    if (to !== from) moveTo(from, to)
  })
  list.addEventListener('dragend', () => {
    from = -1
    mark()
    list.querySelector('.sp2-drag')?.classList.remove('sp2-drag')
  })
}

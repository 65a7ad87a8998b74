import { $ } from '../core/markup/element'
import { LESSON } from '../lesson/records/state'

/** The wrapper by which a step in class passes hidden pages. */
export const pastHidden =
  (below: (steps: number) => (() => void) | undefined) => (steps: number) => {
    if (LESSON.mode !== 'teach' || !steps) return below(steps)
    const { slides, cur } = LESSON
    let index = cur + steps
    while (slides[index]?.hidden) index += Math.sign(steps)
    return slides[index] && below(index - cur)
  }

/** The wrapper by which the cards tell which pages a class doesn't see. */
export const thenHiddenMarks = (below: () => void) => () => {
  below()
  LESSON.slides.forEach(({ hidden }, index) => {
    $('spList').children[index]?.classList.toggle('hid', !!hidden)
  })
}

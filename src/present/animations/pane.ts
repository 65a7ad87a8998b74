/*
 * Lists the animations of the page in a floating window, and shows the start and duration of the
 * selected object in two lists of the ribbon. Choices go to the edit functions, which announce
 * `steps`; that brings `show` round on a frame to read everything anew from the page, so nothing
 * is kept here but the window. `startAnimationPane` has to run before the pane is toggled.
 */
import removeSvg from 'lucide-static/icons/x.svg?raw'
import { on } from '../../core/joints/announce'
import { $, arrange, h } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import { isInClass } from '../../core/state/mode'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { selectedObjects, selectObjects } from '../../lesson/page/selection'
import { nameOf, type PageObject } from '../../lesson/records/objects'
import { LESSON, slideObjects } from '../../lesson/records/state'
import { onNextFrame } from '../../mapview/view/frame'
import { chooseDuration, chooseStart, removeAnimations, selectedAnimated } from './edit'
import { DURATIONS, EFFECTS, FIRST_DURATION, STARTS, startOf } from './effects'
import { beginningsOf } from './entrances'

/**
 * Set by `startAnimationPane`; every `pane!` rests on that.
 */
let pane: FloatingWindow | undefined

export const isPaneOpen = () => !!pane?.isOpen()

/** Effect and start in words. Those of another version are told as they stand there. */
function looksOf(object: PageObject, isFirst: boolean): string {
  const fx = object.anim?.fx ?? ''
  // The first alone says when they begin, so the others read as `with` whatever start they carry.
  const start = isFirst ? startOf(object) : 'with'
  return [EFFECTS[fx]?.label ?? fx, STARTS[start]].filter(Boolean).join(' · ')
}

/** `isFirst` among those that appear together. */
function rowOf(object: PageObject, isFirst: boolean, index: number): HTMLElement {
  const isSelected = selectedObjects().includes(object)
  const choose = h(
    'button',
    {
      type: 'button',
      class: 'anim-row',
      'aria-pressed': String(isSelected),
      onclick: () => selectObjects([object]),
    },
    h('span', { class: 'anim-no' }, index + 1),
    h('span', { class: 'anim-name' }, nameOf(object), h('small', {}, looksOf(object, isFirst))),
  )
  // Takes it from this object only; those that appear with it keep theirs.
  const remove = () => removeAnimations([object])
  return h('li', {}, choose, iconButton('去掉这个动画', removeSvg, { onclick: remove }))
}

function showList() {
  // `!n` marks the first of each beginning, while the number runs on through the whole list: Q,
  // then A with R, gives rows 1, 2 and 3, with Q and A as firsts.
  const rows = beginningsOf(slideObjects())
    .flatMap((together) => together.map((object, n) => [object, !n] as const))
    .map(([object, isFirst], index) => rowOf(object, isFirst, index))
  $('animEmpty').hidden = rows.length > 0
  arrange($('animList'), rows)
}

/**
 * A list can only show a value it has as an option: 5 seconds are shown as 2, and 1.25, midway, as
 * 1, since a tie keeps the earlier.
 */
const nearest = (seconds: number) =>
  DURATIONS.reduce((best, one) => (Math.abs(one - seconds) < Math.abs(best - seconds) ? one : best))

/** The lists of the ribbon tell when the selected object appears, and how fast. */
function showTiming() {
  // With nothing animated selected, the lists fall back to a click and the first duration.
  const [first] = selectedAnimated()
  const dur = first?.anim?.dur ?? FIRST_DURATION
  $<HTMLSelectElement>('animStart').value = startOf(first)
  $<HTMLSelectElement>('animDur').value = String(nearest(Number(dur) || FIRST_DURATION))
}

/** It is of no use in class, where the first Escape would be spent on it. */
function closeForClass() {
  if (isInClass()) pane!.close()
}

const show = onNextFrame(() => {
  if (LESSON.mode !== 'prep') return
  // The ribbon shows the timing even while the pane is closed.
  showTiming()
  if (isPaneOpen()) showList()
})

/** Opens the list of the page's animations, or closes it. */
export function togglePane() {
  if (isPaneOpen()) return pane!.close()
  pane!.open()
  // Changes made while it was closed never reached the list, so it is filled on opening.
  showList()
}

const optionsOf = (choices: [value: string | number, label: string][]) =>
  choices.map(([value, label]) => h('option', { value }, label))

export function startAnimationPane() {
  const [start, duration] = [$<HTMLSelectElement>('animStart'), $<HTMLSelectElement>('animDur')]
  start.append(...optionsOf(Object.entries(STARTS)))
  duration.append(...optionsOf(DURATIONS.map((seconds) => [seconds, `${seconds} 秒`])))
  duration.value = String(FIRST_DURATION)
  start.addEventListener('change', () => chooseStart(start.value))
  duration.addEventListener('change', () => chooseDuration(Number(duration.value)))
  // What was refused isn't so.
  for (const list of [start, duration]) list.addEventListener('change', show)
  pane = floatingWindow($('animPane'), { name: 'animations' })
  on('mode', closeForClass)
  for (const fact of ['selection', 'page', 'mode', 'edit', 'steps'] as const) on(fact, show)
}

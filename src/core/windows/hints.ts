/*
 * Moves long explanations out of the page into "?" badges and shows them in one shared popover.
 * Folding happens once, in `startHints`; from then on a map holds the text of each badge. A
 * resting mouse opens the popover after a delay and a click toggles it, while Escape, a resize or
 * a press elsewhere hides it. One set of variables serves all badges, so at most one is open, and
 * opening another hides it first.
 */
import { closesOnEscape } from '../input/escape'
import { isFinger } from '../input/fingers'
import { $, h } from '../markup/element'
import { placeBeside } from './movable'

/** Hints of this many letters or fewer are read at a glance and stay where they are. */
const SHORT = 14
const SHOW_MS = 120
/**
 * Time to move from the badge onto the popover, which cancels the hiding when the pointer enters
 * it.
 */
const HIDE_MS = 130

const SECTION = '.twb-page, .data-section, .side-section, .window, .dialog'
const HEADING = '.data-head, summary, .window-head, .dialog-head'

/** What each badge explains. */
const texts = new Map<Element, HTMLElement>()

let current: HTMLElement | undefined
/**
 * Shared by showing and hiding, so whichever is asked for last replaces the other.
 */
let timer: ReturnType<typeof setTimeout> | undefined
let forget: (() => void) | undefined

/** The heading or label that a hint explains; none when it stands for itself. */
function anchorOf(hint: Element): Element | undefined {
  const heading = hint.closest(SECTION)?.querySelector(HEADING) ?? undefined
  const isFirst = !hint.previousElementSibling || hint.previousElementSibling === heading
  // A hint that comes first or last among its siblings explains the whole section.
  if (heading && (isFirst || !hint.nextElementSibling)) return heading
  let before = hint.previousElementSibling
  // Looks back over four siblings at most, and takes the last label of a row, the one nearest to
  // the hint.
  for (let steps = 0; before && steps < 4; steps++) {
    if (before.matches('label')) return before
    const labels = before.querySelectorAll('label')
    if (labels.length) return labels[labels.length - 1]
    before = before.previousElementSibling
  }
  return heading
}

/** A badge beside this one, whose popover then tells both texts. */
function badgeAfter(anchor: Element): HTMLElement | undefined {
  // A heading holds its badge inside, a label has it right after itself.
  const beside = anchor.matches(HEADING)
    ? anchor.querySelector('.hint-q')
    : anchor.nextElementSibling
  return beside?.matches('.hint-q') ? (beside as HTMLElement) : undefined
}

/** Hides the popover soon after the pointer left. A finger is over nothing: it only presses. */
function whileOver(element: HTMLElement, entered: () => void) {
  const hears = (act: () => void) => (event: PointerEvent) => {
    if (!isFinger(event)) act()
  }
  element.addEventListener('pointerenter', hears(entered))
  element.addEventListener(
    'pointerleave',
    hears(() => later(hide, HIDE_MS)),
  )
}

function makeBadge(): HTMLElement {
  const badge = h(
    'button',
    { type: 'button', class: 'hint-q roomy', 'aria-label': '查看说明' },
    '?',
  )
  texts.set(badge, h('div'))
  whileOver(badge, () => later(() => show(badge), SHOW_MS))
  // Without a `relatedTarget` no other element took the focus, as when plain text in the popover
  // is pressed, so it stays open.
  badge.addEventListener('blur', ({ relatedTarget }) => relatedTarget && hide())
  badge.addEventListener('click', (event) => {
    event.preventDefault()
    event.stopPropagation()
    if (current === badge) hide()
    else show(badge)
  })
  return badge
}

function fold(hint: HTMLElement) {
  const anchor = anchorOf(hint)
  const badge = (anchor && badgeAfter(anchor)) ?? makeBadge()
  // This moves the nodes themselves, so markup such as bold text survives. A badge that is shared
  // gets one paragraph for each hint.
  texts.get(badge)?.append(h('p', {}, ...hint.childNodes))
  // Only a badge found beside the anchor is in the page already; a new one still needs its place.
  if (badge.isConnected) hint.remove()
  else if (!anchor) hint.replaceWith(badge)
  else {
    // In a heading it goes before a `.badge` child, or to the end if there is none, since
    // `insertBefore` with null appends.
    if (!anchor.matches(HEADING)) anchor.after(badge)
    else anchor.insertBefore(badge, anchor.querySelector(':scope > .badge'))
    hint.remove()
  }
}

function later(act: () => void, ms: number) {
  clearTimeout(timer)
  timer = setTimeout(act, ms)
}

function show(badge: HTMLElement) {
  // Comes before the check below, so that returning to the open badge cancels its pending hiding.
  clearTimeout(timer)
  if (current === badge) return
  hide()
  current = badge
  badge.classList.add('on')
  const popover = $('hintPop')
  // The map keeps hold of the element, so it can be shown again after another text has replaced
  // it.
  popover.replaceChildren(texts.get(badge)!)
  popover.hidden = false
  placeBeside(popover, badge.getBoundingClientRect())
  forget = closesOnEscape(popover, hide)
}

function hide() {
  clearTimeout(timer)
  forget?.()
  current?.classList.remove('on')
  current = undefined
  $('hintPop').hidden = true
}

/**
 * A press on the open badge is left to its click: hiding here first would make that click open it
 * again.
 */
function pressedElsewhere({ target }: Event) {
  if (current && !current.contains(target as Node) && !$('hintPop').contains(target as Node)) hide()
}

/** Folds the long hints of the markup into "?" badges beside what they explain. */
export function startHints() {
  const popover = h('div', { id: 'hintPop', class: 'popup', role: 'tooltip', hidden: true })
  document.body.append(popover)
  // The list is static, so removing hints while looping skips none.
  for (const hint of document.querySelectorAll<HTMLElement>('.hint:not(span):not([id])')) {
    if ((hint.textContent ?? '').trim().length > SHORT) fold(hint)
  }
  whileOver(popover, () => clearTimeout(timer))
  // Capturing, so that it also hears presses whose propagation is stopped further down.
  document.addEventListener('pointerdown', pressedElsewhere, true)
  window.addEventListener('resize', hide)
}

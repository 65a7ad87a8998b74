import { clamp } from '../core/basics/numbers'
import { $, setAttr } from '../core/markup/element'

/** Pixels around what is pointed at, between it and the tip, and between the tip and the window. */
const RIM = 6
const GAP = 16
const EDGE = 10

interface Span {
  from: number
  to: number
}

interface Frame {
  x: Span
  y: Span
}

/** Where an element can be seen: columns cut what is higher than they are. */
function frameOf(element: Element, rim = 0): Frame {
  const { left, right, top, bottom } = element.getBoundingClientRect()
  const column = element.closest('.col-pane')?.getBoundingClientRect()
  const [first, last] = [column?.top ?? 0, column?.bottom ?? innerHeight]
  return {
    x: { from: Math.max(0, left - rim), to: Math.min(innerWidth, right + rim) },
    y: { from: Math.max(first, top - rim), to: Math.min(last, bottom + rim) },
  }
}

/** Beside a span, after it when there is room, else before it; nothing when neither side has any. */
function beside(span: Span, size: number, room: number): number | undefined {
  if (span.to + GAP + size <= room - EDGE) return span.to + GAP
  if (span.from - GAP - size >= EDGE) return span.from - GAP - size
  return undefined
}

/** Puts the tip beside the frame, else below or above it, and always into the window. */
function placeTip(tip: HTMLElement, { x, y }: Frame) {
  const { offsetWidth: width, offsetHeight: height } = tip
  const [mostLeft, mostTop] = [innerWidth - width - EDGE, innerHeight - height - EDGE]
  const left = beside(x, width, innerWidth)
  const top = left === undefined ? beside(y, height, innerHeight) : undefined
  tip.style.left = `${left ?? clamp((x.from + x.to - width) / 2, EDGE, mostLeft)}px`
  tip.style.top = `${top ?? clamp(y.from, EDGE, Math.max(EDGE, mostTop))}px`
}

/** The ends of the shortest way between two spans; their middle when they share a part. */
function facing(a: Span, b: Span): [number, number] {
  if (a.to < b.from) return [a.to, b.from]
  if (b.to < a.from) return [a.from, b.to]
  const middle = (Math.max(a.from, b.from) + Math.min(a.to, b.to)) / 2
  return [middle, middle]
}

function drawLink(tip: Frame, frame: Frame) {
  const [line, dot] = $('tourLink').children
  const [x1, x2] = facing(tip.x, frame.x)
  const [y1, y2] = facing(tip.y, frame.y)
  for (const [name, value] of Object.entries({ x1, x2, y1, y2 })) setAttr(line, name, value)
  setAttr(dot, 'cx', x2)
  setAttr(dot, 'cy', y2)
}

/** Whether an element has a place on the screen. */
export function isSeen(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect()
  return width > 4 && height > 4
}

/** Lights an element where it is now, with the tip beside it. */
export function light(element: Element) {
  if (!isSeen(element)) return
  const frame = frameOf(element, RIM)
  const { style } = $('tourHole')
  style.left = `${frame.x.from}px`
  style.top = `${frame.y.from}px`
  style.width = `${frame.x.to - frame.x.from}px`
  style.height = `${frame.y.to - frame.y.from}px`
  placeTip($('tourTip'), frame)
  drawLink(frameOf($('tourTip')), frame)
}

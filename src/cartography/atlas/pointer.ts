import { clamp } from '../../core/basics/numbers'
import { isFinger } from '../../core/input/fingers'
import { followPress } from '../../core/input/input'
import { $, setText } from '../../core/markup/element'
import { provinceOf } from './country'
import { drill, resetView } from './drill'
import { paintZoomed } from './paint'
import { V } from './state'
import { applyView, panBy, zoomAt } from './view-box'

/** The province under the pointer, by its area or its name. */
const provinceAt = ({ target }: Event) => (target as SVGElement).dataset.p

/** A press that moves no farther, in px, is none but a press. */
const SLACK = 3

/** While the map is dragged its drawing only moves on screen: it is large, and laid out once. */
function startDrag(press: PointerEvent) {
  const { button, clientX, clientY } = press
  if (button !== 0 || !press.isPrimary) return
  const map = $('atlasMap')
  const svg = $('atlasSvg')
  let offset = [0, 0]
  let hasMoved = false
  let frame = 0
  const show = () => {
    frame = 0
    svg.style.transform = `translate(${offset[0]}px, ${offset[1]}px)`
  }
  const move = (event: PointerEvent) => {
    offset = [event.clientX - clientX, event.clientY - clientY]
    hasMoved ||= Math.max(...offset.map(Math.abs)) > SLACK
    if (!hasMoved) return
    map.classList.add('dragging')
    frame ||= requestAnimationFrame(show)
  }
  const end = () => {
    cancelAnimationFrame(frame)
    map.classList.remove('dragging')
    svg.style.transform = ''
    if (hasMoved) panBy(offset[0], offset[1])
  }
  followPress(press, move, end)
}

/** The place on the map under the pointer. */
function placeAt({ clientX, clientY }: MouseEvent): DOMPoint | undefined {
  const matrix = $<HTMLElement & SVGSVGElement>('atlasSvg').getScreenCTM()?.inverse()
  return matrix && new DOMPoint(clientX, clientY).matrixTransform(matrix)
}

const WHEEL_STEP = 1.18
const BUTTON_STEP = 0.72

function zoom(factor: number, at?: DOMPoint) {
  zoomAt(factor, at)
  paintZoomed()
}

function turnWheel(event: WheelEvent) {
  event.preventDefault()
  if (event.deltaY) zoom(event.deltaY > 0 ? WHEEL_STEP : 1 / WHEEL_STEP, placeAt(event))
}

/** On a province it shows that one by itself, beside the province shown all of them. */
function pressTwice(event: MouseEvent) {
  const name = provinceAt(event)
  if (name) drill(name)
  else if (V.drilled && event.target === $('atlasSvg')) resetView()
}

/** Tells the province under the pointer. */
function showTip(event: PointerEvent) {
  const province = provinceOf(provinceAt(event) ?? '')
  const tip = $('asTip')
  tip.hidden = !province
  if (!province) return
  const [name, people] = tip.children
  setText(name, province.n)
  setText(people, province.v ? `${province.v} 万人` : '')
  const x = clamp(event.clientX + 16, 0, innerWidth - tip.offsetWidth - 4)
  const y = clamp(event.clientY + 16, 0, innerHeight - tip.offsetHeight - 4)
  tip.style.transform = `translate(${x}px, ${y}px)`
}

export function startMap() {
  $('asZoomIn').addEventListener('click', () => zoom(BUTTON_STEP))
  $('asZoomOut').addEventListener('click', () => zoom(1 / BUTTON_STEP))
  const follow = () => {
    applyView()
    paintZoomed()
  }
  new ResizeObserver(follow).observe($('atlasMap'))
  const svg = $('atlasSvg')
  svg.addEventListener('pointerdown', startDrag)
  svg.addEventListener('wheel', turnWheel, { passive: false })
  svg.addEventListener('dblclick', pressTwice)
  svg.addEventListener('pointerdown', showTip)
  svg.addEventListener('pointermove', showTip)
  svg.addEventListener('pointerleave', (event) => {
    // What a finger has tapped stays to be read until the next tap.
    if (!isFinger(event)) $('asTip').hidden = true
  })
}

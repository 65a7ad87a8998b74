import closeSvg from 'lucide-static/icons/x.svg?raw'
import { closesOnEscape } from '../core/input/escape'
import type { KeyHandler } from '../core/input/input'
import { $, h } from '../core/markup/element'
import { iconButton } from '../core/markup/markup'
import { toast } from '../core/windows/messages'
import { reveal } from '../mapview/reveal'
import { isSeen, light } from './spotlight'

/** A place on the screen that the user is led to. */
export interface GuideStep {
  /** Names the element as a style sheet would. */
  sel: string
  /** May hold `<b>…</b>`; nothing else in it is markup. */
  text?: string
  /** Prepares the screen, for instance by opening a window. */
  pre?(): void
}

interface Guide {
  steps: GuideStep[]
  /** Stands before the count of the steps. */
  title: string
  /** A tour shows what there is and keeps the workbench from being used meanwhile. */
  isTour: boolean
  at: number
  target?: Element
  /** Where the focus was. */
  before: Element | null
  forget: () => void
}

let guide: Guide | undefined

/** Raised whenever a step begins or the guide ends: work that was put off for another one is void. */
let turn = 0

const ARRIVE_MS = 26
const RETRY_MS = 420
const SETTLE_MS = 720
const FOLLOW_MS = 320

function later(act: () => void, ms: number) {
  const now = turn
  setTimeout(() => {
    if (now === turn) act()
  }, ms)
}

function tourOpen(): boolean {
  return !!guide
}

function guideEnd() {
  if (!guide) return
  const { forget, before } = guide
  const hadFocus = $('tourTip').contains(document.activeElement)
  turn++
  guide = undefined
  forget()
  $('app').inert = false
  $('tour').classList.remove('show', 'pass')
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

function go(step: 1 | -1) {
  if (!guide) return
  guide.at += step
  turn++
  if (guide.steps[guide.at]) later(() => showStep(true), ARRIVE_MS)
  else guideEnd()
}

function boldParts(text: string): (Node | string)[] {
  return text.split(/<b>(.*?)<\/b>/).map((part, i) => (i % 2 ? h('b', {}, part) : part))
}

const button = (text: string, run: () => void, look = 'btn') =>
  h('button', { type: 'button', class: look, onclick: run }, text)

function headText({ title, steps, at, isTour }: Guide): string {
  const count = steps.length > 1 ? `第 ${at + 1} / ${steps.length} 步` : '看这里'
  return isTour ? count : `${title || '界面引导'} · ${count}`
}

function writeTip(guide: Guide) {
  const { steps, at, isTour } = guide
  const close = iconButton('关闭', closeSvg, { onclick: guideEnd })
  const skip = isTour ? button('跳过', guideEnd) : null
  const back = at ? button('上一步', () => go(-1)) : skip
  const done = isTour ? '完成' : '知道了'
  const next = button(steps[at + 1] ? '下一步' : done, () => go(1), 'btn primary')
  $('tourTip').replaceChildren(
    h('header', {}, h('span', { id: 'tourHead' }, headText(guide)), close),
    h('p', {}, ...boldParts(steps[at].text ?? '就是这个按钮 —— 直接点它试试。')),
    h('footer', {}, back, next),
  )
  next.focus({ preventScroll: true })
}

/** Keeps the light on its target while columns, tabs and scrolling settle. */
function follow(until: number) {
  if (!guide?.target) return
  const now = turn
  light(guide.target)
  requestAnimationFrame((time) => {
    if (now === turn && time < until) follow(until)
  })
}

/** A tour shows what there is; a guide also leads to what `reveal` can bring back. */
function find(selector: string, isTour: boolean): Element | undefined {
  try {
    const found = [...document.querySelectorAll(selector)]
    return found.find((other) => !other.closest('[hidden]')) ?? (isTour ? undefined : found[0])
  } catch {
    return undefined
  }
}

/** A target that isn't there yet gets a second chance; then the guide goes on without it. */
function missTarget(mayRetry: boolean) {
  if (!guide) return
  if (mayRetry) later(() => showStep(false), RETRY_MS)
  else if (guide.at < guide.steps.length - 1) go(1)
  else {
    toast('这一步的控件当前不在界面上', 2600, true)
    guideEnd()
  }
}

function showStep(mayRetry: boolean) {
  if (!guide) return
  const { sel, pre } = guide.steps[guide.at]
  try {
    pre?.()
  } catch (error) {
    console.error('A step of the guide was not prepared', error)
  }
  const target = find(sel, guide.isTour)
  if (target) reveal(target)
  if (!target || !isSeen(target)) return missTarget(mayRetry)
  guide.target = target
  target.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  $('tour').classList.add('show')
  writeTip(guide)
  follow(performance.now() + SETTLE_MS)
}

function begin(steps: GuideStep[], title: string, isTour: boolean) {
  guideEnd()
  if (!steps.length) return
  const forget = closesOnEscape($('tour'), guideEnd)
  guide = { steps, title, isTour, at: 0, before: document.activeElement, forget }
  $('tour').classList.toggle('pass', !isTour)
  $('app').inert = isTour
  turn++
  later(() => showStep(true), ARRIVE_MS)
}

/** Leads the user through the steps of a task, who does them on the way. */
export function aiGuideRun(steps: GuideStep[], title = '') {
  begin(steps, title, false)
}

/** Shows the user one control. */
export function aiGuideTo(sel: string, text?: string) {
  begin([{ sel, text }], '', false)
}

/** Shows the user around. */
export function runTour(steps: GuideStep[]) {
  begin(steps, '', true)
}

/** Whoever uses the control that a guide points at is led on. */
function onClick({ target }: MouseEvent) {
  if (!guide || guide.isTour || !guide.target?.contains(target as Node)) return
  if (guide.at < guide.steps.length - 1) later(() => go(1), FOLLOW_MS)
}

const NATIVE_KEYS = ['Tab', 'Enter', ' ', 'F5', 'F11', 'F12']

/** The shortcuts of the workbench rest while somebody is shown around. */
export const guideKeys: KeyHandler = {
  key: ({ key }) => tourOpen() && !NATIVE_KEYS.includes(key),
}

export function startGuide() {
  document.addEventListener('click', onClick, true)
  window.addEventListener('resize', () => follow(0))
  $('tour').addEventListener('click', (event) => {
    if (!$('tourTip').contains(event.target as Node)) guideEnd()
  })
}

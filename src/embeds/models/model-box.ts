import boxSvg from 'lucide-static/icons/box.svg?raw'
import { yieldFrame } from '../../core/basics/timing'
import { on } from '../../core/joints/announce'
import { h } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { shareSignIn } from '../../core/outside/server'
import { afterClass } from '../../core/state/audience'
import { askingPage, landOn } from '../../core/work/landing'
import { type Found, findModel, type Lack } from './find-model'
import { type Model, nameOfModel, ownIdOf, webAddress } from './model'
import { takeModelFile } from './model-file'
import { ownPage } from './own-page'
import { signedAddress } from './platform-list'

/*
 * Models are interactive web pages, on pages of their own or in windows, and strangers to the program: only
 * this file makes frames for them, and what they want of the computer, to store a file or open an address,
 * waits for a press in them (`app/presses.ts`). `find-model.ts` says what may be shown, and why there is a
 * card instead. The user's own ones lie in a store of their own: lessons hold only ids, and `modelsLeftOut`
 * lists them.
 */

/** The size that models are laid out in on a page, whatever size that is shown at. */
const LAYOUT_W = 1280
const LAYOUT_H = 720

const ALLOWED = 'allow-scripts allow-forms'
/** What a press can bring. Copies that are only looked at have none. */
const BY_PRESS = 'allow-modals allow-downloads allow-popups'
/** The windows that a model opens are like any others of the browser. */
const FREE_WINDOWS = 'allow-popups-to-escape-sandbox'
const OWN_STORAGE = 'allow-same-origin'

const SILENT_UNSEEN = "media-playback-while-not-visible 'none';"
const SILENT_UNPRESSED = "autoplay 'none';"

/** The longest that a model is covered while it loads, in ms. */
const COVERED = 3000

/** What a model does by itself once it has loaded is done by then, also taking the keys, in ms. */
const SETTLED = 200

const REASONS: Record<Lack | 'stopped', string> = {
  'no file': '这台电脑上还没有这个模型的文件。选好它的 HTML 文件，这里就能继续用',
  'no answer': '暂时连不上这个模型，检查网络后再试',
  'no page': '网站上已经没有这个模型了',
  'no address': '这个模型的地址不能在课件里打开',
  stopped: '这个模型一再抢走键盘，已经停下',
}

type Source = Exclude<Found, { lack: Lack }>

function permissions(found: Source, isLookedAt: boolean): string[] {
  const isOwn = 'html' in found
  // A page that isn't trusted could read in a window of its own what it can't in the frame.
  const byPress = isOwn || found.isTrusted ? [BY_PRESS, FREE_WINDOWS] : [BY_PRESS]
  const storage = !isOwn && found.isTrusted ? [OWN_STORAGE] : []
  return [ALLOWED, ...(isLookedAt ? [] : byPress), ...storage]
}

/** The only place that makes frames for models. */
const makeFrame = (model: Model, found: Source, isLookedAt: boolean) =>
  h('iframe', {
    class: 'model-frame',
    title: nameOfModel(model),
    sandbox: permissions(found, isLookedAt).join(' '),
    allow: `${SILENT_UNSEEN}${isLookedAt ? SILENT_UNPRESSED : ''}`,
    referrerpolicy: 'no-referrer',
  })

function fillFrame(frame: HTMLIFrameElement, found: Source) {
  if ('html' in found) frame.srcdoc = ownPage(found.html, !!frame.closest('#pageWrap'))
  else if (found.isListed) {
    shareSignIn()
    frame.src = signedAddress(found.address)
  } else frame.src = found.address
}

function cardOf(model: Model, ...said: (Node | string)[]) {
  return h(
    'div',
    { class: 'model-card' },
    icon(boxSvg),
    h('b', {}, nameOfModel(model)),
    h('div', { class: 'model-said' }, ...said),
  )
}

/** Tells whoever has the record of a model which of the user's own it is from now on. */
export type NameOwn = (modelId: string) => void

/** Lets the user choose the file that a lesson from another computer, or an old one, needs. */
function fileButton(id: string | undefined, nameOwn?: NameOwn) {
  const chooser = h('input', { type: 'file', accept: '.html,.htm,text/html', hidden: true })
  chooser.addEventListener('change', async () => {
    const page = askingPage()
    const [file] = chooser.files ?? []
    const own = file && (await takeModelFile(file, id))
    if (own && !id) landOn(page, `「${own.name}」`, () => nameOwn?.(own.id))
  })
  return h('label', { class: 'btn primary' }, '选择文件…', chooser)
}

/** What can be asked of a box later on. */
interface Acts {
  /** Loads the model anew when its page was told of another sign-in. */
  renew(): void
  /** Looks again for a model that wasn't there. */
  retry(): void
  /** Ends it for good, and says so. */
  stop(): void
}

const acts = new WeakMap<Element, Acts>()

/**
 * Makes a box that fills its place with a model, or with a card that says why there is none.
 */
export function modelBox(model: Model, nameOwn?: NameOwn): HTMLElement {
  const element = h('div', { class: 'model-box' })
  let run = 0
  /** With the sign-in that the page was told; empty when it was told none. */
  let address = ''
  let isLacking = false

  function tell(lack: Lack | 'stopped') {
    const id = ownIdOf(model)
    const again = h('button', { type: 'button', class: 'btn', onclick: load }, '再试一次')
    const canTake = lack === 'no file' && (id || nameOwn)
    const help = canTake ? fileButton(id, nameOwn) : lack === 'no answer' ? again : ''
    isLacking = lack !== 'stopped'
    element.replaceChildren(cardOf(model, h('p', {}, REASONS[lack]), help))
  }

  async function load() {
    const mine = ++run
    isLacking = false
    const cover = cardOf(model, h('p', {}, '正在打开模型'), h('i', { class: 'model-progress' }))
    element.replaceChildren(cover)
    const found = await findModel(model)
    if (mine !== run) return
    if ('lack' in found) return tell(found.lack)
    // A box that takes no presses, such as one on a card, makes no sound either.
    const frame = makeFrame(model, found, element.inert)
    element.prepend(frame)
    // A model that begins before its frame has a size takes that for none, and stays empty.
    await new Promise(requestAnimationFrame)
    await yieldFrame()
    if (mine !== run) return
    fillFrame(frame, found)
    address = 'isListed' in found && found.isListed ? frame.src : ''
    frame.addEventListener('load', () => setTimeout(() => cover.remove(), SETTLED))
    setTimeout(() => cover.remove(), COVERED)
  }

  acts.set(element, {
    renew() {
      const web = webAddress(model)
      if (web && address && signedAddress(web) !== address) load()
    },
    retry() {
      if (isLacking) load()
    },
    stop() {
      run++
      address = ''
      tell('stopped')
    },
  })
  load()
  return element
}

/** Ends the model in this frame. */
export const stopModel = (frame: Element) => acts.get(frame.closest('.model-box')!)?.stop()

/** Asks it of every model on the screen, also those that wait for their page. */
const everywhere = (act: keyof Acts) => () => {
  for (const box of document.querySelectorAll('.model-box')) acts.get(box)?.[act]()
}

/** Keeps a box at the size of its layout, drawn as large as its place. Answers the place. */
export function scaledBox(box: HTMLElement): HTMLElement {
  const place = h('div', { class: 'model-place' }, box)
  const fit = () => {
    const scale = Math.min(place.clientWidth / LAYOUT_W, place.clientHeight / LAYOUT_H)
    if (scale) box.style.transform = `scale(${scale.toFixed(4)})`
  }
  new ResizeObserver(fit).observe(place)
  return place
}

export function startModelBoxes() {
  on('own models', everywhere('retry'))
  window.addEventListener('online', everywhere('retry'))
  // A class must not be thrown back to the first step.
  on('user', () => afterClass(everywhere('renew')))
}

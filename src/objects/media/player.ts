import { fileIn } from '../../core/basics/base64'
import { clamp } from '../../core/basics/numbers'
import { isField, take } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $, setText } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { lessonGo } from '../../lesson/deck/pages'
import { withPresets } from '../../lesson/records/objects'
import { TURNS } from '../../lesson/teach/keys'
import { isMissing, kindNames, type MediaObject, presets } from './record'

let dialog: MarkedDialog
/** What plays now, and what ends it. */
let playing: { player: HTMLMediaElement; end?: () => void } | undefined

const MISSING = '这个文件不在了：它从本机播放，没有存进项目。\n请在备课里删掉这张卡片，再插入一次。'
const UNPLAYABLE = '这个文件放不出来：它可能被移走、改名或损坏了。'

function showError(text: string) {
  dialog.box.dataset.shows = 'error'
  setText($('playerError'), text)
}

/**
 * Plays an object and answers what ends it. What is kept as data gets an address of its own for that:
 * films of phones play from no other.
 */
function play(player: HTMLMediaElement, { src }: MediaObject): () => void {
  const own = src.startsWith('data:') ? URL.createObjectURL(fileIn(src)) : ''
  player.onerror = () => showError(UNPLAYABLE)
  player.src = own || src
  // Where the browser wants a press first, the controls are there for it.
  player.play().catch(() => {})
  return () => {
    player.onerror = null
    player.pause()
    player.removeAttribute('src')
    player.load()
    URL.revokeObjectURL(own)
  }
}

/** Plays an object, or says why not. The data in a project may be damaged. */
function begin(player: HTMLMediaElement, media: MediaObject): (() => void) | undefined {
  if (isMissing(media)) return void showError(MISSING)
  try {
    return play(player, media)
  } catch {
    return void showError(UNPLAYABLE)
  }
}

/** Opens the player over everything. Keys belong to what plays until it is closed. */
export function openPlayer(media: MediaObject) {
  dialog.close()
  const { kind, name } = withPresets(media, presets)
  const player = dialog.box.querySelector(kind)!
  dialog.open(player)
  dialog.box.dataset.shows = kind
  setText($('playerName'), name || kindNames[kind])
  playing = { player, end: begin(player, media) }
}

function stop() {
  playing?.end?.()
  playing = undefined
}

/** Seconds that an arrow key moves the film by, and how much louder or softer one makes it. */
const STEP = 5
const LOUDER = 0.1

function makeLouder(player: HTMLMediaElement, by: number) {
  player.volume = clamp(player.volume + by, 0, 1)
}

const KEYS: Record<string, (player: HTMLMediaElement) => void> = {
  ' ': (player) => (player.paused ? player.play().catch(() => {}) : player.pause()),
  ArrowLeft: (player) => (player.currentTime -= STEP),
  ArrowRight: (player) => (player.currentTime += STEP),
  ArrowUp: (player) => makeLouder(player, LOUDER),
  ArrowDown: (player) => makeLouder(player, -LOUDER),
}

/** Whether nothing is left to play. Then the keys that turn pages do so again. */
const isOver = (player: HTMLMediaElement) => player.ended || dialog.box.dataset.shows === 'error'

function turnPage(key: string) {
  dialog.close()
  lessonGo(TURNS[key])
}

/** Hears keys before all others, wherever the focus is. */
function hearKey(event: KeyboardEvent) {
  const { target, key } = event
  const isForOther = isField(target) || (target instanceof HTMLButtonElement && key === ' ')
  if (!playing || isForOther) return
  const { player } = playing
  const turns = isOver(player) && TURNS[key]
  if (turns) turnPage(key)
  else KEYS[key]?.(player)
  take(event, !!turns || !!KEYS[key])
}

export function startPlayer() {
  dialog = markedDialog('player', { closeButton: 'playerClose', besideCancels: true, closed: stop })
  window.addEventListener('keydown', hearKey, true)
  // A double press on a card opens the player once, and its second half doesn't stop the film.
  for (const type of ['click', 'dblclick'] as const) {
    dialog.box.addEventListener(type, (event) => take(event, event.detail > 1), true)
  }
  for (const fact of ['page', 'mode'] as const) on(fact, dialog.close)
}

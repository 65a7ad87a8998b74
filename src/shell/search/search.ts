/*
 * Turns the text of the search field into a list of commands, tabs and places below it. Commands
 * are listed at once; places come from a request and are added only if no newer search or closing
 * has happened since. `list` and `turn` hold this state, and closing the popup resets the one and
 * advances the other. The keys work on the rows of the open list by pressing them like a mouse.
 */
import pinSvg from 'lucide-static/icons/map-pin.svg?raw'
import tabSvg from 'lucide-static/icons/panel-top.svg?raw'
import { isComposed } from '../../core/input/input'
import { onWords } from '../../core/input/words'
import { findCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { isStudentEdition } from '../../core/outside/edition'
import { S } from '../../core/state/state'
import { reason, toast } from '../../core/windows/messages'
import { closePopup, openPopup } from '../../core/windows/popup'
import { type PlaceAnswer, placeJump, placeQuery } from '../../geodata/place-search'
import { type Found, findByName } from './commands'

const field = () => $<HTMLInputElement>('gsInput')

/** The list of results while it is open. */
let list: HTMLElement | undefined

/**
 * Empty while no list is open, so the keys need no check of their own.
 */
const rows = () => [...(list?.querySelectorAll('button') ?? [])]

/** Counts searches and closings: an answer that comes after the next one is nobody's any more. */
let turn = 0

function close() {
  closePopup()
  field().blur()
}

function row(
  drawing: string,
  name: string,
  from: string,
  act: string | undefined,
  run?: () => void,
) {
  const onclick = () => {
    // The list goes first, so that whatever `run` opens or shows isn't closed along with it.
    close()
    run?.()
  }
  const texts = [h('b', {}, name), h('small', {}, from)]
  return h('button', { type: 'button', 'data-act': act, onclick }, icon(drawing), ...texts)
}

/** A button that names a command runs it, wherever it stands. */
const commandRow = ({ name, from, act, tab }: Found) =>
  row(findCommand(act)?.icon ?? tabSvg, name, from, act, tab && (() => tab.click()))

function goTo(lon: number, lat: number, name: string) {
  placeJump(lon, lat, name)
  // The jump is made even where the page shows no map, but then nothing would be seen of it, so
  // the user is told.
  if (!S.mapHidden) return
  toast('这一页是空白页面：打开左侧缩略图右下方的开关，就能看到地图上的这个地方', 5200)
}

const MOST_PLACES = 5

function placeRows({ features = [] }: PlaceAnswer): HTMLElement[] {
  return features.slice(0, MOST_PLACES).flatMap(({ geometry, properties = {} }) => {
    const [lon, lat] = geometry?.coordinates ?? []
    // An entry without a position can't be shown on the map and gives no row; `flatMap` drops the
    // empty array.
    if (lon === undefined || lat === undefined) return []
    const { name = '', street, city, county, district } = properties
    const from = [city, county, district].filter(Boolean).join(' · ') || '地名'
    const run = () => goTo(lon, lat, name)
    return [row(pinSvg, name || street || '未命名', from, undefined, run)]
  })
}

/**
 * Without results there is no heading either.
 */
const group = (name: string, found: HTMLElement[]) =>
  found.length ? [h('div', { class: 'gs-cap' }, name), ...found] : []

const nothing = (text: string) =>
  h(
    'p',
    { class: 'gs-empty' },
    `没有匹配的“${text}”`,
    h('br'),
    `可以试试地名，或“导出 / ${isStudentEdition() ? '剖面' : '形状'} / 三维”`,
  )

function openList(): HTMLElement {
  const { left, bottom, width } = field().getBoundingClientRect()
  const box = h('div', { id: 'gsMenu', class: 'popup' })
  // As wide as the field, but at least 280 px.
  box.style.width = `${Math.max(280, Math.round(width))}px`
  const closed = () => {
    list = undefined
    // A request still on its way finds another number and leaves the closed list alone.
    turn++
  }
  // Places that come make it longer, not higher up.
  openPopup(box, { x: left, y: bottom + 6 }, { opener: $('gsBox'), closed })
  // A press on a result leaves the focus in the field.
  box.addEventListener('mousedown', (event) => event.preventDefault())
  return box
}

const noPlaces = (error: unknown) => [
  h('p', { class: 'gs-empty' }, '现在查不了地名', h('br'), reason(error)),
]

/** Lists what the program can do by this name at once, and the places as soon as they are known. */
async function search(text: string) {
  // An emptied field closes the list but keeps the focus, unlike `close`.
  if (!text) return closePopup()
  const found = group('工具与功能', findByName(text).map(commandRow))
  // An open list is reused and only its rows are exchanged, so it doesn't flicker or move while
  // typing.
  list ??= openList()
  list.replaceChildren(...(found.length ? found : [nothing(text)]))
  const mine = ++turn
  // One character is searched among the commands only. The count above has advanced all the same,
  // so an older answer isn't added to this list.
  if (text.length < 2) return
  // A failed request becomes a row with the reason, so it is handled like an answer.
  const places = await placeQuery(text).then(placeRows, noPlaces)
  // If 山东 was search 1 and 安徽 is search 2, the late answer for 山东 compares 1 with 2 and is
  // dropped. After a closing, too, this return comes before `list` is used.
  if (mine !== turn || !places.length) return
  // Removes the line for no matches, now that there are places or a notice to show.
  if (!found.length) list.replaceChildren()
  list.append(...group('地名', places))
}

/** Pause in typing, in ms, after which is searched. */
const PAUSE = 180

function highlight(step: number) {
  const now = rows().findIndex((button) => button.classList.contains('at'))
  // No mark yet gives row 0. After that the mark stops at both ends: in a list of three, a step
  // down from row 2 stays at row 2.
  const next = now < 0 ? 0 : Math.min(Math.max(now + step, 0), rows().length - 1)
  rows().forEach((button, index) => {
    button.classList.toggle('at', index === next)
  })
  rows()[next]?.scrollIntoView({ block: 'nearest' })
}

const keys: Record<string, () => void> = {
  Escape: close,
  // Without a marked row the first one is pressed; without any rows nothing happens.
  Enter: () => (list?.querySelector<HTMLElement>('.at') ?? rows()[0])?.click(),
  ArrowDown: () => highlight(1),
  ArrowUp: () => highlight(-1),
}

function pressed(event: KeyboardEvent) {
  // During a composition Enter and the arrows belong to the input method. Other keys without an
  // entry go on to the field as usual.
  if (isComposed(event) || !keys[event.key]) return
  event.preventDefault()
  // Keeps handlers further up from acting on the same key, such as Escape, a second time.
  event.stopPropagation()
  keys[event.key]()
}

export const focusSearch = () => field().focus()

export function startSearch() {
  $('gsOpen').addEventListener('click', focusSearch)
  // The old text is selected, so that typing replaces it.
  field().addEventListener('focus', () => field().select())
  onWords(field(), PAUSE, search)
  field().addEventListener('keydown', pressed)
}

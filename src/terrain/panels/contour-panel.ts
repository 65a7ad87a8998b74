import { chooseInPanel, chosenInPanels, putSettings } from '../../core/input/panels'
import { on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $ } from '../../core/markup/element'
import { curLayer, settingsNow } from '../../core/state/layers'
import { isMadeOf, type SettingId } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { widerInterval } from '../contours/auto-params'
import { middleHeights } from '../contours/contours'
import { buildBase } from '../ground/base-raster'
import { isComputing, recompute, updateViewshed } from '../layer/pipeline'
import { updatePanels } from './status-panels'

/** The smallest interval that the terrain shown can carry. */
function leastInterval(): number {
  if (!S.work) return 0
  const [low, high] = middleHeights(S.work)
  return high > low ? Math.max(0.5, (high - low) / 600) : 1
}

/** Computes with the interval that was chosen, or where that is too small with a possible one in its place. */
function changeInterval() {
  const least = leastInterval()
  const possible = Math.ceil(least) || 1
  const { ctInterval: interval } = settingsNow()
  if (!interval || interval < 0) {
    toast('等高距必须是正数', 2400, true)
    putSettings({ ctInterval: S.contours?.interval ?? possible })
    return
  }
  const isTooSmall = interval < least
  if (isTooSmall) putSettings({ ctInterval: possible })
  recompute(false, isTooSmall ? interval : undefined)
}

const box = () => $<HTMLInputElement>('ctInterval')

/** What stood in the interval's box when the button was pressed. */
let pressedOn: string | undefined

/** Leaving the box for the button has already started a run, or refused the value and changed it. */
function confirmInterval() {
  const isSettled = pressedOn !== undefined && pressedOn !== box().value
  pressedOn = undefined
  const layer = curLayer()
  if (isSettled || !layer || isComputing([layer])) return
  const { ctInterval } = chosenInPanels(['ctInterval'])
  if (ctInterval !== layer.contours?.interval) chooseInPanel('ctInterval', ctInterval)
}

/** Lines that a readable map has at most, in segments. */
const READABLE_SEGMENTS = 60_000

function coarsen() {
  const contours = S.contours
  if (!contours) return
  const factor = Math.max(1.4, Math.sqrt(contours.count / READABLE_SEGMENTS))
  const interval = widerInterval(contours.interval, factor)
  chooseInPanel('ctInterval', interval)
  toast(`等高距已调为 ${interval} m —— 线会清爽很多，可在上面手动改回`, 3400)
}

function restyle() {
  redraw()
  updatePanels()
}

function repaintBase() {
  buildBase()
  redraw()
  updatePanels()
}

/** Heights and radius of the viewshed changed. */
function lookAgain() {
  const layer = curLayer()
  if (!layer?.observer) return
  updateViewshed(layer)
  repaintBase()
}

/** What follows from other settings, by what is made of them. While somebody chooses, it waits so many ms. */
const FOLLOWS = [
  { made: 'strokes', follow: restyle, wait: 220 },
  { made: 'ground', follow: repaintBase, wait: 300 },
  { made: 'sight', follow: lookAgain, wait: 500 },
  { made: false, follow: () => redraw(), wait: 0 },
] as const

/** What waits. A choice that is made doesn't, and nothing follows from it a second time. */
const timers = new Map<() => void, ReturnType<typeof setTimeout>>()

function followSettings(ids: readonly SettingId[], isMade: boolean) {
  if (isMade && isMadeOf(ids, 'lines')) {
    if (ids.includes('ctInterval')) changeInterval()
    else recompute(false)
  }
  for (const { made, follow, wait } of FOLLOWS) {
    if (!isMadeOf(ids, made)) continue
    clearTimeout(timers.get(follow))
    if (isMade || !wait) follow()
    else timers.set(follow, setTimeout(follow, wait))
  }
}

export function startContourPanel() {
  on('settings', followSettings)
  $('btnCtIntervalOk').addEventListener('pointerdown', () => {
    pressedOn = box().value
  })
  $('btnCtIntervalOk').addEventListener('click', confirmInterval)
  $('btnCtCoarsen').addEventListener('click', coarsen)
}

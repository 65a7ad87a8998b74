import { readNumber } from '../../core/basics/numbers'
import { deb } from '../../core/basics/timing'
import { redraw } from '../../core/joints/redraw'
import { $ } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { settingsWith } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { widerInterval } from '../contours/auto-params'
import { middleHeights } from '../contours/contours'
import { syncParamLabels } from '../contours/layer-ui'
import { recompute, updateViewshed } from '../layer/pipeline'
import { buildBase } from '../relief/base-raster'
import { updatePanels } from './status-panels'

const field = (id: string) => $<HTMLInputElement>(id)

/** The smallest interval that the terrain shown can carry. */
function leastInterval(): number {
  if (!S.work) return 0
  const [low, high] = middleHeights(S.work)
  return high > low ? Math.max(0.5, (high - low) / 600) : 1
}

/** Computes with the interval that was typed, or where that is too small with a possible one in its place. */
function changeInterval() {
  const least = leastInterval()
  const possible = String(Math.ceil(least) || 1)
  const interval = readNumber(field('ctInterval').value)
  if (!interval || interval < 0) {
    toast('等高距必须是正数', 2400, true)
    field('ctInterval').value = String(S.contours?.interval ?? possible)
    return
  }
  const isTooSmall = interval < least
  if (isTooSmall) field('ctInterval').value = possible
  recompute(false, isTooSmall ? interval : undefined)
}

function retrace({ target }: Event) {
  if (target === field('ctInterval')) changeInterval()
  else recompute(false)
}

/** What stood in the interval's box when the button was pressed. */
let pressedOn: string | undefined

/** Leaving the box for the button has already started a run, or refused the value and changed it. */
function confirmInterval() {
  const box = field('ctInterval')
  const isSettled = pressedOn !== undefined && pressedOn !== box.value
  pressedOn = undefined
  if (!isSettled && box.value !== curLayer()?.ui?.ctInterval) box.dispatchEvent(new Event('change'))
}

/** Lines that a readable map has at most, in segments. */
const READABLE_SEGMENTS = 60_000

function coarsen() {
  const contours = S.contours
  if (!contours) return
  const factor = Math.max(1.4, Math.sqrt(contours.count / READABLE_SEGMENTS))
  const interval = widerInterval(contours.interval, factor)
  field('ctInterval').value = String(interval)
  field('ctInterval').dispatchEvent(new Event('change', { bubbles: true }))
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

/** Controls by what a change of them asks for. While somebody types, the map waits a moment. */
const CONTROLS = [
  { ids: settingsWith('lines'), change: retrace },
  { ids: settingsWith('strokes'), change: restyle, input: () => redraw(), wait: 220 },
  { ids: settingsWith('ground'), change: repaintBase, input: repaintBase, wait: 300 },
  { ids: settingsWith('sight'), change: lookAgain, input: lookAgain, wait: 500 },
]

export function startContourPanel() {
  for (const { ids, change, input, wait } of CONTROLS) {
    for (const id of ids) {
      field(id)?.addEventListener('change', change)
      if (input) field(id)?.addEventListener('input', deb(input, wait))
    }
  }
  field('ctSmooth').addEventListener('input', syncParamLabels)
  field('baseOpacity').addEventListener('input', () => {
    syncParamLabels()
    redraw()
  })
  $('btnCtIntervalOk').addEventListener('pointerdown', () => {
    pressedOn = field('ctInterval').value
  })
  $('btnCtIntervalOk').addEventListener('click', confirmInterval)
  $('btnCtCoarsen').addEventListener('click', coarsen)
}

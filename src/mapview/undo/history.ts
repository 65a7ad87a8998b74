import { announce, on } from '../../core/joints/announce'
import { operation, type Wrapper } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { curLayer, terrainId } from '../../core/state/layers'
import { isMadeOf } from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import type { AskingPage } from '../../core/work/landing'
import { recompute } from '../../terrain/layer/pipeline'
import { nameWith } from '../../terrain/layer/set-dem'
import { selectOnMap } from '../hand/tools'
import { buildVectorAnno } from '../marks/annotations'
import {
  isOther,
  type LayerSnapshot,
  restoreEditable,
  restoreTerrain,
  snapEditable,
} from './undo-content'
import { isMapEdited, type MapSnapshot, putMap, repaint, snapMap, visitStep } from './undo-map'

/*
 * One history for map and lesson. Every edit calls `pushUndo` before it changes anything. What changes in
 * the same task belongs to it; then it is settled: others hear of it by `edit`, or there is no step, when
 * all is as before. After an `await` a change needs a step of its own.
 *
 * A drag that rewrites its result at every move uses `gestureBegin` and `gestureCommit`, one of page
 * objects `deckBefore` and `recordDeckEdit`. Each move of a slider, letter of a name or press of an arrow
 * key goes through `editInSeries`: a series ends by itself and is one step. State that isn't in layers
 * joins through `historyParts`. Whoever deletes layers, or pages with them, does it through `removeHeavy`,
 * which sees to it that their terrain can come back.
 */

export interface Step {
  /** The layers that the edit touched, as they were before it. */
  content: LayerSnapshot[]
  map: MapSnapshot
}

/** A step that goes when the class ends, such as a stroke of ink. It answers the way back. */
export interface PassingStep {
  goBack(): PassingStep
}

export type AnyStep = Step | PassingStep

/** Undo and redo steps, newest last. */
export const HIST = {
  u: [] as AnyStep[],
  r: [] as AnyStep[],
  max: 50,
  /** The newest steps from before a class, or from before the map workspace: there nobody gets to them. */
  border: {} as { u?: AnyStep; r?: AnyStep },
}

export const isLasting = (step: AnyStep): step is Step => 'map' in step

/** All steps that edited map or lesson. */
export const lastingSteps = (): Step[] => [...HIST.u, ...HIST.r].filter(isLasting)

/** Where the steps begin that can be taken now. */
export const firstOf = (list: 'u' | 'r') => HIST[list].indexOf(HIST.border[list]!) + 1

export const canUndo = () => HIST.u.length > firstOf('u')
export const canRedo = () => HIST.r.length > firstOf('r')

/** The state now: content of the current layer, and of another one that is edited too. */
export function stepNow(other?: Layer, map = snapMap()): Step {
  const touched = new Set([curLayer(), other])
  touched.delete(undefined)
  return { content: [...(touched as Set<Layer>)].map(snapEditable), map }
}

/** Whether anything was edited since. */
export const isEdited = ({ content, map }: Step) => content.some(isOther) || isMapEdited(map)

/** A class full of ink leaves the steps of the preparation alone. */
function keepLimit() {
  const first = firstOf('u')
  HIST.u.splice(first, Math.max(0, HIST.u.length - first - HIST.max))
}

/** An edit that may go on. The state before it stands in the list of undo steps already. */
let open: { step: Step; isSeries?: boolean } | undefined

/** Whether a series of edits goes on. */
export const isInSeries = () => !!open?.isSeries

/** Settles a single edit: the task ends, or somebody asks before that what was edited. */
export function settleSingle() {
  if (!isInSeries()) settleEdit()
}

const endOfTask = new MessageChannel()
endOfTask.port1.onmessage = settleSingle

/**
 * Adds the step of an edit to the list: the state from before it. What follows in the same task belongs to
 * it, then it is settled; a series goes on until somebody settles it. A step that stands there is taken up
 * again.
 */
export function record(step: Step, isSeries?: boolean) {
  if (open?.step !== step) settleEdit()
  if (HIST.u.at(-1) !== step) HIST.u.push(step)
  open = { step, isSeries }
  if (!isSeries) endOfTask.port2.postMessage(undefined)
}

/**
 * Ends the edit that is being made. If all is as it was before, there is no step, and what was undone can
 * still be redone. Only now others hear of it, but for a series, which tells each of its changes.
 */
export function settleEdit() {
  if (!open) return
  const { step, isSeries } = open
  open = undefined
  const isEdit = isEdited(step)
  if (isEdit) HIST.r.length = 0
  else HIST.u = HIST.u.filter((other) => other !== step)
  keepLimit()
  if (isEdit || isSeries) announce('history')
  if (isEdit && !isSeries) announce('edit')
}

/** Takes the newest step away when all is as before it: what was chosen has been refused after a while. */
export function dropRefused() {
  const step = canUndo() && HIST.u.at(-1)
  if (!step || !isLasting(step) || isEdited(step)) return
  HIST.u.pop()
  announce('history')
}

/** Lets redo bring this state about: that of an edit which was given up. */
export function offerRedo(step: Step) {
  HIST.r.length = firstOf('r')
  HIST.r.push(step)
  announce('history')
}

/** Adds a step that is no edit of the lesson. */
export function recordPassing(step: PassingStep) {
  settleEdit()
  HIST.u.push(step)
  keepLimit()
  HIST.r.length = firstOf('r')
  announce('class tool')
}

/**
 * Records one step: the state before an edit, so it is called first. The content of the current
 * layer is kept, and of another one that the edit changes too.
 */
export const pushUndo = (other?: Layer) => pushUndoRaw(undefined, other)

/** The same, with a map state that was taken earlier. */
export function pushUndoRaw(map?: MapSnapshot, other?: Layer) {
  record(stepNow(other, map))
}

/** Keeps the current layer as it is when a drag begins that rewrites it at every move. */
export function gestureBegin(): LayerSnapshot | undefined {
  settleEdit()
  const layer = curLayer()
  return layer && snapEditable(layer)
}

/** Records the whole drag as one step. False when it changed nothing. */
export function gestureCommit(before?: LayerSnapshot): boolean {
  if (!before || !isOther(before)) return false
  record({ content: [before], map: snapMap() })
  return true
}

/** Rebuilds all that shows the content of a layer after it was replaced. */
export function afterEditableChange(layer?: Layer) {
  buildVectorAnno(layer)
  redraw()
}

/** Goes one step back in one list and leaves the way back in the other. */
function travel(from: AnyStep[], to: AnyStep[]): boolean {
  const step = from.pop()
  if (!step) return false
  if (!isLasting(step)) {
    to.push(step.goBack())
    announce('class tool')
    return true
  }
  const isElsewhere = visitStep(step.map)
  to.push({ content: step.content.map(({ layer }) => snapEditable(layer)), map: snapMap() })
  const changed = putMap(step.map, isElsewhere)
  // A layer of another lesson page is as it was: only the deck was edited.
  const here = step.content.filter(({ layer }) => S.layers.includes(layer))
  for (const content of here) restoreEditable(content)
  const shown = here.find(({ layer }) => layer === curLayer())
  const isCut = !!shown && restoreTerrain(shown)
  const isRetraced = isCut || isMadeOf(changed, 'lines')
  if (!isRetraced) repaint(changed)
  selectOnMap()
  announce('layers')
  afterEditableChange(step.content[0]?.layer)
  announce('history')
  announce('edit')
  if (isRetraced) recompute(false)
  return true
}

/** True when there was a step. */
export const undoStep = operation((): boolean => {
  const done = canUndo() && travel(HIST.u, HIST.r)
  toast(done ? '已撤销' : '没有可撤销的操作', done ? 1200 : 1500)
  return done
})

/** True when there was a step. */
export const redoStep = operation((): boolean => {
  const done = canRedo() && travel(HIST.r, HIST.u)
  toast(done ? '已恢复' : '没有可恢复的操作', done ? 1200 : 1500)
  return done
})

/** Forgets all steps, and with them the layers that were removed: another project is open. */
export function clearHistory() {
  open = undefined
  HIST.u.length = 0
  HIST.r.length = 0
  announce('history')
}

/** The terrain that each layer was last seen with. */
const seen = new WeakMap<Layer, number | null>()

/**
 * A layer that comes without a step, or gets its terrain without one, joins all steps that stand: no undo
 * takes it away, nor the name that the layer has by it. What comes while a single edit is made is part of
 * that.
 */
function keepArrivals() {
  for (const layer of S.layers) {
    const terrain = terrainId(layer) ?? null
    if (seen.get(layer) === terrain) continue
    seen.set(layer, terrain)
    if (open && !isInSeries()) continue
    for (const { map } of lastingSteps()) {
      if (map.list === S.layers && !map.layers.includes(layer)) map.layers.push(layer)
      const look = map.looks.get(layer)
      if (look && layer.dem) look.name = nameWith(layer.dem, look.name!)
    }
  }
}

/** The wrapper by which terrain that comes to a page out of sight joins the steps of that page. */
export const withArrivals: Wrapper<[AskingPage, () => void], boolean> = (below) => (page, act) => {
  return below(page, () => {
    act()
    keepArrivals()
  })
}

/** A row of key presses, such as moves by arrow keys, ends so long after the last one, in ms. */
export const PAUSE = 600

export function startHistory() {
  keepArrivals()
  for (const fact of ['layers', 'terrain'] as const) on(fact, keepArrivals)
  announce('history')
}

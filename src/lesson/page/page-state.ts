import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { isStudentEdition } from '../../core/outside/edition'
import { curLayer } from '../../core/state/layers'
import type { View } from '../../core/state/records'
import { S, type ViewName } from '../../core/state/state'
import { chinaViewObj } from '../../mapview/basemap/basemap'
import { leaveHidden } from '../../mapview/hand/current-layer'
import { fitMapFrame, isFitted, shownExtent } from '../../mapview/hand/fits'
import { switchView } from '../../mapview/hand/tools'
import { viewOf } from '../../mapview/view/ground'
import { MERC_C } from '../../mapview/view/mercator'
import { mapModeOn } from '../../mapview/view/view'
import { finishTerrain, isComputing, recompute } from '../../terrain/layer/pipeline'
import { applySlideBg, hasMapContent } from '../records/backgrounds'
import { envClone, layersFor, liveEnv, putEnv } from '../records/environments'
import { newId } from '../records/objects'
import { type Env, LESSON, type Page, type PageState } from '../records/state'

/**
 * The page whose layers and view the workbench holds. Its layers are `S.layers`
 * itself, so every edit of them is an edit of this page.
 */
let shown: PageState | undefined

export function shownPage(): PageState | undefined {
  return shown
}

/** Whether the terrain of the current layer has to be computed: it never was. */
function isLacking(): boolean {
  const layer = curLayer()
  return !!layer?.dem && !layer.contours && !isComputing([layer])
}

function isOnGlobe({ x, y, k, w }: View): boolean {
  // Views without a width come from old projects, where such a page may hold a view in cells.
  const isInCells = !w && k > 0.01 && Math.hypot(x, y) < 10_000
  return !isInCells && Math.abs(x) <= MERC_C / 2 && Math.abs(y) <= MERC_C / 2
}

/** Whether a view still shows something of the page. */
function lessonViewSane(view: View): boolean {
  const { x, y, k } = view
  if (!Number.isFinite(x + y + k) || k < 1e-5 || k > 1000) return false
  if (mapModeOn()) return isOnGlobe(view)
  const extent = shownExtent()
  if (!extent) return true
  const across = 2.5 * Math.max(1, extent.x1 - extent.x0)
  const down = 2.5 * Math.max(1, extent.y1 - extent.y0)
  const isBeside = x < extent.x0 - across || x > extent.x1 + across
  return !isBeside && y >= extent.y0 - down && y <= extent.y1 + down
}

/** Fits a finished map anew that was fitted: its frame may have changed since. */
export function keepFitted({ view }: PageState) {
  if (S.mapMode && view?.fitted) fitMapFrame({ silent: true })
}

/**
 * Shows the ground that the page was left at, also when its terrain was computed anew since.
 * `isChosen` says that the user went there, however far from the terrain that is.
 */
export function putView(page: PageState, isChosen = false) {
  const { view, env } = page
  const ground = env?.ground
  const wanted = view && (ground ? viewOf({ view, cells: ground }) : view)
  // The first terrain of a page may arrive when it has just been left.
  const isNew = ground === null && !mapModeOn()
  if (wanted && !isNew && (isChosen || lessonViewSane(wanted))) S.view = { ...S.view, ...wanted }
  else if (mapModeOn()) S.view = { ...chinaViewObj(), init: S.view.init }
  else fitMapFrame({ silent: true })
  keepFitted(page)
}

/** The way in which a page is seen: as a plain map, in 3D or as a finished map. */
export function viewNameOf({ view3d, finished }: PageState): ViewName {
  if (view3d) return '3d'
  return finished ? 'map' : '2d'
}

/** Shows the stage in the way in which the page is seen, with its camera. */
function putViewName(page: PageState) {
  const view = viewNameOf(page)
  if (view !== S.shown) switchView(view)
  if (page.view3d && page.cam3d) S.cam3d = { ...S.cam3d, ...page.cam3d }
}

/** Pages are seen as a plain map, in 3D or as a finished map. What a tool or the atlas shows is none of these. */
export const isPageView = (view: ViewName) => view !== 'atlas' && view !== 'flat'

/** The wrapper by which a page keeps how it was seen before those. */
export const keepPageView = (below: (view: ViewName) => void) => (view: ViewName) => {
  if (!isPageView(view)) lessonCaptureState()
  below(view)
}

/**
 * The wrapper by which whoever prepares a page edits it by asking for another view of it. That is no undo step:
 * the way back is in sight.
 */
export const countView = (below: (view: ViewName) => void) => (view: ViewName) => {
  const before = isPageView(S.shown) || !shown ? S.shown : viewNameOf(shown)
  below(view)
  if (LESSON.mode === 'prep' && isPageView(S.shown) && S.shown !== before) announce('edit')
}

/** Comes back from the atlas to the page, as it was seen before. */
export function showPageView() {
  if (shown) putViewName(shown)
  else switchView('2d')
  redraw()
}

/**
 * In the map workspace a teacher looks at the map alone, and the lesson is seen as before. Pupils have no
 * other place.
 */
const isLessonAway = () => LESSON.mapEntry && !isStudentEdition()

/** Where and how the page is seen, with the cells that its view is in. */
function seenState() {
  const isSeen = isPageView(S.shown) && !isLessonAway()
  if (!isSeen && shown?.env) {
    const { view, view3d, finished, cam3d, env } = shown
    return { look: { view, view3d, finished, cam3d }, ground: env.ground }
  }
  const { view3d, mapMode: finished, cam3d } = S
  const view = { ...S.view, fitted: (finished && isFitted()) || undefined }
  return { look: { view, view3d, finished, cam3d: { ...cam3d } } }
}

/** What the workbench shows, as a page keeps it. */
function stageState() {
  const { look, ...kept } = seenState()
  return { ...look, env: { ...liveEnv(), ...kept } }
}

/** Writes what the workbench shows into the page shown. Cheap: it copies no layer. */
export function lessonCaptureState() {
  if (shown) Object.assign(shown, stageState())
}

/** Puts a page on the stage without drawing it. The page shown before keeps what it was left with. */
export function applyPageState(page: PageState) {
  if (shown !== page) {
    lessonCaptureState()
    page.env = layersFor(page)
    delete page.params
    putEnv(page.env)
    shown = page
    // The frame of a finished map has less room.
    putViewName(page)
    putView(page)
    announce('layers')
    if (isLacking()) recompute(false)
    finishTerrain()
    // In older lessons a hidden layer may be current beside terrain that is seen.
    leaveHidden()
  } else if (!isPageView(S.shown)) putViewName(page)
  applySlideBg()
}

/** Shows the page on the stage as its record says, however it was looked at. */
export function showAnew() {
  const page = shown
  shown = undefined
  if (page) applyPageState(page)
}

/** Shows layers that belong to no page, as in the map workspace of a project without a lesson. */
export function showEnv(env: Env) {
  shown = undefined
  putEnv(env)
  announce('layers')
  leaveHidden()
}

function emptyPage(title: string): Page {
  return { id: newId('s'), title, deco: [], bg: hasMapContent() ? 'map' : 'blank' }
}

const nextTitle = () => `第 ${LESSON.slides.length + 1} 页`

/** A new page, not yet in the deck, with copies of the layers shown. */
export function newSlideObj(title = nextTitle()): Page {
  const state = stageState()
  const view = mapModeOn() ? chinaViewObj() : state.view
  return { ...emptyPage(title), ...state, view, env: envClone(state.env) }
}

/** Makes what the workbench shows the first page of an empty deck. */
export function addFirstPage() {
  const page = emptyPage(nextTitle())
  LESSON.slides.push(page)
  LESSON.cur = 0
  shown = page
  lessonCaptureState()
}

import { announce } from '../../core/joints/announce'
import { readControls, writeControls } from '../../core/markup/controls'
import { curLayer } from '../../core/state/layers'
import { controlsWith, isMadeOf } from '../../core/state/panel-controls'
import type { View } from '../../core/state/records'
import { S, type ViewName } from '../../core/state/state'
import { chinaViewObj } from '../../mapview/basemap/basemap'
import { fitMapFrame, shownExtent } from '../../mapview/hand/fits'
import { setView } from '../../mapview/hand/tools'
import { viewOf } from '../../mapview/view/ground'
import { MERC_C } from '../../mapview/view/mercator'
import { mapModeOn } from '../../mapview/view/view'
import { restoreLayerUI, snapshotLayerUI, syncParamLabels } from '../../terrain/contours/layer-ui'
import { finishTerrain, isComputing, recompute } from '../../terrain/layer/pipeline'
import { applySlideBg, hasMapContent } from '../records/backgrounds'
import { envClone, liveEnv, putEnv } from '../records/environments'
import { newId } from '../records/objects'
import { type Env, LESSON, type Page, type PageState } from '../records/state'

/**
 * The page whose layers, view and panel values the workbench holds. Its layers are `S.layers`
 * itself, so every edit of them is an edit of this page.
 */
let shown: PageState | undefined

export function shownPage(): PageState | undefined {
  return shown
}

const PAGE_CONTROLS = controlsWith('page')

/**
 * Puts the page's values into the panel. True when its terrain has to be computed: it never was, or
 * with other values than the page has.
 */
function putParams({ params = {} }: PageState): boolean {
  const layer = curLayer()
  restoreLayerUI(layer)
  const changed = writeControls(PAGE_CONTROLS, params)
  syncParamLabels()
  if (!layer?.dem) return false
  const isLacking = !layer.contours && !isComputing([layer])
  return isLacking || (!!layer.ui && isMadeOf(changed, 'lines', 'ground'))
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

/**
 * Shows the ground that the page was left at, also when its terrain was computed anew since.
 * `isChosen` says that the user went there, however far from the terrain that is.
 */
export function putView({ view, env }: PageState, isChosen = false) {
  const ground = env?.ground
  const wanted = view && (ground ? viewOf({ view, cells: ground }) : view)
  // The first terrain of a page may arrive when it has just been left.
  const isNew = ground === null && !mapModeOn()
  if (wanted && !isNew && (isChosen || lessonViewSane(wanted))) S.view = { ...S.view, ...wanted }
  else if (mapModeOn()) S.view = { ...chinaViewObj(), init: S.view.init }
  else fitMapFrame({ silent: true })
}

/** Switches between map and 3D view only when the page needs it, and sets its camera. */
function putView3d({ view3d = false, cam3d }: Pick<PageState, 'view3d' | 'cam3d'>) {
  // The cartography view goes on from page to page.
  if (S.mapMode) return
  if (view3d !== S.view3d || S.shown === 'atlas') setView(view3d ? '3d' : '2d')
  if (view3d && cam3d) S.cam3d = { ...S.cam3d, ...cam3d }
}

/** Pages are seen on the map or in 3D. The cartography view and the atlas are no part of them. */
export const isPageView = (view: ViewName) => view === '2d' || view === '3d'

/** Where and how the page is seen; beside the views of pages as it was before. */
function pageView(): Pick<PageState, 'view' | 'view3d' | 'cam3d'> {
  if (isPageView(S.shown)) return { view: { ...S.view }, view3d: S.view3d, cam3d: { ...S.cam3d } }
  const { view, view3d, cam3d } = shown ?? {}
  return { view, view3d, cam3d }
}

/** The layer by which a page keeps how it was seen before the cartography view or the atlas. */
export const keepPageView = (below: (view: ViewName) => void) => (view: ViewName) => {
  if (!isPageView(view)) lessonCaptureState()
  below(view)
}

/** Comes back from the atlas to the page, as it was seen before. */
export const showPageView = () => putView3d(shown ?? {})

/** What the workbench shows, as a page keeps it. */
function stageState() {
  snapshotLayerUI(curLayer())
  const env = liveEnv()
  // A view that was kept earlier is in the cells of then.
  if (!isPageView(S.shown) && shown?.env) env.ground = shown.env.ground
  return { ...pageView(), params: readControls(PAGE_CONTROLS), env }
}

/** Writes what the workbench shows into the page shown. Cheap: it copies no layer. */
export function lessonCaptureState() {
  if (shown) Object.assign(shown, stageState())
}

/** Puts a page on the stage without drawing it. The page shown before keeps what it was left with. */
export function applyPageState(page: PageState) {
  if (shown !== page) {
    lessonCaptureState()
    page.env ??= envClone()
    putEnv(page.env)
    shown = page
    const isStale = putParams(page)
    putView(page)
    announce('layers')
    putView3d(page)
    if (isStale) recompute(false)
    finishTerrain()
  } else if (S.shown === 'atlas') putView3d(page)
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
  restoreLayerUI(curLayer())
  announce('layers')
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
